import type { EntityBase } from "../../../lib/base/EntityBase";
import { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import type { Row } from "../../../lib/base/rowEncryption";
import type { DataFilter } from "../../../lib/base/Session";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import { checkFilter, entityMatchesDataFilter } from "./objectStoreFilters";
import { rowRangeOf } from "./objectStoreIndexes";
import { answerOf } from "./transactions";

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

/** Deletes the selected rows except those under the given keys. */
export async function deleteRows(
  table: IDBObjectStore,
  type: RecordClass,
  filter: DataFilter,
  exceptKeys: ReadonlySet<IDBValidKey>,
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
