/*
 * Checks that sorting is stable and that numbers are picked out of loosely written text.
 */
import { expect, test } from "vitest";
import { csvToIntArray, ensureNumberArray } from "./array";
import { sortCollection } from "./sorting";

test("sorting keeps the order of equal elements, however many there are", () => {
  const list = Array.from({ length: 20_000 }, (_, i) => ({ group: i % 2, i }));
  const expected = [...list.filter((item) => item.group === 0), ...list.filter((item) => item.group === 1)];
  // The comparison must hold both ways for equal elements; with `<`, each would be told to stand
  // after the other.
  sortCollection(list, (a, b) => a.group <= b.group);
  expect(list).toEqual(expected);
});

test("the numbers in a text are its runs of digits", () => {
  expect([csvToIntArray("1, 2;003"), csvToIntArray("-5"), csvToIntArray("")]).toEqual([[1, 2, 3], [5], []]);
  expect([ensureNumberArray("7,8"), ensureNumberArray([7, 8])]).toEqual([
    [7, 8],
    [7, 8],
  ]);
});
