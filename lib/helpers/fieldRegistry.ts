/**
 * The one list of what each record class writes, reads, stores and compares.
 *
 * A record class declares its fields once, when it is defined; everything that
 * handles records without knowing them (JSON, the local store, the log, merging)
 * asks here.
 */

import { KVOError } from "./KVOError";

/** A class whose instances carry registered fields and can be made without arguments. */
export type RecordClass<T extends object = object> = new () => T;

/**
 * Type texts say what a field holds to those who convert values from outside.
 * A text beginning "Eo" names a record class that is defined later.
 */
export type TypeText =
  | "int"
  | "double"
  | "float"
  | "bool"
  | "string"
  | "int?"
  | "double?"
  | "int[]"
  | "number[]"
  | "string[]"
  | `Eo${string}`;

export type FieldType = RecordClass | BooleanConstructor | TypeText;

/** The fields of one record class, inherited ones included, in ordinal order of their names. */
export interface FieldContainer {
  classType: RecordClass;
  fields: string[];
  fieldTypes: (FieldType | undefined)[];
  arrayDepth: number[];
  sensitiveFields: boolean[];
}

interface FieldDeclaration {
  name: string;
  type: FieldType | undefined;
  arrayDepth: number;
  sensitive: boolean;
}

const recordMark = Symbol("record");
const declarations = new Map<object, FieldDeclaration[]>();
/** Classes with a field whose own class is not defined yet; their fields are collected again once one is. */
const incompleteClasses = new Set<RecordClass>();

/** Names under which a secret may appear in a text whose record class nobody knows. */
export const sensitiveNames = new Set<string>();
export const registeredFields = new Map<object, FieldContainer>();
export const registeredConstructors = new Map<string, RecordClass>();

/** Marks the root of all record classes, so that helpers can tell a record from a plain object. */
export function recordRoot(classType: { prototype: object }) {
  Object.defineProperty(classType.prototype, recordMark, { value: true });
}

export function isRecord(value: unknown): value is object {
  return typeof value === "object" && value !== null && recordMark in value;
}

export function isRecordClass(type: unknown): type is RecordClass {
  return typeof type === "function" && type !== Boolean;
}

/** Declares a property as a field: `@field("int") Parts = 0`. */
export function field(type?: FieldType, arrayDepth = 0, sensitive = false) {
  if (arrayDepth > 2) throw new KVOError("unsupported array depth");
  return (prototype: object, name: string | symbol) => {
    const own = declarations.get(prototype.constructor) ?? [];
    own.push({ name: String(name), type, arrayDepth, sensitive });
    declarations.set(prototype.constructor, own);
    if (sensitive) sensitiveNames.add(String(name));
  };
}

/** A field whose value never appears in a log and is stored encrypted. */
export function sensitiveField(type?: FieldType, arrayDepth = 0) {
  return field(type, arrayDepth, true);
}

/** Makes a record class known by its name, for fields and for the server link, which name it as a text. */
export function registered(classType: RecordClass) {
  registeredConstructors.set(classType.name, classType);
  for (const waiting of incompleteClasses) registeredFields.delete(waiting);
  incompleteClasses.clear();
}

/** Closes a class against members added or removed at run time. */
export function sealed(classType: { prototype: object }) {
  Object.seal(classType);
  Object.seal(classType.prototype);
}

export function fieldsOf(classType: RecordClass): FieldContainer {
  return registeredFields.get(classType) ?? collectFields(classType);
}

function collectFields(classType: RecordClass): FieldContainer {
  const known = new Map<string, FieldDeclaration>();
  for (const declaration of inheritedFirst(classType)) {
    const type = resolveType(declaration.type);
    if (typeof type === "string" && type.startsWith("Eo")) incompleteClasses.add(classType);
    else if (!known.has(declaration.name)) known.set(declaration.name, { ...declaration, type });
  }
  const sorted = [...known.values()].sort((a, b) => (a.name < b.name ? -1 : 1));
  const container: FieldContainer = {
    classType,
    fields: sorted.map((f) => f.name),
    fieldTypes: sorted.map((f) => f.type),
    arrayDepth: sorted.map((f) => f.arrayDepth),
    sensitiveFields: sorted.map((f) => f.sensitive),
  };
  registeredFields.set(classType, container);
  return container;
}

function resolveType(type: FieldType | undefined) {
  return typeof type === "string" ? (registeredConstructors.get(type) ?? type) : type;
}

function inheritedFirst(classType: object): FieldDeclaration[] {
  const parent = Object.getPrototypeOf(classType);
  return [
    ...(parent && parent !== Function.prototype ? inheritedFirst(parent) : []),
    ...(declarations.get(classType) ?? []),
  ];
}
