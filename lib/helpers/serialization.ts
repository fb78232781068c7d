/**
 * Canonical JSON and typed reading: equal records give equal texts, and a text
 * becomes records of a given class, led by the class's registered fields.
 */
import { type FieldType, fieldsOf, isRecord, isRecordClass, type RecordClass } from "./fieldRegistry";

type Properties = Record<string, unknown>;
export type CopyLevel = "full-recursive" | "only-top-values";

/** Anything but the characters that JSON writes as they are. */
const needsEscape = /[^ !#-[\]-\ud7ff\ue000-\uffff]/;

export function stringifyToJson(value: unknown): string;
export function stringifyToJson(value: undefined): undefined;
export function stringifyToJson(value: unknown): string | undefined {
  switch (typeof value) {
    case "string":
      // Surrogates take the slower way too, since JSON.stringify escapes those without a partner.
      return needsEscape.test(value) ? JSON.stringify(value) : `"${value}"`;
    case "number":
      return Number.isFinite(value) ? `${value}` : "null";
    case "boolean":
      return value ? "true" : "false";
    case "object":
      return value === null ? "null" : stringifyObject(value);
    default:
      return undefined;
  }
}

function stringifyObject(value: object): string {
  try {
    // The catch sits at each level, so a getter that throws costs only the innermost object around
    // it, not the whole text.
    return Array.isArray(value) ? stringifyArrayToJson(value) : `{${stringifyObjectPropertiesToJson(value)}}`;
  } catch {
    return "null";
  }
}

export function stringifyArrayToJson(list: unknown[]): string {
  let text = "";
  // An undefined item must become null to keep the later ones in place: [1, undefined, 2] gives
  // [1,null,2]. Counting by index also reaches the holes of a sparse list.
  for (let i = 0; i < list.length; i++) text += `${i ? "," : ""}${stringifyToJson(list[i]) ?? "null"}`;
  return `[${text}]`;
}

export function stringifyObjectPropertiesToJson(obj: object): string {
  let text = "";
  for (const name of propertyNames(obj)) {
    const member = stringifyObjectPropertyToJson(obj, name);
    // A member without a JSON value comes back as an empty text and must not leave a comma behind.
    if (member) text += text ? `,${member}` : member;
  }
  return text;
}

export function stringifyObjectPropertyToJson(obj: object, name: string): string {
  const value = stringifyToJson((obj as Properties)[name]);
  if (value === undefined) return "";
  return `${isRecord(obj) ? fieldNameText(name) : stringifyToJson(name)}:${value}`;
}

const fieldNameTexts = new Map<string, string>();

/** Kept, since it is written with every record; only the few names in the code may come here. */
function fieldNameText(name: string): string {
  const known = fieldNameTexts.get(name);
  if (known !== undefined) return known;
  const text = stringifyToJson(name);
  fieldNameTexts.set(name, text);
  return text;
}

function propertyNames(obj: object): string[] {
  // A record is written in the order of its registered fields, and other properties on it are
  // ignored. Plain objects are sorted by code unit, so { b: 1, B: 2 } begins with B however it was
  // built.
  return isRecord(obj) ? fieldsOf(obj.constructor as RecordClass).fields : enumerableNames(obj).sort();
}

function enumerableNames(obj: object): string[] {
  const names: string[] = [];
  // Unlike Object.keys, this also takes enumerable names that are inherited.
  for (const name in obj) names.push(name);
  return names;
}

/** Reads a text into records of the class; null where the text or the class allows none. */
export function parseJson<T extends object>(json: unknown, typeConstructor?: RecordClass<T>): T | T[] | null {
  if (typeof json !== "string" || json === "null") return null;
  try {
    const parsed: unknown = JSON.parse(json);
    // A plain value such as 5 is returned as it was parsed, without looking at the class.
    if (typeof parsed !== "object") return parsed as T;
    // Without a class the construction throws and the catch below answers null; an empty list
    // never gets that far and stays a list.
    const make = (source: unknown) => filled(typeConstructor as RecordClass<T>, source);
    return Array.isArray(parsed) ? parsed.map(make) : make(parsed);
  } catch {
    return null;
  }
}

function filled<T extends object>(type: RecordClass<T>, source: unknown): T {
  // The constructor sets the defaults, which remain wherever the source has no value.
  const record = new type();
  copyObjectProperties(source, record);
  return record;
}

export function copyObjectProperties(source: unknown, target: object, level: CopyLevel = "full-recursive") {
  if (typeof source !== "object" || source === null) return;
  if (!isRecord(target)) {
    // The target decides what is read: names that only the source has are ignored, so an empty
    // plain object takes nothing over.
    for (const name of enumerableNames(target)) copyObjectProperty(source, target, name, level);
    return;
  }
  const { fields, fieldTypes, arrayDepth } = fieldsOf(target.constructor as RecordClass);
  for (let i = 0; i < fields.length; i++) {
    copyObjectProperty(source, target, fields[i] as string, level, fieldTypes[i], arrayDepth[i]);
  }
}

export function copyObjectProperty(
  source: unknown,
  target: object,
  name: string,
  level: CopyLevel = "full-recursive",
  type?: FieldType,
  arrayDepth = 0,
) {
  const value = (source as Properties | null)?.[name];
  // Undefined means that the source says nothing and the target keeps its value. A null goes on,
  // and as its type is "object" it reaches copyNested at the full level.
  if (value === undefined) return;
  const properties = target as Properties;
  const current = properties[name];
  // Nested values are not copied at this level: an object that replaces an object is afterwards
  // shared by source and target.
  if (level === "only-top-values") properties[name] = convertPlain(value, current);
  else if (typeof value === "object") copyNested(value, properties, name, type, arrayDepth);
  // A text or number where a record belongs would break every reader of the record.
  else if (!isRecordClass(type) && !isRecord(current)) {
    properties[name] = convertPlain(value, current);
  }
}

function copyNested(
  value: object | null,
  target: Properties,
  name: string,
  type: FieldType | undefined,
  depth: number,
) {
  const current = target[name];
  if (Array.isArray(current)) {
    // The list itself is kept and only its entries are replaced, so whoever holds it sees the new
    // ones; a null empties it. A list of anything but records is replaced by the source's own
    // list.
    if (isRecordClass(type)) refill(current, value, type, depth);
    else target[name] = value;
  } else if (current === null || current === undefined) {
    target[name] = newValue(value, type);
  } else if (typeof current === "object") {
    // A null ends at once in there, so it does not clear a nested record that already exists.
    copyObjectProperties(value, current);
  } else if (typeof type !== "function") {
    // What arrives here is usually null, which clears the plain field. Where the type is a
    // constructor, as Boolean is, the old value stays.
    target[name] = convertPlain(value, current);
  }
}

function newValue(value: object | null, type: FieldType | undefined) {
  if (value === null) return null;
  // For a boolean field that is still unset, any object counts as true.
  if (type === Boolean) return true;
  return isRecordClass(type) ? filled(type, value) : value;
}

/** An entry that is no record would break every reader of the list, so it is left out. */
function refill(list: unknown[], source: unknown, type: RecordClass, depth: number) {
  // The entries are copied before the list is emptied, because source and list may be the same
  // array.
  const entries = Array.isArray(source) ? [...source] : [];
  list.length = 0;
  for (const entry of entries) {
    // Each outer entry gives one row, even when it is null, and the rows are filled as simple
    // lists.
    if (depth === 2) {
      const inner: unknown[] = [];
      refill(inner, entry, type, 1);
      list.push(inner);
    } else if (typeof entry === "object" && entry !== null) list.push(filled(type, entry));
  }
}

/** Brings a plain value into the kind that the field already holds; null stays null. */
function convertPlain(value: unknown, current: unknown): unknown {
  if (value === null || typeof value === typeof current) return value;
  switch (typeof current) {
    case "number":
      // Reads the number at the beginning of a text: "7.5 kg" gives 7.5, a text without one gives
      // NaN.
      return Number.parseFloat(String(value));
    case "string":
      return String(value);
    case "boolean":
      // Only the text "false" and the number 0 give false.
      return !(value === "false" || value === 0);
    default:
      return value;
  }
}

type PropertyChangedCallback = (name: string, oldValue: unknown, newValue: unknown) => void;

/** Copies plain values only and reports each one that changed; nested records and lists stay. */
export function assignNonObjectProperties(
  skipIdProperty: boolean,
  source: unknown,
  target: object,
  propertyChangedCallback?: PropertyChangedCallback,
) {
  if (typeof source !== "object" || source === null) return;
  const { fields, fieldTypes } = fieldsOf(target.constructor as RecordClass);
  const to = target as Properties;
  fields.forEach((name, i) => {
    const newValue = (source as Properties)[name];
    const oldValue = to[name];
    if (skipIdProperty && name === "Id") return;
    // The type of null is "object" as well, so a field that is null at the moment is passed over
    // like a nested record.
    if (newValue === undefined || typeof oldValue === "object" || isRecordClass(fieldTypes[i])) return;
    if (newValue === oldValue) return;
    // The value is stored unconverted, and the callback runs after that: it finds this field new
    // but the later ones still old.
    to[name] = newValue;
    propertyChangedCallback?.(name, oldValue, newValue);
  });
}
