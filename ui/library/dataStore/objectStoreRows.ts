import type { EntityBase } from "../../../lib/base/EntityBase";
import { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import type { Row } from "../../../lib/base/rowEncryption";
import type { DataFilter } from "../../../lib/base/Session";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import { checkFilter, entityMatchesDataFilter } from "./objectStoreFilters";
import { type RowRange, rowRangeOf } from "./objectStoreIndexes";
import { answerOf } from "./transactions";

/** The selected rows, each with its key as `Id`; with a limit the first so many that the walk meets. */
export async function selectRows(
  table: IDBObjectStore,
  type: RecordClass,
  filter: DataFilter,
  limit = 0,
): Promise<Row[]> {
  checkFilter(filter);
  const rows = rowRangeOf(table, type, filter);
  const selects = (row: Row) => entityMatchesDataFilter(row, filter);
  return limit > 0 ? firstRows(rows, selects, limit) : (await allRows(rows)).filter(selects);
}

/** Fetching all at once is several times faster than a walk. */
async function allRows({ source, range }: RowRange): Promise<Row[]> {
  const [rows, keys] = await Promise.all([
    answerOf<Row[]>(source.getAll(range)),
    answerOf(source.getAllKeys(range)),
  ]);
  rows.forEach((row, i) => {
    row.Id = keys[i];
  });
  return rows;
}

function firstRows(
  { source, range }: RowRange,
  selects: (row: Row) => boolean,
  limit: number,
): Promise<Row[]> {
  return new Promise((resolve, reject) => {
    const found: Row[] = [];
    const request = source.openCursor(range);
    request.onerror = () => reject(request.error);
    request.onsuccess = () => {
      const cursor = request.result;
      if (!cursor) return resolve(found);
      const row: Row = Object.assign(cursor.value, { Id: cursor.primaryKey });
      if (selects(row)) found.push(row);
      if (found.length < limit) cursor.continue();
      else resolve(found);
    };
  });
}

/** Asks for all writes at once; each request will hold its record's key. */
export function putRows(
  transaction: IDBTransaction,
  entities: EntityBase[],
  rows: Row[],
  keys: number[],
): IDBRequest<IDBValidKey>[] {
  return entities.map((entity, i) => {
    const table = transaction.objectStore(entity.getTypeName());
    return keys[i] ? table.put(rows[i], keys[i]) : table.add(rows[i]);
  });
}

/** A browser usually reports a write before the disk has it; unsent work is worth the wait. */
export function durabilityFor(entities: EntityBase[]): IDBTransactionDurability {
  const isUnsent = (entity: EntityBase) => entity instanceof PersistedEntityBase && entity.HasUnsentChanges;
  return entities.some(isUnsent) ? "strict" : "default";
}

/** Deletes the selected rows except those under the given keys, which are about to be written anew. */
export async function deleteRows(
  table: IDBObjectStore,
  type: RecordClass,
  filter: DataFilter,
  exceptKeys = new Set<IDBValidKey>(),
): Promise<void> {
  checkFilter(filter);
  const { source, range } = rowRangeOf(table, type, filter);
  const keys = await answerOf(source.getAllKeys(range));
  // Only the rows that may go are read: a list is replaced at every change of one of its records.
  const candidates = keys.filter((key) => !exceptKeys.has(key));
  await Promise.all(candidates.map((key) => deleteRowIfSelected(table, key, filter)));
}

async function deleteRowIfSelected(table: IDBObjectStore, key: IDBValidKey, filter: DataFilter) {
  const row: Row = await answerOf(table.get(key));
  row.Id = key;
  if (entityMatchesDataFilter(row, filter)) await answerOf(table.delete(key));
}
