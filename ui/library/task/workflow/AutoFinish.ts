import { $ } from "../../../helpers/elements";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";

const timer = "autoFinish";
const countdownMs = 5200;

/** Finishes a stop by itself after its last scan, unless the driver touches the screen first. */
export class AutoFinish {
  #touches = new AbortController();

  constructor(
    private readonly task: Pick<
      TaskController,
      "rescheduleTimerInSession" | "cancelTimer" | "saveCurrentPageState"
    >,
    private readonly finishIfNext: () => void,
  ) {}

  /** Begins anew with every further scan. */
  countDown() {
    this.cancel();
    for (const bar of $(".auto-tap-timer").show()) bar.animate({ scale: ["1 1", "0 1"] }, countdownMs);
    this.#touches = new AbortController();
    const options = { capture: true, signal: this.#touches.signal };
    for (const touch of ["pointerdown", "click"])
      window.addEventListener(touch, () => this.cancel(), options);
    this.task.rescheduleTimerInSession(timer, countdownMs, () => this.#end());
  }

  cancel() {
    this.task.cancelTimer(timer);
    this.#touches.abort();
    $(".auto-tap-timer").hide();
  }

  #end() {
    this.cancel();
    // The driver may be somewhere else by now without having touched anything.
    if (kvoUILib.CurrentPage !== "colli" || kvoUILib.Notifications.Showing) return;
    // The last scan is stored first.
    this.task.saveCurrentPageState();
    this.finishIfNext();
  }
}
