import type { Logger } from "../../../../lib/base/ILogging";
import { onPageLeave } from "../../../../lib/platform/network";
import { $ } from "../../../helpers/elements";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";

type Workflow = Logger &
  Pick<TaskController, "Session" | "rescheduleTimerInSession" | "cancelTimer" | "saveCurrentPageState">;

const timer = "autoFinish";
const countdownMs = 5200;

/** Finishes a stop by itself after its last scan, unless the driver touches the screen first. */
export class AutoFinish {
  #touches = new AbortController();
  /** Null while nothing counts down. */
  #endsAt: number | null = null;

  constructor(
    private readonly task: Workflow,
    private readonly finish: (endedAt: number) => void,
  ) {}

  /** Whoever locks his phone has finished. Asleep, it would hold the countdown until he wakes it up. */
  follow() {
    this.task.Session.OnApplicationPause.subscribeToEvent(this.task, () => this.#end());
    onPageLeave(() => this.#end());
  }

  /** Begins anew with every further scan. */
  countDown() {
    this.cancel();
    for (const bar of $(".auto-tap-timer").show()) bar.animate({ scale: ["1 1", "0 1"] }, countdownMs);
    this.#touches = new AbortController();
    const options = { capture: true, signal: this.#touches.signal };
    for (const touch of ["pointerdown", "click"])
      window.addEventListener(touch, () => this.cancel(), options);
    this.#endsAt = Date.now() + countdownMs;
    this.task.rescheduleTimerInSession(timer, countdownMs, () => this.#end());
  }

  cancel() {
    this.#endsAt = null;
    this.task.cancelTimer(timer);
    this.#touches.abort();
    $(".auto-tap-timer").hide();
  }

  #end() {
    const endsAt = this.#endsAt;
    this.cancel();
    // The driver may be somewhere else by now without having touched anything.
    if (!endsAt || kvoUILib.CurrentPage !== "colli" || kvoUILib.Notifications.Showing) return;
    // The last scan is stored first.
    this.task.saveCurrentPageState();
    // A phone that slept all the same comes here late.
    this.finish(Math.min(endsAt, Date.now()));
  }
}
