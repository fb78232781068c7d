import type { EntityBase } from "../../../lib/base/EntityBase";
import { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import type { Row } from "../../../lib/base/rowEncryption";
import type { DataFilter } from "../../../lib/base/Session";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import { answerOf } from "../../../lib/platform/databases";
import { checkFilter, entityMatchesDataFilter } from "./objectStoreFilters";
import { keysIn, rowRangesOf } from "./objectStoreIndexes";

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
  const found = rowRangesOf(table, type, filter);
  const keys = (await keysIn(found)) as number[];
  // Only the rows that may go are read: a list is replaced at every change of one of its records.
  const candidates = keys.filter((key) => !exceptKeys.has(key));
  const selected = found.areExact ? candidates : await selectedKeys(table, candidates, filter);
  await Promise.all(neighbours(selected).map((group) => answerOf(table.delete(rangeOf(group)))));
}

async function selectedKeys(table: IDBObjectStore, keys: number[], filter: DataFilter): Promise<number[]> {
  const groups = await Promise.all(
    neighbours(keys).map(async (group) => {
      const rows: (Row | null)[] = await answerOf(table.getAll(rangeOf(group)));
      return group.filter((key, i) => {
        const row = rows[i];
        return row && entityMatchesDataFilter(Object.assign(row, { Id: key }), filter);
      });
    }),
  );
  return groups.flat();
}

const rangeOf = (group: readonly number[]) => IDBKeyRange.bound(group[0], group.at(-1));

/** Keys that follow each other: thousands of rows are read or deleted as one range, between which no other row lies. */
function neighbours(keys: readonly number[]): number[][] {
  const groups: number[][] = [];
  for (const key of [...keys].sort((a, b) => a - b)) {
    const last = groups.at(-1);
    if (last?.at(-1) === key - 1) last.push(key);
    else groups.push([key]);
  }
  return groups;
}
