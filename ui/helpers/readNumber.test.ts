/*
 * Tables of what typed numbers come to: as plain text, in whole, and in the two clear ways to
 * write one that can be two.
 */
import { expect, test } from "vitest";
import { clearWays, plainNumber, readNumber, readWholeNumber } from "./readNumber";

test.each([
  ["1.020,50", "1020.50", 1020],
  ["1,020.50", "1020.50", 1020],
  ["1 020,50", "1020.50", 1020],
  ["1’020.500", "1020.500", 1020],
  ["1.020.500", "1020500", 1020500],
  ["248310,5", "248310.5", 248310],
  ["007", "007", 7],
  [",5", "0.5", 0],
  ["12.", "12", 12],
  ["0,125", "0.125", 0],
  ["-18", "-18", Number.NaN],
  ["−4,5", "-4.5", Number.NaN],
  // Either a thousand or three decimals. What is counted in whole has no decimals.
  ["1.020", "", 1020],
  ["1,5,5", "", Number.NaN],
  ["12.34,5", "", Number.NaN],
  ["1e5", "", Number.NaN],
  ["5 kg", "", Number.NaN],
  ["-", "", Number.NaN],
  ["", "", Number.NaN],
])("%j is the number %j, and %d in whole", (typed, plain, whole) => {
  expect([plainNumber(typed), readWholeNumber(typed)]).toEqual([plain, whole]);
});

// "1.020" loses its last zero and is clear as "1.02". "1.234" has none to lose, so it gains one:
// four digits behind the point can't be a thousand.
test.each([
  ["1.020", ["1020", "1.02"]],
  ["-4,000", ["-4000", "-4"]],
  ["1.234", ["1234", "1.2340"]],
  ["1.23", []],
])("%s could be written as %j", (typed, ways) => {
  expect(clearWays(typed)).toEqual(ways);
  // A way that was unclear itself would read as NaN.
  for (const way of ways) expect(readNumber(way)).not.toBeNaN();
});
