import { CompanyBasedQVRetryableEntity } from "../../../lib/base/CompanyBasedQVRetryableEntity";
import { registeredEntities } from "../../../lib/base/entityRegistry";
import { KVOError } from "../../../lib/base/KVOError";
import type { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import * as databases from "../../../lib/platform/databases";

/** Every database starts here; each later version only adds tables and indexes. */
const firstVersion = 2;
/** By them a driver's rows are found on a phone that many share, without a look at those of the others. */
const driverColumns = ["CompanyId", "UserId"];

/** Opens the database with a table for every stored class. The rows that it holds already stay as they are. */
export async function openDatabase(name: string): Promise<IDBDatabase> {
  if (!globalThis.indexedDB) throw new KVOError("This device doesn't support the object database");
  const database = await open(name, firstVersion).catch((error) => {
    // An update has added something to it before.
    if (error?.name === "VersionError") return open(name);
    throw error;
  });
  if (isComplete(database)) return database;
  database.close();
  return open(name, database.version + 1).catch((error) => {
    // A full phone has no room for more. What it holds is found all the same, and the next start tries again.
    console.warn(`The database ${name} stays as it is`, error);
    return open(name);
  });
}

const open = (name: string, version?: number) => databases.openDatabase(name, version, complete);

function isComplete(database: IDBDatabase): boolean {
  const names = registeredEntities.map(({ name }) => name);
  if (!names.every((name) => database.objectStoreNames.contains(name))) return false;
  const transaction = database.transaction(names);
  return !registeredEntities.some((type) => lacksDriverIndex(transaction.objectStore(type.name), type));
}

function complete(database: IDBDatabase, transaction: IDBTransaction) {
  for (const type of registeredEntities) {
    const exists = database.objectStoreNames.contains(type.name);
    const table = exists ? transaction.objectStore(type.name) : createTable(database, type);
    if (lacksDriverIndex(table, type)) table.createIndex(nextName(table), driverColumns);
  }
}

function lacksDriverIndex(table: IDBObjectStore, { prototype }: RecordClass): boolean {
  if (!(prototype instanceof CompanyBasedQVRetryableEntity)) return false;
  return ![...table.indexNames].some((name) => String(table.index(name).keyPath) === `${driverColumns}`);
}

function createTable(database: IDBDatabase, type: RecordClass): IDBObjectStore {
  const table = database.createObjectStore(type.name, { autoIncrement: true });
  const { _indexes, _uniqueIndex } = new type() as Partial<PersistedEntityBase>;
  if (!_indexes) console.warn(`no entity._indexes for ${type.name}`);
  if (!_uniqueIndex) console.warn(`no entity._uniqueIndex for ${type.name}`);

  for (const column of new Set(_indexes?.flatMap((columns) => columns.slice(0, 1)))) {
    table.createIndex(nextName(table), column);
  }
  if (_uniqueIndex?.length) table.createIndex(nextName(table), [..._uniqueIndex], { unique: true });
  return table;
}

const nextName = (table: IDBObjectStore) => `IX_${table.name}_${table.indexNames.length + 1}`;
