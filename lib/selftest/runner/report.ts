import { buildSettings } from "../../base/buildSettings";
import type { TestRunOptions } from "../../base/testRunState";
import { deviceFacts, getPlatformKeyWords, phoneSystem } from "../../helpers/platform";
import type { SessionController } from "../../library/session/SessionController";
import { webRuntime } from "../../platform/webRuntime";

/** Of a group and of the run: "Skipped" when no test succeeded or failed. */
export type Result = "Queued" | "Success" | "Failed" | "Skipped";

/**
 * - "Still Incompatible": failed where the device is allowed to
 * - "NotSupported": the device can't provide what the test needs
 */
export type TestResult = Result | "Still Incompatible" | "NotSupported";

interface Timed {
  /** Milliseconds since 1970, before any reload of the page. */
  StartTime: number;
  TotalDurationMs: number;
}

interface Counted {
  SuccessCount: number;
  FailureCount: number;
  SkippedCount: number;
}

export interface TestReport extends Timed {
  Name: string;
  Description: string;
  Result: TestResult;
  ErrorDescription?: string;
}

export interface TestGroupReport extends Timed, Counted {
  Name: string;
  Description: string;
  Result: Result;
  Tests: TestReport[];
}

/** Whoever receives it reads its fields in this order. */
export interface TestRunReport extends Timed, Counted {
  UnitTestIdentifier: string;
  PlatformInfo: TestPlatformInfo;
  BuildSettings: { DebugMode: boolean; KvoBuild: string; KvoVersion: string };
  Groups: TestGroupReport[];
  Result: Result;
}

export type TestPlatformInfo = ReturnType<typeof getPlatformInfo>;

const timeNow = (): Timed => ({ StartTime: Date.now(), TotalDurationMs: 0 });

export function newRunReport(session: SessionController, options: TestRunOptions): TestRunReport {
  const { DebugMode, kvoBuild, kvoVersion } = buildSettings;
  return {
    UnitTestIdentifier: options.UnitTestIdentifier ?? "",
    PlatformInfo: getPlatformInfo(session, options),
    BuildSettings: { DebugMode, KvoBuild: kvoBuild, KvoVersion: kvoVersion },
    Groups: [],
    Result: "Queued",
    ...timeNow(),
    FailureCount: 0,
    SuccessCount: 0,
    SkippedCount: 0,
  };
}

export const newGroupReport = (Name: string, Description: string): TestGroupReport => ({
  Name,
  Description,
  Result: "Queued",
  SuccessCount: 0,
  FailureCount: 0,
  SkippedCount: 0,
  Tests: [],
  ...timeNow(),
});

export const newTestReport = (Name: string, Description: string): TestReport => ({
  Name,
  Description,
  Result: "Queued",
  ...timeNow(),
});

/** The result of a group or of the run, once its counts are final. */
export function complete(report: TestGroupReport | TestRunReport) {
  report.TotalDurationMs = Date.now() - report.StartTime;
  if (report.FailureCount) report.Result = "Failed";
  else report.Result = report.SuccessCount ? "Success" : "Skipped";
}

/** A run that could not go on after a reload of the page has failed, at the test that it had reached. */
export function closeCutOff(report: TestRunReport) {
  if (report.Result !== "Queued") return;
  const group = report.Groups.at(-1);
  const test = group?.Tests.find(({ Result }) => Result === "Queued");
  for (const cutOff of [test, group, report]) if (cutOff) cutOff.Result = "Failed";
  if (test) test.ErrorDescription = "The run ended here: the app could not load its tests again";
}

/** The device on which the tests run. */
export function getPlatformInfo(session: SessionController, options: TestRunOptions) {
  const system = phoneSystem();
  const facts = deviceFacts();
  return {
    HardwareCode: session.GlobalSettings.HardwareCode,
    HardwareBrand: options.Brand || facts?.manufacturer || "[Unknown]",
    HardwareModel: options.Model || facts?.model || "[Unknown]",
    OS: options.OS || system?.name || "[Unknown]",
    OSVersion: options.OSVersion || system?.version || "[Unknown]",
    UserAgent: webRuntime().userAgent,
    WindowWidth: globalThis.innerWidth,
    WindowHeight: globalThis.innerHeight,
    PlatformKeywords: getPlatformKeyWords().split(" "),
    DataStoreType: session.DataStore.dataStoreType,
  };
}
