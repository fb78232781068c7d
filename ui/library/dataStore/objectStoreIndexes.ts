import type { DataFilter } from "../../../lib/base/Session";
import { fieldsOf, type RecordClass } from "../../../lib/helpers/fieldRegistry";

/** The rows that a filter has to look at: a table or one of its indexes, and the range of keys in it. */
interface RowRange {
  source: IDBObjectStore | IDBIndex;
  range: IDBKeyRange | undefined;
  /** The range holds the selected rows and no others. */
  isExact: boolean;
}

/**
 * An index on the first condition's column narrows the rows looked at; the filter alone selects.
 * It holds no rows whose column has no value.
 */
export function rowRangeOf(table: IDBObjectStore, type: RecordClass, filter: DataFilter): RowRange {
  const [condition] = filter;
  const index = condition && lookupIndex(table, condition[0]);
  const range = index && createIndexRange(type, condition);
  if (!range) return { source: table, range: undefined, isExact: !condition };
  return { source: index, range, isExact: filter.length === 1 && condition[1] !== "!=" };
}

function lookupIndex(table: IDBObjectStore, column: string): IDBIndex | undefined {
  if (column === "Id") return undefined;
  const name = [...table.indexNames].find((indexName) => table.index(indexName).keyPath === column);
  return name === undefined ? undefined : table.index(name);
}

/** Nothing where the condition's value can't be a key. */
function createIndexRange(
  type: RecordClass,
  [column, operator, value]: DataFilter[number],
): IDBKeyRange | undefined {
  const key = getFilterValue(getFieldType(type, column), value);
  if (key === undefined) return undefined;
  switch (operator) {
    case "==":
      return IDBKeyRange.only(key);
    case "<":
    case "<=":
      return IDBKeyRange.upperBound(key, operator === "<");
    case ">":
    case ">=":
      return IDBKeyRange.lowerBound(key, operator === ">");
    default:
      // The lowest key there is.
      return IDBKeyRange.lowerBound(Number.NEGATIVE_INFINITY);
  }
}

/** The declared type of a column or, without one, the kind of value that a new record holds there. */
function getFieldType(type: RecordClass, column: string): string {
  const { fields, fieldTypes } = fieldsOf(type);
  const declared = fieldTypes[fields.indexOf(column)];
  return typeof declared === "string" ? declared : typeof (new type() as Record<string, unknown>)[column];
}

function getFilterValue(fieldType: string, value: unknown): number | string | undefined {
  if (value === null || value === undefined) return undefined;
  if (fieldType === "string") return String(value);
  const number = /^(int|float|double|number)/.test(fieldType) ? Number.parseFloat(String(value)) : Number.NaN;
  return Number.isNaN(number) ? undefined : number;
}
