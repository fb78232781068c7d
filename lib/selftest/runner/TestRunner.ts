import type { TestRunOptions } from "../../base/testRunState";
import type { LoggingController } from "../../library/session/logging/LoggingController";
import type { SessionController } from "../../library/session/SessionController";
import type { TestGroupRegistration, TestRegistration } from "./registration";
import {
  complete,
  newGroupReport,
  newTestReport,
  type TestGroupReport,
  type TestReport,
  type TestRunReport,
} from "./report";
import { notSupported } from "./requirements";
import { storedRun } from "./storedRun";
import { TestExecution } from "./TestExecution";
import type { TestGroupBase } from "./TestGroupBase";

/**
 * Runs the groups, one test after another, and writes the report. After a reload of the page a new runner goes on
 * where the last one stopped.
 */
export class TestRunner {
  /** The last test has left something behind, and no other would tell anything. */
  #failure: unknown;

  constructor(
    private readonly session: SessionController,
    private readonly options: TestRunOptions,
    private readonly report: TestRunReport,
  ) {}

  /** A failed test is in the report. This fails when the run had to end before its time. */
  async runTestGroups(groups: readonly TestGroupRegistration[]) {
    for (const [index, group] of groups.entries()) {
      if (index < (storedRun.currentTestGroupIndex ?? 0)) continue;
      storedRun.currentTestGroupIndex = index;
      const begun = this.report.Groups[index];
      tellConsole(`testgroup ${group.Name}`, begun);
      await this.#runTestGroup(group, begun ?? this.#startTestGroup(group));
      this.#storeReport();
      storedRun.currentTestIndex = undefined;
      storedRun.currentTestGroupIndex = index + 1;
      const isEnough = this.report.FailureCount > (this.options.StopAfterNrOfFailedTests || 1);
      if (isEnough || this.#failure) break;
    }
    complete(this.report);
    console.table(this.report);
    this.session.log("Unit-tests completed -->", this.report);
    if (this.#failure) throw this.#failure;
  }

  #startTestGroup({ Name, Description }: TestGroupRegistration): TestGroupReport {
    const report = newGroupReport(Name, Description);
    const index = this.report.Groups.push(report) - 1;
    this.#storeReport();
    this.#tellTestRunner((runner) => runner.startTestGroup(index, Name, Description));
    return report;
  }

  async #runTestGroup(group: TestGroupRegistration, report: TestGroupReport) {
    const instance = new group.TargetConstructor();
    for (const [index, test] of group.Tests.entries()) {
      if (index < (storedRun.currentTestIndex ?? 0)) continue;
      storedRun.currentTestIndex = index;
      const begun = report.Tests[index];
      const testReport = begun ?? this.#startTest(test, report);
      tellConsole(`test ${test.Name}`, begun);
      if (this.#takesTooLong(test)) testReport.Result = "Skipped";
      else await this.#runTest(test, instance, testReport, test === group.Tests.at(-1));
      count(testReport, report);
      this.#storeReport();
      storedRun.currentTestIndex = index + 1;
      if (testReport.Result !== "Skipped") await this.#announce(testReport);
      if (this.#failure || endsGroup(testReport, instance)) break;
    }
    this.#completeTestGroup(report);
  }

  #completeTestGroup(report: TestGroupReport) {
    complete(report);
    this.report.SuccessCount += report.SuccessCount;
    this.report.FailureCount += report.FailureCount;
    this.report.SkippedCount += report.SkippedCount;
    this.#tellTestRunner((runner) => runner.completedTestGroup(report.Result));
    console.table(report);
    this.session.log("Unit-test group completed -->", report);
  }

  #startTest({ Name, Description }: TestRegistration, group: TestGroupReport): TestReport {
    const report = newTestReport(Name, Description);
    const index = group.Tests.push(report) - 1;
    this.#storeReport();
    this.#tellTestRunner((runner) => runner.startTest(index, Name, Description));
    return report;
  }

  #takesTooLong({ MaxDurationMs = 0 }: TestRegistration): boolean {
    const { SkipTestsWithMaxDurationOverMs: longestMs } = this.options;
    return MaxDurationMs > (longestMs || Number.POSITIVE_INFINITY);
  }

  async #runTest(test: TestRegistration, group: TestGroupBase, report: TestReport, isLast: boolean) {
    const { session, options } = this;
    const execution = new TestExecution(session, options, test, group, report, () => this.#storeReport());
    await execution.run(isLast).catch((error) => {
      this.#failure = error;
    });
    storedRun.currentTestStepIndex = undefined;
    storedRun.currentTestRestoreSession = undefined;
  }

  async #announce(report: TestReport) {
    const { LoggingTransportHandler: log } = this.session;
    this.#tellTestRunner((runner) => runner.completedTest(report.Result, report.ErrorDescription ?? ""));
    if (report.Result === "Failed" && log.TestRunnerIsConnected) await log.takeScreenshot();
    console.table(report);
    this.session.log("Unit-test completed -->", report);
  }

  /** The one that watches the run over the remote log hub, if any. */
  #tellTestRunner(tell: (runner: LoggingController) => void) {
    const { LoggingTransportHandler: log } = this.session;
    if (!log.TestRunnerIsConnected) return;
    storedRun.isWatched = 1;
    tell(log);
  }

  #storeReport() {
    storedRun.currentTestrunReport = this.report;
  }
}

const tellConsole = (what: string, begun: object | undefined) =>
  console.log(`${begun ? "continuing" : "running"} ${what}`);

function count({ Result }: TestReport, group: TestGroupReport) {
  if (Result === "Success") group.SuccessCount += 1;
  if (Result === "Failed") group.FailureCount += 1;
  if (Result === "Skipped") group.SkippedCount += 1;
}

function endsGroup({ Result }: TestReport, { ContinueAfterFailure }: TestGroupBase): boolean {
  const isFailure = Result === "Failed" || Result === "Still Incompatible";
  return Result === notSupported || (isFailure && !ContinueAfterFailure);
}
