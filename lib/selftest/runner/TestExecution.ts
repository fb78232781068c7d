import { KVOError } from "../../base/KVOError";
import type { TestRunOptions } from "../../base/testRunState";
import { getExceptionMessage } from "../../library/session/logging/exceptionText";
import type { SessionController } from "../../library/session/SessionController";
import { stopForDebugging } from "./debugStop";
import type { TestMethod, TestRegistration } from "./registration";
import { reloadForTests } from "./reload";
import type { TestReport } from "./report";
import { interruption, notSupported, provideModules, Requirements } from "./requirements";
import { throwIfStopped, unlessStopped } from "./stop";
import { storedRun } from "./storedRun";
import { defaultMaxDurationMs, type TestGroupBase } from "./TestGroupBase";
import { withinLimit } from "./timeLimit";

/** One test, from its requirements to its cleanup. After a reload of the page it goes on with the next step. */
export class TestExecution {
  readonly #requirements: Requirements;
  #mayFail = false;
  /** In which the last step failed. */
  #circumstances = "";

  constructor(
    private readonly session: SessionController,
    private readonly options: TestRunOptions,
    private readonly test: TestRegistration,
    private readonly group: TestGroupBase,
    private readonly report: TestReport,
    private readonly storeReport: () => void,
  ) {
    this.#requirements = new Requirements(session, test, options);
  }

  /** A failed test is in the report. This fails when the test leaves something behind, so that no other can run. */
  async run(isLastOfGroup: boolean) {
    const interrupted = storedRun.currentTestState;
    storedRun.currentTestState = undefined;
    try {
      if (interrupted) throw new KVOError(interruption(interrupted));
      throwIfStopped();
      await provideModules(this.test.Requirements);
      this.#mayFail = await this.#requirements.prepare();
      await this.#runSteps();
      this.#end("Success");
    } catch (error) {
      this.#fail(error);
    }
    const isLast = isLastOfGroup || this.report.Result === "Failed";
    if (this.test.DebugTest && isLast) await stopForDebugging(this.report);
    // It would only cut itself off again.
    if (interrupted?.phase === "cleanup") throw new KVOError(interruption(interrupted));
    await this.#cleanUp();
    throwIfStopped();
  }

  async #runSteps() {
    Object.assign(this.group, {
      _CurrentTestRegistration: this.test,
      _CurrentTestStartTime: this.report.StartTime,
      _CurrentTestOvertime: 0,
      _CurrentTestOptions: this.options,
    });
    const first = (storedRun.currentTestStepIndex ?? -1) + 1;
    for (let step = first; step < (this.test.Steps || 1); step++) {
      storedRun.currentTestStepIndex = step;
      const answer = await this.#runStep(step);
      if (answer !== "Reload" && answer !== "ReloadWithSessionRestore") continue;
      storedRun.currentTestRestoreSession = answer === "ReloadWithSessionRestore" ? 1 : undefined;
      await reloadForTests();
    }
  }

  async #runStep(step: number): Promise<unknown> {
    const { group, test } = this;
    const method = group[test.TargetPropertyKey as keyof TestGroupBase] as unknown as TestMethod;
    group._Session = this.session;
    storedRun.currentTestState = { phase: "step" };
    try {
      const running = unlessStopped(Promise.resolve(method.call(group, step)));
      return await withinLimit(running, this.#limit());
    } catch (error) {
      this.#circumstances = group.describeMoment();
      throw error;
    } finally {
      group._Session = null;
      storedRun.currentTestState = undefined;
    }
  }

  #limit() {
    if (this.options.NoTimeouts || this.test.NoTimeouts) return undefined;
    const limitMs = this.test.MaxDurationMs || defaultMaxDurationMs;
    const message = `Test did not complete within configured ${limitMs} ms!`;
    return { limitMs, message, restMs: () => this.group.TestExpirationMiliSeconds };
  }

  /** A second time where something failed: a requirement may have had to wait for one behind it. */
  async #cleanUp() {
    const cleanUp = () => this.#requirements.cleanUp(this.report.Result === "Failed");
    const fail = (error: unknown) => {
      this.#fail(error);
      throw error;
    };
    await cleanUp().catch(fail).catch(cleanUp).catch(fail);
  }

  #fail(error: unknown) {
    if (error === notSupported) return this.#end(notSupported);
    const step = storedRun.currentTestStepIndex;
    const place = step === undefined ? "" : `#${step}: `;
    const reason = [place + getExceptionMessage(error), this.#circumstances].filter(Boolean).join("\r\n");
    this.#circumstances = "";
    const known = this.report.ErrorDescription;
    if (!known?.includes(reason)) this.report.ErrorDescription = known ? `${known}\r\n${reason}` : reason;
    this.#end(this.#mayFail ? "Still Incompatible" : "Failed");
  }

  /** Stored at once: the cleanup may reload the page. */
  #end(result: TestReport["Result"]) {
    this.report.Result = result;
    this.report.TotalDurationMs = Date.now() - this.report.StartTime;
    this.storeReport();
  }
}
