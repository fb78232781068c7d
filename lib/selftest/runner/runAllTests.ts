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
import { delayMilliseconds, runAsync, within } from "../../helpers/timers";
import { getExceptionMessage } from "../../library/session/logging/exceptionText";
import type { LoggingController } from "../../library/session/logging/LoggingController";
import type { SessionController } from "../../library/session/SessionController";
import { sessionStore } from "../../platform/storage";
import { returnToOwnStore } from "../requirements/ChangeDataStoreEndpoint";
import { testsToRun } from "./debugStop";
import { publishReport } from "./deliverReport";
import { deliver } from "./finishedRuns";
import { registeredTestGroups } from "./registration";
import { newRunReport, type TestRunReport } from "./report";
import { storedRun } from "./storedRun";
import { TestRunner } from "./TestRunner";

const patienceMs = 60_000;
const deliveryMs = 30_000;
const watcherMs = 10_000;
/** Whoever drives the page from outside can read the result meanwhile. */
const reloadMs = 5000;

/**
 * Starts a run, or goes on with the one that has reloaded the page. However it ends, the phone is as it was before, and
 * only then the report goes out. At the end the page starts anew, since a test that was given up may still be at work.
 */
export async function runAllTests(session: SessionController, given?: TestRunOptions): Promise<void> {
  if (testRunState.IsRunning) throw new KVOError("There is already a test running");
  if (!sessionStore()) throw new KVOError("This browser keeps nothing over a reload, as a test run needs it");
  if (session.hasUnstoredWork && !isUnderTest()) throw new KVOError("A test run would lose unstored work");
  testRunState.IsRunning = true;
  const options = identified(given ?? storedRun.currentTestRunOptions ?? {}, session);
  const report = storedRun.currentTestrunReport ?? newRunReport(session, options);
  await run(session, options, report);
  const isPublished = publishReport(session.LoggingTransportHandler, report);
  storedRun.currentTestrunReport = report;
  storedRun.isPublished = isPublished ? 1 : undefined;
  try {
    await within(patienceMs, "restoring the phone", restorePhone(session));
    testRunState.IsRunning = false;
    await within(deliveryMs, "delivering the report", deliver({ report, options, isPublished }));
  } catch (error) {
    // The next start of the page opens the driver's store, and delivers what nobody has taken.
    session.debugLogException("CodeFramework", error, "the end of a test run");
  }
  runAsync(null, reloadPage, reloadMs);
}

/** Never fails: whatever happens is in the report, and for whoever drives the page from outside in two globals. */
async function run(session: SessionController, options: TestRunOptions, report: TestRunReport) {
  Object.assign(globalThis, { mTestResult: undefined, mTestError: undefined });
  try {
    storedRun.currentTestRunOptions = options;
    session.LoggingTransportHandler.checkTestRegistration();
    await watcherIsBack(session.LoggingTransportHandler);
    sessionStore()?.setItem(testRunSubstitutes.language, "en");
    await new TestRunner(session, options, report).runTestGroups(groupsInOrder());
    Object.assign(globalThis, { mTestResult: JSON.stringify(report) });
  } catch (mTestError) {
    Object.assign(globalThis, { mTestError });
    report.Result = "Failed";
    report.TotalDurationMs = Date.now() - report.StartTime;
    const reason = `Exception in TestRunner: ${getExceptionMessage(mTestError)}`;
    session.debugLogException("CodeFramework", reason, "runTestGroups");
  }
}

/** After each start of the page the line to the remote log hub takes its time, and nobody would hear of the tests till then. */
async function watcherIsBack(log: LoggingController) {
  const end = Date.now() + watcherMs;
  while (storedRun.isWatched && !log.TestRunnerIsConnected && Date.now() < end) await delayMilliseconds(250);
  if (!log.TestRunnerIsConnected) storedRun.isWatched = undefined;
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
