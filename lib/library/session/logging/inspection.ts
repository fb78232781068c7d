/** Shows the remote log hub a value of the running app. It reads data members only, so that no path runs code. */
import { ControllerBase } from "../../../base/ControllerBase";
import { KVOError } from "../../../base/KVOError";
import { fieldsOf, isRecord, type RecordClass } from "../../../helpers/fieldRegistry";
import { getExceptionMessage } from "./exceptionText";
import { isSecretName, stringifyToJsonForLogging } from "./loggingJson";

/** The logging JSON of the value at a path like "State.UserName", or of the reason why there is none. */
export async function inspect(root: object, path: string): Promise<string> {
  try {
    const names = path.split(".").filter(Boolean);
    const member = names.reduce<unknown>(dataMember, root);
    const value = member instanceof Promise ? await member : member;
    return stringifyToJsonForLogging(dataOf(value), names.some(isSecretName)) ?? "null";
  } catch (error) {
    return JSON.stringify(getExceptionMessage(error));
  }
}

function dataMember(holder: unknown, name: string): unknown {
  const members = new Map(typeof holder === "object" && holder !== null ? dataMembers(holder) : []);
  if (!members.has(name)) throw new KVOError(`"${name}" holds no data`);
  return members.get(name);
}

function dataMembers(holder: object): [name: string, value: unknown][] {
  if (isRecord(holder)) {
    const { fields } = fieldsOf(holder.constructor as RecordClass);
    return fields.map((name) => [name, (holder as Record<string, unknown>)[name]]);
  }
  // An accessor has no value of its own: reading it would run its code.
  return Object.getOwnPropertyNames(holder)
    .map((name): [string, unknown] => [name, Object.getOwnPropertyDescriptor(holder, name)?.value])
    .filter(([, value]) => value !== undefined && typeof value !== "function");
}

/** Other controllers appear by name only: each of them leads to all the rest of the app. */
function dataOf(value: unknown, parents: readonly object[] = []): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (parents.includes(value)) return null;
  if (value instanceof ControllerBase && parents.length) return value.ControllerName;
  const inside = (member: unknown) => dataOf(member, [...parents, value]);
  if (Array.isArray(value)) return value.map(inside);
  if (isRecord(value)) return value;
  return Object.fromEntries(dataMembers(value).map(([name, member]) => [name, inside(member)]));
}
