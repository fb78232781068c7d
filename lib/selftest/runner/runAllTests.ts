import { KVOError } from "../../base/KVOError";
import {
  forgetTestRun,
  isUnderTest,
  type TestRunOptions,
  testRunState,
  testRunSubstitutes,
} from "../../base/testRunState";
import { replaceTransport } from "../../helpers/ajax";
import { network } from "../../helpers/ajax/network";
import { reloadPage } from "../../helpers/browser";
import { sortCollection } from "../../helpers/sorting";
import { runAsync, within } from "../../helpers/timers";
import type { SessionController } from "../../library/session/SessionController";
import { sessionStore } from "../../platform/storage";
import { returnToOwnStore } from "../requirements/ChangeDataStoreEndpoint";
import { testsToRun } from "./debugStop";
import { postReport, publishReport } from "./deliverReport";
import { registeredTestGroups } from "./registration";
import { newRunReport, type TestRunReport } from "./report";
import { storedRun } from "./storedRun";
import { TestRunner } from "./TestRunner";

const patienceMs = 60_000;
const reloadMs = 5000;

/**
 * Starts a run, or goes on with the one that has reloaded the page. However it ends, the phone is as it was before,
 * which `onRestored` tells, and only then the report goes out.
 */
export async function runAllTests(
  session: SessionController,
  given: TestRunOptions | undefined,
  onRestored: () => void,
): Promise<void> {
  if (testRunState.IsRunning) throw new KVOError("There is already a test running");
  if (!sessionStore()) throw new KVOError("This browser keeps nothing over a reload, as a test run needs it");
  if (session.hasUnstoredWork && !isUnderTest()) throw new KVOError("A test run would lose unstored work");
  testRunState.IsRunning = true;
  const options = identified(given ?? storedRun.currentTestRunOptions ?? {}, session);
  const report = storedRun.currentTestrunReport ?? newRunReport(session, options);
  await run(session, options, report);
  const isPublished = publishReport(session.LoggingTransportHandler, report);
  try {
    await within(patienceMs, "restoring the phone", restorePhone(session));
    testRunState.IsRunning = false;
    onRestored();
  } catch (error) {
    session.debugLogException("CodeFramework", error, "restorePhone");
    // Whatever store is open now, a driver must not work on it. The next start of the page opens his own.
    runAsync(null, reloadPage, reloadMs);
  }
  try {
    await postReport(report, options.ReportUrl, isPublished);
  } finally {
    // A test that was given up may still be at work. But so may the driver.
    runAsync(null, () => session.Started || session.hasUnstoredWork || reloadPage(), reloadMs);
  }
}

/** Never fails: whatever happens is in the report, and for whoever drives the page from outside in two globals. */
async function run(session: SessionController, options: TestRunOptions, report: TestRunReport) {
  Object.assign(globalThis, { mTestResult: undefined, mTestError: undefined });
  try {
    storedRun.currentTestRunOptions = options;
    session.LoggingTransportHandler.checkTestRegistration();
    sessionStore()?.setItem(testRunSubstitutes.language, "en");
    await new TestRunner(session, options, report).runTestGroups(groupsInOrder());
    Object.assign(globalThis, { mTestResult: JSON.stringify(report) });
  } catch (mTestError) {
    Object.assign(globalThis, { mTestError });
    report.Result = "Failed";
    report.TotalDurationMs = Date.now() - report.StartTime;
    session.debugLogException("CodeFramework", mTestError, "TestRunner");
  }
}

/** Always the same: the place of a run that goes on is a position in this list. */
function groupsInOrder() {
  const groups = testsToRun(registeredTestGroups);
  sortCollection(groups, (a, b) => (a.Name === b.Name ? a.Description <= b.Description : a.Name < b.Name));
  return groups;
}

function identified(options: TestRunOptions, { GlobalSettings }: SessionController): TestRunOptions {
  if (options.UnitTestIdentifier?.trim()) return options;
  let UnitTestIdentifier = `${GlobalSettings.HardwareCode}_${Date.now()}_`;
  while (UnitTestIdentifier.length < 40) UnitTestIdentifier += Math.floor(Math.random() * 10);
  return { ...options, UnitTestIdentifier };
}

/** What the last test has left active must not meet the next driver. */
async function restorePhone(session: SessionController) {
  forgetTestRun();
  try {
    await session.stop();
  } finally {
    replaceTransport(network);
    await returnToOwnStore(session);
  }
}
