import { KVOError } from "../../base/KVOError";
import { type TestRunOptions, testRunState } from "../../base/testRunState";
import { delayMilliseconds } from "../../helpers/timers";
import type { SessionController } from "../../library/session/SessionController";
import { expectation } from "./expectation";
import type { TestRegistration } from "./registration";

export const defaultMaxDurationMs = 1_800_000;
/** It may take a moment until it has tapped. */
const remoteTapMs = 3000;
const timedOut = "Test timed out, check set max duration!";

/** Some tests that belong together, each a method marked with `@Test`. A test fails by throwing. */
export abstract class TestGroupBase {
  /** Set by the runner while a step of a test runs. */
  _Session: SessionController | null = null;
  /** The next four are those of the test that runs, set by the runner before its steps. */
  _CurrentTestRegistration?: TestRegistration;
  /** In milliseconds since 1970, before any reload of the page. */
  _CurrentTestStartTime = 0;
  /** Milliseconds that don't count against the test's limit. */
  _CurrentTestOvertime = 0;
  _CurrentTestOptions: TestRunOptions = {};
  #awaited = "";

  constructor(
    readonly Name: string,
    readonly Description: string,
    readonly ContinueAfterFailure = true,
  ) {}

  get TestRunnerIsConnected(): boolean {
    return this._Session?.LoggingTransportHandler.TestRunnerIsConnected ?? false;
  }

  get TestExpirationMiliSeconds(): number {
    if (this.#hasNoTimeouts) return 180_000;
    return this._CurrentTestStartTime + this._CurrentTestOvertime + this.#maxDurationMs - Date.now();
  }

  get TestIsExpired(): boolean {
    return this.TestExpirationMiliSeconds <= 0;
  }

  /** Whoever goes on after his step is over finds none. */
  protected get Session(): SessionController {
    if (!this._Session) throw new KVOError("This step of the test is over");
    return this._Session;
  }

  protected delayMilliseconds(miliseconds: number): Promise<void> {
    return delayMilliseconds(miliseconds);
  }

  protected expect<T>(obj: T) {
    return expectation(obj);
  }

  /** Without arguments: the test's own time. */
  protected expectNotToBeExpired(
    startTime = this._CurrentTestStartTime + this._CurrentTestOvertime,
    maxDurationMs = this.#maxDurationMs,
  ) {
    if (!this.#hasNoTimeouts && Date.now() > startTime + maxDurationMs) throw timedOut;
  }

  /**
   * Asks at once and then every half second, until the answer is exactly `true`. Without a limit the test's own holds.
   * `awaited` tells in the report what never came; else the condition itself stands there.
   */
  protected async conditionToBecomeTrue(
    pollCallback: () => unknown,
    timeoutMs?: number,
    awaited = String(pollCallback),
  ): Promise<void> {
    const start = Date.now();
    this.#awaited = awaited;
    while (this._Session) {
      if ((await pollCallback()) === true) {
        this.#awaited = "";
        return;
      }
      await delayMilliseconds(500);
      if (timeoutMs === undefined) this.expectNotToBeExpired();
      else this.expectNotToBeExpired(start, timeoutMs + this._CurrentTestOvertime);
    }
    throw timedOut;
  }

  /** What the report says of the moment in which a step has failed. */
  describeMoment(): string {
    return this.#awaited && `Waited for ${this.#awaited}`;
  }

  /** On the phone's screen, by the remote test runner. */
  protected tapAtXY(x: number, y: number) {
    testRunState.RemoteTapsUntil = Date.now() + remoteTapMs;
    this._Session?.LoggingTransportHandler.tapAtXY(x, y);
  }

  protected pressBackButton() {
    this._Session?.LoggingTransportHandler.pressBackButton();
  }

  /** Its time doesn't count against the test's limit. */
  protected async takeScreenshot(): Promise<void> {
    if (!this._Session || !this.TestRunnerIsConnected) return;
    const start = Date.now();
    await this._Session.LoggingTransportHandler.takeScreenshot();
    this._CurrentTestOvertime += Date.now() - start;
  }

  get #hasNoTimeouts(): boolean {
    return Boolean(this._CurrentTestRegistration?.NoTimeouts || this._CurrentTestOptions.NoTimeouts);
  }

  get #maxDurationMs(): number {
    return this._CurrentTestRegistration?.MaxDurationMs ?? defaultMaxDurationMs;
  }
}
