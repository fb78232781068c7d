/*
 * Compares two values by content, going through arrays item by item and records field by field,
 * and calling itself for what is nested. Objects that are not records are compared by their JSON.
 */
import { fieldsOf, isRecord, type RecordClass } from "../../helpers/fieldRegistry";
import { stringifyToJson } from "../../helpers/serialization";

type Properties = Record<string, unknown>;

/** Whether both values give the same canonical JSON. It writes none: a task list is compared whole at every answer. */
export function sameContent(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) {
    // JSON writes NaN and Infinity as null, so NaN equals null here; null and undefined differ.
    return isWrittenAsNull(one) && isWrittenAsNull(other);
  }
  if (Array.isArray(one) && Array.isArray(other)) {
    // Order counts: [1, 2] and [2, 1] differ.
    return one.length === other.length && one.every((item, i) => sameContent(item, other[i]));
  }
  if (!isRecord(one) || !isRecord(other)) return stringifyToJson(one) === stringifyToJson(other);
  const { fields } = fieldsOf(one.constructor as RecordClass);
  // Records of two classes can still match if both have the same field names in the same order.
  return (
    (one.constructor === other.constructor || sameFields(fields, other)) &&
    fields.every((name) => sameContent((one as Properties)[name], (other as Properties)[name]))
  );
}

function isWrittenAsNull(value: unknown): boolean {
  return value === null || (typeof value === "number" && !Number.isFinite(value));
}

function sameFields(fields: string[], record: object): boolean {
  return fields.join() === fieldsOf(record.constructor as RecordClass).fields.join();
}
