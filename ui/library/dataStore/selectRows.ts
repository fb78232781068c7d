import { KVOError } from "../../../lib/base/KVOError";
import type { Row } from "../../../lib/base/rowEncryption";
import type { DataFilter } from "../../../lib/base/Session";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import { answerOf } from "../../../lib/platform/databases";
import { checkFilter, entityMatchesDataFilter } from "./objectStoreFilters";
import { keysIn, rowRangesOf } from "./objectStoreIndexes";

export interface Selection<T> {
  type: RecordClass;
  filter: DataFilter;
  /** Only the first so many that a walk through the table meets; 0 for all. */
  limit: number;
  /** Hears of each row that can't be read. All others are selected as if it weren't there. */
  onUnreadable: (key: IDBValidKey, error: unknown) => void;
  /** Makes of a row, which has its key as `Id`, what is asked for. */
  create: (row: Row) => T;
}

export async function selectRows<T>(table: IDBObjectStore, selection: Selection<T>): Promise<T[]> {
  checkFilter(selection.filter);
  try {
    return await (selection.limit > 0 ? firstRows(table, selection) : allRows(table, selection));
  } catch (error) {
    if (!isLostRow(error)) throw error;
    const { db } = table.transaction;
    return rowsOneByOne(() => db.transaction(table.name).objectStore(table.name), selection);
  }
}

/** Fetching all at once is several times faster than a walk. */
async function allRows<T>(table: IDBObjectStore, selection: Selection<T>): Promise<T[]> {
  const { source, ranges } = rowRangesOf(table, selection.type, selection.filter);
  const found = ranges.map(async (range) => {
    const [rows, keys] = await Promise.all([
      answerOf<(Row | null)[]>(source.getAll(range)),
      answerOf(source.getAllKeys(range)),
    ]);
    const selected = rows.filter((row, i): row is Row => selects(selection, keys[i] as IDBValidKey, row));
    return selected.map(selection.create);
  });
  return (await Promise.all(found)).flat();
}

/** The page goes on with its work between the rows. */
async function firstRows<T>(table: IDBObjectStore, selection: Selection<T>): Promise<T[]> {
  const { source, ranges } = rowRangesOf(table, selection.type, selection.filter);
  const found: T[] = [];
  for (const range of ranges) {
    const request = source.openCursor(range);
    for (let cursor = await answerOf(request); cursor; cursor = await answerOf(request)) {
      const row: Row | null = cursor.value;
      if (selects(selection, cursor.primaryKey, row)) found.push(selection.create(row));
      if (found.length === selection.limit) return found;
      cursor.continue();
    }
  }
  return found;
}

/** Each in a transaction of its own: a lost row ends the one in which it is asked for. */
async function rowsOneByOne<T>(freshTable: () => IDBObjectStore, selection: Selection<T>): Promise<T[]> {
  const found: T[] = [];
  for (const key of await keysIn(rowRangesOf(freshTable(), selection.type, selection.filter))) {
    try {
      const row: Row | null = await answerOf(freshTable().get(key));
      if (selects(selection, key, row)) found.push(selection.create(row));
    } catch (error) {
      if (!isLostRow(error)) throw error;
      selection.onUnreadable(key, error);
    }
  }
  return selection.limit > 0 ? found.slice(0, selection.limit) : found;
}

/** A browser keeps a large row in a file of its own, which can get lost, in a crash for instance. */
const isLostRow = (error: unknown) =>
  error instanceof DOMException && ["NotReadableError", "DataError"].includes(error.name);

function selects(
  { filter, onUnreadable }: Selection<unknown>,
  key: IDBValidKey,
  row: Row | null,
): row is Row {
  if (row) {
    row.Id = key;
    return entityMatchesDataFilter(row, filter);
  }
  // So a browser gives out what it can't decode, such as a row that a newer version has written.
  onUnreadable(key, new KVOError("The browser can't decode the row"));
  return false;
}
