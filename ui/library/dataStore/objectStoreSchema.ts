import { registeredEntities } from "../../../lib/base/entityRegistry";
import { KVOError } from "../../../lib/base/KVOError";
import type { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import * as databases from "../../../lib/platform/databases";

/** Every database starts here; each later version only adds tables. */
const firstVersion = 2;

/** Opens the database with a table for every stored class. What it holds already stays as it is. */
export async function openDatabase(name: string): Promise<IDBDatabase> {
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

const open = (name: string, version?: number) =>
  databases.openDatabase(name, version, (database) => {
    for (const type of classesWithoutTable(database)) createTable(database, type);
  });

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
