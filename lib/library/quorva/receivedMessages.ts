import { quorvaEntities } from "../../base/entityRegistry";
import { KVOError } from "../../base/KVOError";
import { wireType } from "../../base/QuorvaMsgEntityBase";
import { type RecordClass, registeredConstructors } from "../../helpers/fieldRegistry";
import { copyObjectProperties } from "../../helpers/serialization";
import type { ServerEntity } from "./QuorvaMessage";
import { tidyMessage } from "./tidyMessage";

/** A record made from a message; it knows the server's package, so that its receiver can confirm it. */
export type Received<T = object> = T & { readonly _QVPId?: number };

/**
 * What a message class says of its messages: one that lacks what it is for changes nothing, and the server is asked
 * again.
 */
interface MessageRules {
  /** The lists that the message brings. */
  readonly brings?: readonly string[];
  /** Whether this is a row of such a list; without it, whatever stands there. */
  isRow?(row: unknown): boolean;
  /** Whether the rest is of use. */
  accepts?(message: object): boolean;
}

/** An answer without its list comes from a server in trouble, or from one that has nothing to list. */
export class NothingListedError extends KVOError {
  constructor(type: string) {
    super(`Received a ${type} without its list`);
  }
}

/** `isRepeated`: the server has said the same already, so a list that it leaves out is an empty one. */
export function readMessage<T extends object>(
  type: RecordClass<T>,
  message: ServerEntity,
  isRepeated = false,
): Received<T> {
  const { brings = [], accepts, isRow } = type as MessageRules;
  const lists = brings.map((name) => listIn(message[name]));
  const LacksRows = isRow !== undefined && lists.filter((list) => dropOthers(list, isRow)).length > 0;
  const isBroken = lists.some((list) => list !== undefined && !Array.isArray(list));
  if (isBroken || accepts?.(message) === false) throw new KVOError(`Received a broken ${message.type}`);
  if (lists.includes(undefined) && !isRepeated) throw new NothingListedError(message.type);
  tidyMessage(message, type);
  const record = new type();
  copyObjectProperties(message, record);
  // Some answers also want what their class has no fields for.
  const raw = (record as { _QVRaw?: unknown })._QVRaw ? { _QVRaw: message } : {};
  return Object.assign(record, { _QVPId: message.Id }, raw, LacksRows ? { LacksRows } : {});
}

/** `undefined` where the server has left it out, for which some write null, and `null` for what is no list. */
function listIn(value: unknown): unknown {
  if (value === undefined || value === null) return undefined;
  const isRecord = typeof value === "object" && !Array.isArray(value);
  return isRecord ? ((value as { Items?: unknown }).Items ?? undefined) : null;
}

/** Answers whether something else stood among the rows. Where nothing is a row, all of it stays. */
function dropOthers(list: unknown, isRow: (row: unknown) => boolean): boolean {
  if (!Array.isArray(list)) return false;
  const rows = list.filter(isRow);
  const isMixed = rows.length > 0 && rows.length < list.length;
  if (isMixed) list.splice(0, list.length, ...rows);
  return isMixed;
}

/** The class of a message that the server may send without being asked. */
export function unsolicitedClass(type: string): RecordClass | undefined {
  return quorvaEntities.find((known) => wireType(known) === type);
}

/** A message class of another area, which registers it under its name. */
export function messageClass<T extends object>(name: `EoQV${string}`): RecordClass<T> {
  const type = registeredConstructors.get(name);
  if (!type) throw new KVOError(`Unknown message class ${name}`);
  return type as RecordClass<T>;
}
