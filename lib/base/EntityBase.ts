import { type FieldContainer, field, fieldsOf, type RecordClass, recordRoot } from "../helpers/fieldRegistry";
import { type CopyLevel, copyObjectProperties, parseJson, stringifyToJson } from "../helpers/serialization";

type ChangeListener = (name: string) => void;

/** The root of every record the app keeps and of every message it exchanges with the server. */
@recordRoot
export class EntityBase {
  /** The record's key in its table of the local store; 0 while it is not stored. */
  @field("int") Id = 0;

  #changeListeners?: ChangeListener[];

  static fromJSON<T extends object>(json: unknown, type: RecordClass<T>) {
    return parseJson(json, type);
  }

  static cloneCollection<T extends object>(list: T[], type: RecordClass<T>): T[] {
    return parseJson(stringifyToJson(list), type) as T[];
  }

  /**
   * Takes over what the server changed and the driver did not.
   * `old` is the server's copy as last received, `target` the driver's working copy.
   */
  static mergeFieldProperties<T extends EntityBase>(old: T, updated: T, target: T): boolean {
    return target._fields.filter((name) => EntityBase.mergeProperty(name, old, updated, target)).length > 0;
  }

  static mergeProperty<T extends EntityBase>(name: string, old: T, updated: T, target: T): boolean {
    const key = name as keyof T;
    if (target[key] !== old[key] || updated[key] === old[key]) return false;
    target[key] = updated[key];
    return true;
  }

  toJSON(): string {
    return stringifyToJson(this);
  }

  Equals(other: EntityBase | null): boolean {
    return other !== null && this.toJSON() === other.toJSON();
  }

  clone(): this {
    return parseJson(this.toJSON(), this.constructor as RecordClass<this>) as this;
  }

  assign(source: unknown, level?: CopyLevel) {
    copyObjectProperties(source, this, level);
  }

  getTypeName(): string {
    return this.constructor.name;
  }

  get _fields() {
    return this.#container.fields;
  }

  get _fieldTypes() {
    return this.#container.fieldTypes;
  }

  get _arrayDepths() {
    return this.#container.arrayDepth;
  }

  get _sensitiveFields(): string[] {
    const { fields, sensitiveFields } = this.#container;
    return fields.filter((_, i) => sensitiveFields[i]);
  }

  get #container(): FieldContainer {
    return fieldsOf(this.constructor as RecordClass);
  }

  /** Returns the function that removes the listener again. */
  addChangeListener(listener: ChangeListener): () => void {
    this.#changeListeners = [...(this.#changeListeners ?? []), listener];
    return () => {
      this.#changeListeners = this.#changeListeners?.filter((known) => known !== listener);
    };
  }

  triggerOnChange(name: string) {
    for (const listener of this.#changeListeners ?? []) listener(name);
  }
}

/** Reports each assignment of the accessor, and every change inside a record that it holds. */
export function watchable(_prototype: EntityBase, name: string, accessor: PropertyDescriptor) {
  const assign = accessor.set;
  accessor.set = function (this: EntityBase, value: unknown) {
    this.triggerOnChange(name);
    if (value instanceof EntityBase)
      value.addChangeListener((inner) => this.triggerOnChange(`${name}.${inner}`));
    assign?.call(this, value);
  };
}
