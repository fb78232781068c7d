import { KVOError } from "../../../lib/base/KVOError";
import type { DataFilter, DataOrder, FilterOperator } from "../../../lib/base/Session";

type Properties = Record<string, unknown>;

// The language's own loose comparison says what a filter means for mixed kinds: a text is read as a number
// beside a number, null counts as 0 in an order, and a missing value differs from everything but null.
const comparisons: Record<FilterOperator, (a: number, b: number) => boolean> = {
  // biome-ignore lint/suspicious/noDoubleEquals: see above
  "==": (a, b) => a == b,
  // biome-ignore lint/suspicious/noDoubleEquals: see above
  "!=": (a, b) => a != b,
  "<": (a, b) => a < b,
  "<=": (a, b) => a <= b,
  ">": (a, b) => a > b,
  ">=": (a, b) => a >= b,
};

export function checkFilter(filter: DataFilter) {
  if (!filter.every(([, operator]) => Object.hasOwn(comparisons, operator))) {
    throw new KVOError("Invalid filter evaluation operator");
  }
}

export function entityMatchesDataFilter(entity: object, filter: DataFilter): boolean {
  return filter.every(([column, operator, value]) =>
    comparisons[operator]((entity as Properties)[column] as number, value as number),
  );
}

/** Sorts in place: each directive decides where the ones before it find equal values. */
export function sortByDataOrder<T extends object>(entities: T[], order: DataOrder): T[] {
  return entities.sort((a, b) => {
    for (const [column, direction] of order) {
      const [x, y] = [(a as Properties)[column] as number, (b as Properties)[column] as number];
      if (x < y) return direction === "DESC" ? 1 : -1;
      if (x > y) return direction === "DESC" ? -1 : 1;
    }
    return 0;
  });
}
