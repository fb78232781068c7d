/*
 * Walks two values side by side and stops at the first difference. Records are compared field by
 * field through the registry; pairs of objects that are neither two lists nor two records are
 * still settled by their texts.
 */
import { fieldsOf, isRecord, type RecordClass } from "./fieldRegistry";
import { stringifyToJson } from "./serialization";

type Properties = Record<string, unknown>;

/** Whether both values give the same canonical JSON. It writes none: a task list is compared whole at every answer. */
export function sameContent(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) {
    // NaN and the infinities are written as null, so they equal null and each other; undefined
    // does not, since a property holding it is left out.
    return isWrittenAsNull(one) && isWrittenAsNull(other);
  }
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, i) => sameContent(item, other[i]));
  }
  if (!isRecord(one) || !isRecord(other)) return stringifyToJson(one) === stringifyToJson(other);
  const { fields } = fieldsOf(one.constructor as RecordClass);
  const { fields: otherFields } = fieldsOf(other.constructor as RecordClass);
  return sameNames(fields, otherFields) && sameValues(fields, one, other);
}

function isWrittenAsNull(value: unknown): boolean {
  return value === null || (typeof value === "number" && !Number.isFinite(value));
}

function sameNames(names: string[], others: string[]): boolean {
  // Order counts, because the JSON of a record lists its fields in that order.
  return names === others || (names.length === others.length && names.every((name, i) => name === others[i]));
}

function sameValues(fields: string[], one: object, other: object): boolean {
  for (const name of fields) {
    const value = (one as Properties)[name];
    const otherValue = (other as Properties)[name];
    if (value !== otherValue && !sameContent(value, otherValue)) return false;
  }
  return true;
}
