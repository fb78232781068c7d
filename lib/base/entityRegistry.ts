import type { RecordClass } from "../helpers/fieldRegistry";

/** The classes that get a table in the local store. */
export const registeredEntities: RecordClass[] = [];

/** The messages that the server sends without a request. */
export const quorvaEntities: RecordClass[] = [];

export function persisted(classType: RecordClass) {
  if (!registeredEntities.includes(classType)) registeredEntities.push(classType);
}

export function quorvaEntity(classType: RecordClass) {
  if (!quorvaEntities.includes(classType)) quorvaEntities.push(classType);
}
