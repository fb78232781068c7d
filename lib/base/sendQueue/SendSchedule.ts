import { LogLevel } from "../ILogging";
import type { LibControllerBase } from "../LibControllerBase";

const checkMs = 5000;
const windowMs = 10_000;

/** When a queue looks for something to send, besides after a change and after an answer. */
export class SendSchedule {
  constructor(
    private readonly controller: LibControllerBase,
    private readonly pass: () => void,
  ) {}

  /** May be repeated: nothing is subscribed twice. */
  subscribe() {
    const { Quorva, OnStopping, OnApplicationResume, OnSessionDataLoaded } = this.controller.Session;
    Quorva.OnConnectionFailure.subscribeToEvent(this.controller, this.cancelScheduledSending);
    OnStopping.subscribeToEvent(this.controller, this.#sendNow);
    OnApplicationResume.subscribeToEvent(this.controller, this.scheduleSending);
    OnSessionDataLoaded.subscribeToEvent(this.controller, this.#checkRegularly);
  }

  /** Soon, but not after every single change. */
  readonly scheduleSending = () => {
    this.controller.runAsync(true, "scheduleSending", "CodeFramework", LogLevel.Insane, () =>
      this.controller.execOnceEvery("SendDirtyItems", true, windowMs, true, this.pass),
    );
  };

  readonly cancelScheduledSending = () => {
    this.controller.cancelTimer("SendDirtyItems", true);
  };

  readonly #sendNow = () => {
    this.cancelScheduledSending();
    this.pass();
  };

  /**
   * The safety net: whatever else was missed, the next check sends what is due.
   * It outlives the controller's own `stop`, since a logoff waits for the queue, and ends with the session.
   */
  readonly #checkRegularly = () => {
    this.controller.rescheduleTimer("CheckDirtyItems", false, checkMs, () => {
      if (!this.controller.Session.Started) return;
      this.#checkRegularly();
      this.scheduleSending();
    });
  };
}
