/**
 * What the rest of the app has to know of a run of the in-app tests. The runner and the tests come in chunks that no
 * driver's phone loads.
 */
import { keepText, localStore, sessionStore } from "../platform/storage";

/** How a run of the in-app tests goes. */
export interface TestRunOptions {
  /** The run ends after the group with which more tests than this have failed; 1 when missing or 0. */
  StopAfterNrOfFailedTests?: number;
  /** Where the report goes; to the company's test report server when missing. */
  ReportUrl?: string;
  /** Tells this run from others; made up when missing. */
  UnitTestIdentifier?: string;
  /** The next four stand in the report in place of what the device says. */
  Brand?: string;
  Model?: string;
  OS?: string;
  OSVersion?: string;
  /** Leaves out tests that may take longer. */
  SkipTestsWithMaxDurationOverMs?: number;
  /** For work with a debugger. */
  NoTimeouts?: boolean;
}

export type ContinuationState =
  "NoContinuation" | "UnitTestContinuation" | "SessionContinuation" | "SessionAndUnitTestContinuation";

/** Where a run that reloads the page keeps its place. */
export const testRunKeys = {
  currentTestRunOptions: "TestRunner_CurrentTestRunOptions",
  currentTestrunReport: "TestRunner_currentTestrunReport",
  currentTestGroupIndex: "TestRunner_CurrentTestGroupIndex",
  currentTestIndex: "TestRunner_CurrentTestIndex",
  currentTestStepIndex: "TestRunner_CurrentTestStepIndex",
  currentTestRestoreSession: "TestRunner_CurrentTestRestoreSession",
  currentTestState: "TestRunner_CurrentTestState",
  isWatched: "TestRunner_IsWatched",
  isStopped: "TestRunner_IsStopped",
  isPublished: "TestRunner_IsPublished",
} as const;

/** What else it puts in the place of the driver's own, from the next start of the page on. */
export const testRunSubstitutes = {
  modules: "TestMockMaps",
  language: "language",
  dataStore: "DataStore_EndPoint",
  dataStoreMethod: "DataStore_EndPointType",
} as const;

export const testRunState = {
  /** Between two reloads of the page. */
  IsRunning: false,
  /** Till then taps on the screen may be those of the remote test runner. */
  RemoteTapsUntil: 0,
};

const read = (key: string) => sessionStore()?.getItem(key) ?? undefined;

/** What this start of the page has to take up: a test run, the session of the driver, or both. */
export function continuationState(): ContinuationState {
  if (read(testRunKeys.currentTestGroupIndex) === undefined) return "SessionContinuation";
  const restoresSession = read(testRunKeys.currentTestRestoreSession) !== undefined;
  return restoresSession ? "SessionAndUnitTestContinuation" : "UnitTestContinuation";
}

/** The in-app tests run, or go on after a reload. */
export const isUnderTest = () => testRunState.IsRunning || continuationState() !== "SessionContinuation";

export function testRunIdentifier(): string | undefined {
  const options: TestRunOptions = JSON.parse(read(testRunKeys.currentTestRunOptions) ?? "{}");
  return options.UnitTestIdentifier;
}

/** Where the reports of runs lie from their end on, until they are read and delivered. */
export const finishedTestRunsKey = "TestRunner_FinishedRuns";

/** The next start of the page is the driver's own again, whatever the run was doing. */
export function forgetTestRun() {
  keepReport();
  for (const key of Object.values({ ...testRunKeys, ...testRunSubstitutes })) sessionStore()?.removeItem(key);
}

function keepReport() {
  const report = read(testRunKeys.currentTestrunReport);
  if (!report) return;
  const kept = JSON.parse(localStore()?.getItem(finishedTestRunsKey) ?? "[]");
  const run = {
    report: JSON.parse(report),
    options: JSON.parse(read(testRunKeys.currentTestRunOptions) ?? "{}"),
    isPublished: read(testRunKeys.isPublished) !== undefined,
  };
  keepText(finishedTestRunsKey, JSON.stringify([...kept, run]));
}
