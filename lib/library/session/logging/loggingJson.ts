/** JSON for the log: as the canonical form, but no secret in it, and an end to values that hold themselves. */
import { fieldsOf, isRecord, type RecordClass, sensitiveNames } from "../../../helpers/fieldRegistry";

const redacted = "***REDACTED***";
/** With the id of a link's session its server answers anybody. */
const secretName = /passw|secret|credential|token|sessionid/i;

/** Records say which of their fields are secret; of anything else only the names can tell. */
export function isSecretName(name: string): boolean {
  return sensitiveNames.has(name) || secretName.test(name);
}

/** `parents` are the objects that hold the value. */
export function stringifyToJsonForLogging(
  value: unknown,
  sensitive = false,
  parents: readonly object[] = [],
): string | undefined {
  if (value === null) return "null";
  if (typeof value !== "object") return plainJson(sensitive ? redacted : value);
  if (parents.includes(value)) return "null";
  try {
    return Array.isArray(value)
      ? stringifyArrayToJsonForLogging(value, sensitive, parents)
      : `{${stringifyObjectPropertiesToJsonForLogging(value, sensitive, parents)}}`;
  } catch {
    return "null";
  }
}

function plainJson(value: unknown): string | undefined {
  return typeof value === "bigint" ? "null" : JSON.stringify(value);
}

export function stringifyArrayToJsonForLogging(
  list: readonly unknown[],
  sensitive = false,
  parents: readonly object[] = [],
): string {
  const within = [...parents, list];
  return `[${Array.from(list, (item) => stringifyToJsonForLogging(item, sensitive, within) ?? "null").join()}]`;
}

export function stringifyObjectPropertiesToJsonForLogging(
  obj: object,
  sensitive = false,
  parents: readonly object[] = [],
): string {
  const within = [...parents, obj];
  return members(obj)
    .map(([name, secret]) => stringifyObjectPropertyToJsonForLogging(obj, name, sensitive || secret, within))
    .filter(Boolean)
    .join();
}

export function stringifyObjectPropertyToJsonForLogging(
  obj: object,
  name: string,
  sensitive = false,
  parents: readonly object[] = [],
): string {
  const value = memberOf(obj, name);
  const json = value === undefined ? undefined : stringifyToJsonForLogging(value, sensitive, parents);
  return json === undefined ? "" : `${JSON.stringify(name)}:${json}`;
}

/** The names of what is written, in ordinal order, each with whether it is a secret. */
function members(obj: object): [name: string, secret: boolean][] {
  if (!isRecord(obj)) {
    return Object.keys(obj)
      .sort()
      .map((name) => [name, isSecretName(name)]);
  }
  const { fields, sensitiveFields } = fieldsOf(obj.constructor as RecordClass);
  return fields.map((name, i) => [name, sensitiveFields[i] ?? false]);
}

/** Null for a member that can't be read. */
function memberOf(obj: object, name: string): unknown {
  try {
    return (obj as Record<string, unknown>)[name];
  } catch {
    return null;
  }
}

/** For `JSON.stringify`, where keys stay in their order. */
export function withoutSecrets(this: Record<string, unknown>, name: string, json: unknown): unknown {
  if (isSecretName(name) && json !== null) return redacted;
  const value = this[name];
  // A record turns itself into a text, in which secrets could no longer be told apart.
  return isRecord(value) ? JSON.parse(stringifyToJsonForLogging(value) ?? "null") : json;
}
