/**
 * Shows the remote log hub a value of the running app. A path reads what the app's objects hold and calls nothing, so
 * that looking changes nothing.
 */
import { ControllerBase } from "../../../base/ControllerBase";
import { Delegate } from "../../../base/events";
import { KVOError } from "../../../base/KVOError";
import { isRecord } from "../../../helpers/fieldRegistry";
import { getExceptionMessage } from "./exceptionText";
import { isSecretName, stringifyToJsonForLogging } from "./loggingJson";

/** The logging JSON of the value at a path like "Tasks.Items.0.IsStarted", or of the reason why there is none. */
export async function inspect(root: object, path: string): Promise<string> {
  try {
    const names = path.split(".").filter(Boolean);
    const member = names.reduce<unknown>(memberOf, root);
    const value = member instanceof Promise ? await member : member;
    return stringifyToJsonForLogging(dataOf(value), names.some(isSecretName)) ?? "null";
  } catch (error) {
    return JSON.stringify(getExceptionMessage(error));
  }
}

function memberOf(holder: unknown, name: string): unknown {
  const { get, value } = propertyOf(holder, name) ?? {};
  const member = get && !isOfBrowser(get) ? get.call(holder) : value;
  if (member === undefined || typeof member === "function") throw new KVOError(`"${name}" holds no data`);
  return member;
}

/** Its own, or one of its class. An event has none: it leads to the pages that hear it, and to what is typed there. */
function propertyOf(holder: unknown, name: string): PropertyDescriptor | undefined {
  if (typeof holder !== "object" || holder === null || holder instanceof Delegate) return undefined;
  return Object.getOwnPropertyDescriptor(holder, name) ?? propertyOf(Object.getPrototypeOf(holder), name);
}

/** Those lead out of the app's data, to what is typed in the page or kept in the browser. */
function isOfBrowser(accessor: () => unknown): boolean {
  return Function.prototype.toString.call(accessor).includes("[native code]");
}

/** Other controllers appear by name only: each of them leads to all the rest of the app. */
function dataOf(value: unknown, parents: readonly object[] = []): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (parents.includes(value)) return null;
  if (value instanceof ControllerBase && parents.length) return value.ControllerName;
  const inside = (member: unknown) => dataOf(member, [...parents, value]);
  if (Array.isArray(value)) return value.map(inside);
  if (isRecord(value)) return value;
  return Object.fromEntries(ownData(value).map(([name, member]) => [name, inside(member)]));
}

function ownData(holder: object): [name: string, value: unknown][] {
  return Object.getOwnPropertyNames(holder)
    .map((name): [string, unknown] => [name, Object.getOwnPropertyDescriptor(holder, name)?.value])
    .filter(([, value]) => value !== undefined && typeof value !== "function");
}
