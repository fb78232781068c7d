/*
 * Feeds countTests small reports and compares all three counts, also for red runs in which no
 * single test failed.
 */
import { expect, test } from "vitest";
import { countTests } from "./count.js";

const file = (status: string, ...tests: string[]) => ({
  status,
  assertionResults: tests.map((result) => ({ status: result })),
});

// In the third row the failed file has no results and counts as broken: 0 failed tests + 1 = 1.
test.each([
  ["a green run", [file("passed", "passed", "pending")], true, { passed: 1, failed: 0, skipped: 1 }],
  ["a failed test", [file("failed", "passed", "failed")], false, { passed: 1, failed: 1, skipped: 0 }],
  [
    "a file that doesn't load",
    [file("failed"), file("passed", "passed")],
    false,
    { passed: 1, failed: 1, skipped: 0 },
  ],
  ["an error outside the tests", [file("passed", "passed")], false, { passed: 1, failed: 1, skipped: 0 }],
  ["no report", undefined, false, { passed: 0, failed: 1, skipped: 0 }],
])("counts %s", (_, testResults, green, counts) => {
  // Passes undefined on as it is, so the last row hands over no report at all.
  expect(countTests(testResults && { testResults }, green)).toEqual(counts);
});
