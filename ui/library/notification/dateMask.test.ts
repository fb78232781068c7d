/*
 * Checks how a date is completed while it is typed and how much of the mask is left to show.
 */
import { expect, test } from "vitest";
import { completeDate, restOfMask } from "./dateMask";

test.each([
  ["", ""],
  ["3", "3"],
  ["4", "04-"],
  ["45", "45-"],
  ["3-", "03-"],
  ["31-1", "31-1"],
  ["312", "31-02-"],
  ["31--12", "31-12-"],
  ["31-12-18", "31-12-1"],
  ["31-12-3", "31-12-"],
  ["31122024", "31-12-2024"],
  ["31-02-2024", "02-03-2024"],
])("completes the date %s to %s", (typed, completed) => expect(completeDate(typed)).toBe(completed));

test("the mask shows what is left to type", () => {
  // Typed characters become spaces, four for "31-1", so the rest keeps its place.
  expect([restOfMask(""), restOfMask("31-1"), restOfMask("31-12-2024")]).toEqual([
    "DD-MM-YYYY",
    "    M-YYYY",
    " ".repeat(10),
  ]);
});
