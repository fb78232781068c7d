/**
 * @typedef {{ passed: number, failed: number, skipped: number }} Counts
 * @typedef {{ status: string, assertionResults: { status: string }[] }} FileResult
 */

/**
 * Counts the tests of a run. What failed outside a test counts as a failed one, so that a red run never
 * ends with "0 failed".
 * @param {{ testResults: FileResult[] } | undefined} report
 * @param {boolean} green how the run itself ended
 * @returns {Counts}
 */
export function countTests(report, green) {
  const files = report?.testResults ?? [];
  const tests = files.flatMap((file) => file.assertionResults.map((result) => result.status));
  const passed = tests.filter((status) => status === "passed").length;
  const broken = files.filter(
    (file) => file.status === "failed" && !file.assertionResults.some(isFailed),
  ).length;
  const failed = tests.filter((status) => status === "failed").length + broken;
  return {
    passed,
    failed: green ? failed : Math.max(failed, 1),
    skipped: tests.length - passed - (failed - broken),
  };
}

/** @param {{ status: string }} result */
function isFailed(result) {
  return result.status === "failed";
}

/** @param {Counts[]} counts */
export function sum(counts) {
  return counts.reduce((a, b) => ({
    passed: a.passed + b.passed,
    failed: a.failed + b.failed,
    skipped: a.skipped + b.skipped,
  }));
}

/** @param {Counts} counts */
export function summary({ passed, failed, skipped }) {
  return `${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ""}`;
}
