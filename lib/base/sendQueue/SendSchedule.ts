import type { LibControllerBase } from "../LibControllerBase";

const passTimer = "SendDirtyItems";
const checkTimer = "CheckDirtyItems";
const checkMs = 5000;
const windowMs = 10_000;

/** When a queue looks for something to send, besides after a change and after an answer. */
export class SendSchedule {
  constructor(
    private readonly controller: LibControllerBase,
    private readonly pass: () => void,
    private readonly hasWork: () => boolean,
  ) {}

  /** May be repeated: nothing is subscribed twice. */
  subscribe() {
    const { Quorva, OnStopping, OnReturnToFront, OnSessionDataLoaded } = this.controller.Session;
    Quorva.OnConnectionFailure.subscribeToEvent(this.controller, this.cancelScheduledSending);
    OnStopping.subscribeToEvent(this.controller, this.#sendNow);
    OnReturnToFront.subscribeToEvent(this.controller, this.scheduleSending);
    OnSessionDataLoaded.subscribeToEvent(this.controller, this.#checkUntilDone);
  }

  /** With the next turn, once for all that changes in this one. The link gathers what belongs into one frame. */
  readonly scheduleSending = () => this.controller.rescheduleTimerInSession(passTimer, 0, this.pass);

  readonly cancelScheduledSending = () => {
    this.controller.cancelTimer(passTimer);
  };

  readonly #sendNow = () => {
    this.cancelScheduledSending();
    this.pass();
  };

  /** For whoever has found work, or may have. */
  expectWork() {
    if (!this.controller.timerActive(checkTimer)) this.#checkUntilDone();
  }

  /**
   * The safety net: as long as there is work, whatever else was missed, the next check sends what is due. An empty
   * queue wakes nobody. The check outlives the controller's own `stop`, since a logoff waits for the queue.
   */
  readonly #checkUntilDone = () => {
    if (!this.hasWork()) return;
    this.controller.rescheduleTimer(checkTimer, checkMs, () => {
      if (!this.controller.Session.Started) return;
      this.#checkUntilDone();
      this.controller.execOnceEveryInSession(passTimer, windowMs, this.pass);
    });
  };
}
