import { registeredEntities } from "../../lib/base/entityRegistry";
import { KVOError } from "../../lib/base/KVOError";
import type { PersistedEntityBase } from "../../lib/base/PersistedEntityBase";
import type { RecordClass } from "../../lib/helpers/fieldRegistry";

/** Every database starts here; each later version only adds tables. */
const firstVersion = 2;

/** Opens the database with a table for every stored class. What it holds already stays as it is. */
export async function openObjectDatabase(name: string): Promise<IDBDatabase> {
  if (!globalThis.indexedDB) throw new KVOError("This device doesn't support the object database");
  const database = await open(name, firstVersion).catch((error) => {
    // An update has added tables to it before.
    if (error?.name === "VersionError") return open(name);
    throw error;
  });
  if (!classesWithoutTable(database).length) return database;
  database.close();
  return open(name, database.version + 1);
}

function open(name: string, version?: number): Promise<IDBDatabase> {
  const request = indexedDB.open(name, version);
  request.onupgradeneeded = () => {
    for (const type of classesWithoutTable(request.result)) createTable(request.result, type);
  };
  return answerOf(request);
}

function classesWithoutTable(database: IDBDatabase): RecordClass[] {
  return registeredEntities.filter((type) => !database.objectStoreNames.contains(type.name));
}

function createTable(database: IDBDatabase, type: RecordClass) {
  const table = database.createObjectStore(type.name, { autoIncrement: true });
  const { _indexes, _uniqueIndex } = new type() as Partial<PersistedEntityBase>;
  if (!_indexes) console.warn(`no entity._indexes for ${type.name}`);
  if (!_uniqueIndex) console.warn(`no entity._uniqueIndex for ${type.name}`);

  const nextName = () => `IX_${type.name}_${table.indexNames.length + 1}`;
  for (const column of new Set(_indexes?.flatMap((columns) => columns.slice(0, 1)))) {
    table.createIndex(nextName(), column);
  }
  if (_uniqueIndex?.length) table.createIndex(nextName(), [..._uniqueIndex], { unique: true });
}

export function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/**
 * Does the work in the transaction and answers once the disk has it. A failure of any part undoes all of it.
 * The work may await requests of the transaction and nothing else.
 */
export async function commit<T>(transaction: IDBTransaction, work: () => Promise<T>): Promise<T> {
  const committed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new KVOError("The transaction was aborted"));
  });
  const worked = work().catch((error) => {
    abort(transaction);
    throw error;
  });
  const [result] = await Promise.all([worked, committed]);
  return result;
}

function abort(transaction: IDBTransaction) {
  try {
    transaction.abort();
  } catch {
    // A failed request has aborted it already.
  }
}

/**
 * Waits until the earlier transactions on these tables have ended. Their records have got their keys by then:
 * a record stored twice in a row is one row, and one deleted right after its first store is gone.
 */
export async function turnOf(transaction: IDBTransaction): Promise<void> {
  const [name = ""] = transaction.objectStoreNames;
  await answerOf(transaction.objectStore(name).getKey(0));
}

let hasAsked = false;

/** A browser that is short of space clears what it wasn't asked to keep. */
export function askToKeepStorage() {
  if (!hasAsked) navigator.storage?.persist?.().catch(() => {});
  hasAsked = true;
}
