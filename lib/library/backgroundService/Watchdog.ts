import { kvouiProxy } from "../../base/kvouiProxy";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import type { PluginCalls } from "./PluginCalls";

const cycleMs = 5000;
const patienceMs = 60_000;

/** Sees to it that the phone's location service runs just while it has to, and tells the driver when it can't. */
export class Watchdog {
  #lastSeenWorking = Date.now();
  #lastLook = Date.now();
  #hasComplained = false;

  constructor(
    private readonly service: BackgroundServiceController,
    private readonly calls: PluginCalls,
  ) {}

  /** Goes on as long as the page lives. */
  readonly watch = async () => {
    const { service } = this;
    service.rescheduleTimer("Watchdog", cycleMs, this.watch);
    // While the phone slept, nobody could start it.
    const sleptMs = Date.now() - this.#lastLook - cycleMs;
    this.#lastLook = Date.now();
    this.#lastSeenWorking += Math.max(0, sleptMs);
    if (!service.backgroundServiceShouldBeEnabled()) {
      this.#lastSeenWorking = Date.now();
      if (this.calls.hasToStop) service.execOnceWithin("StopAgain", patienceMs, this.#stopAgain);
      return service.OnStopped.triggerEvent();
    }
    if (service.Started) await this.#look();
    else service.execOnceWithinInSession("StartAgain", patienceMs, () => service.start());
    if (this.#isOverdue) this.#complain();
  };

  async #look() {
    const { service } = this;
    // A service that doesn't say may still run.
    const isRunning = await this.calls.isRunning().catch(() => undefined);
    if (isRunning) this.#lastSeenWorking = Date.now();
    // He may have logged off meanwhile.
    if (!service.Started) return;
    if (isRunning) service.setNewState("STARTED");
    else if (isRunning === false) service.startAgain();
    // Until it answers again, the web view has to tell where he is.
    else if (this.#isOverdue) service.setNewState("ERROR");
  }

  get #isOverdue(): boolean {
    return Date.now() - this.#lastSeenWorking > patienceMs;
  }

  /** It would follow somebody who has logged off. */
  readonly #stopAgain = async () => {
    if (this.calls.hasToStop) await this.service.stopBackgroundService().catch(() => {});
  };

  /** Once: he would have to read it again and again. */
  #complain() {
    if (this.#hasComplained) return;
    this.#hasComplained = true;
    void this.service.showApplicationInForeground();
    const { Notifications, TxtAll } = kvouiProxy.kvoUiLib();
    const texts = TxtAll?.controllers.NotificationController;
    Notifications?.showNotification({
      headerTitle: texts?.BGServiceErrorTitle,
      content: texts?.BGServiceErrorContent,
    });
  }
}
