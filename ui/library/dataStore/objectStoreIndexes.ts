import type { DataFilter } from "../../../lib/base/Session";
import { fieldsOf, type RecordClass } from "../../../lib/helpers/fieldRegistry";
import { answerOf } from "../../../lib/platform/databases";

/** The rows that a filter has to look at: a table or one of its indexes, and the ranges of keys in it. */
export interface RowRanges {
  readonly source: IDBObjectStore | IDBIndex;
  readonly ranges: readonly (IDBKeyRange | undefined)[];
  /** They hold the selected rows and no others. */
  readonly areExact: boolean;
}

type Key = number | string;

/**
 * An index on the columns with which the filter begins narrows the rows looked at; the filter alone selects.
 * It holds no rows in which one of its columns has no value.
 */
export function rowRangesOf(table: IDBObjectStore, type: RecordClass, filter: DataFilter): RowRanges {
  const indexes = [...table.indexNames].map((name) => table.index(name));
  // The more columns, the fewer rows are left.
  for (const source of indexes.sort((a, b) => columnsOf(b).length - columnsOf(a).length)) {
    const conditions = filter.slice(0, columnsOf(source).length);
    const ranges = isLedBy(source, conditions) && createKeyRanges(type, conditions);
    if (!ranges) continue;
    const areExact = filter.length === conditions.length && conditions.at(-1)?.[1] !== "!=";
    return { source, ranges, areExact };
  }
  return { source: table, ranges: [undefined], areExact: !filter.length };
}

export async function keysIn({ source, ranges }: RowRanges): Promise<IDBValidKey[]> {
  return (await Promise.all(ranges.map((range) => answerOf(source.getAllKeys(range))))).flat();
}

/** A range needs one value in each column but the last. */
function isLedBy(index: IDBIndex, conditions: DataFilter): boolean {
  return columnsOf(index).every((column, i) => {
    const [name, operator] = conditions[i] ?? [];
    return name === column && name !== "Id" && (operator === "==" || i === conditions.length - 1);
  });
}

const columnsOf = ({ keyPath }: IDBIndex): string[] => [keyPath].flat();

/** Nothing where a condition's value can't be a key. */
function createKeyRanges(type: RecordClass, conditions: DataFilter): IDBKeyRange[] | undefined {
  const keys = conditions.map(([column, , value]) => getFilterValue(getFieldType(type, column), value));
  if (!keys.every((key) => key !== undefined)) return undefined;
  const before = keys.slice(0, -1);
  const at = (last: Key | []) => (before.length ? [...before, last] : last);
  const key = at(keys.at(-1) as Key);
  // No number is lower, and every list is higher than numbers and texts.
  const below = (isOpen: boolean) => IDBKeyRange.bound(at(Number.NEGATIVE_INFINITY), key, false, isOpen);
  const above = (isOpen: boolean) => IDBKeyRange.bound(key, at([]), isOpen);
  const operator = conditions.at(-1)?.[1];
  switch (operator) {
    case "==":
      return [IDBKeyRange.only(key)];
    case "<":
    case "<=":
      return [below(operator === "<")];
    case ">":
    case ">=":
      return [above(operator === ">")];
    default:
      return [below(true), above(true)];
  }
}

/** The declared type of a column or, without one, the kind of value that a new record holds there. */
function getFieldType(type: RecordClass, column: string): string {
  const { fields, fieldTypes } = fieldsOf(type);
  const declared = fieldTypes[fields.indexOf(column)];
  return typeof declared === "string" ? declared : typeof (new type() as Record<string, unknown>)[column];
}

function getFilterValue(fieldType: string, value: unknown): Key | undefined {
  if (value === null || value === undefined) return undefined;
  if (fieldType === "string") return String(value);
  const number = /^(int|float|double|number)/.test(fieldType) ? Number.parseFloat(String(value)) : Number.NaN;
  return Number.isNaN(number) ? undefined : number;
}
