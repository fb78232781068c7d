/*
 * Pins down how filters compare values of mixed kinds, that an unknown operator throws, and how
 * several sort directives work together.
 */
import { expect, test } from "vitest";
import type { DataFilter, DataOrder, FilterOperator } from "../../../lib/base/Session";
import { checkFilter, entityMatchesDataFilter, sortByDataOrder } from "./objectStoreFilters";

// Texts compare by character code, so "Zorro" comes before "anna". Beside a number, "abc" becomes
// NaN: every order comparison is false and only "!=" holds. Null is below 5 because it counts as 0
// there, yet it doesn't equal 0.
test.each<[unknown, FilterOperator, unknown, boolean]>([
  [5, "==", 5, true],
  [5, ">=", 5, true],
  [5, ">", 5, false],
  ["Zorro", "<", "anna", true],
  ["12", ">", 5, true],
  ["abc", "<", 5, false],
  ["abc", "!=", 5, true],
  [undefined, "!=", 5, true],
  [undefined, "<", 5, false],
  [null, "==", 0, false],
  [null, "<", 5, true],
  [false, "<", true, true],
])("a row with %j matches %s %j: %s", (stored, operator, value, matches) => {
  expect(entityMatchesDataFilter({ Column: stored }, [["Column", operator, value]])).toBe(matches);
});

test("an unknown operator is refused", () => {
  expect(() => checkFilter([["Id", "like", 1]] as unknown as DataFilter)).toThrow(
    "Invalid filter evaluation operator",
  );
});

test("a later directive decides where the earlier ones find equal values", () => {
  const users = ["b2", "a1", "b1", "a2"].map(([company, name]) => ({ company, name }));
  const order: DataOrder = [
    ["company", "DESC"],
    ["name", "ASC"],
  ];
  const sorted = sortByDataOrder(users, order).map(({ company, name }) => `${company}${name}`);
  expect(sorted).toEqual(["b1", "b2", "a1", "a2"]);
});
