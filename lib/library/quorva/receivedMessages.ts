import { quorvaEntities } from "../../base/entityRegistry";
import { KVOError } from "../../base/KVOError";
import { wireType } from "../../base/QuorvaMsgEntityBase";
import { type RecordClass, registeredConstructors } from "../../helpers/fieldRegistry";
import { copyObjectProperties } from "../../helpers/serialization";
import type { ServerEntity } from "./QuorvaMessage";

/** A record made from a message; it knows the server's package, so that its receiver can confirm it. */
export type Received<T = object> = T & { readonly _QVPId?: number };

/** A message class that does harm when its records are read from something else says what it takes. */
interface Choosy {
  accepts?(message: object): boolean;
}

export function readMessage<T extends object>(type: RecordClass<T>, message: ServerEntity): Received<T> {
  if ((type as Choosy).accepts?.(message) === false) throw new KVOError(`Received a broken ${message.type}`);
  const record = new type();
  copyObjectProperties(message, record);
  // Some answers also want what their class has no fields for.
  const raw = (record as { _QVRaw?: unknown })._QVRaw ? { _QVRaw: message } : {};
  return Object.assign(record, { _QVPId: message.Id }, raw);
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
