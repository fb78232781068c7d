import { KVOError } from "../../base/KVOError";
import { KVOPosition } from "../../base/KVOPosition";
import type { LibControllerBase } from "../../base/LibControllerBase";
import { change } from "../../helpers/make";
import { phone } from "../../platform/phone";

const quality = { timeout: 30_000, maximumAge: 30_000 };
const restartMs = 10_000;
/** As browsers number their reasons. */
const permissionDenied = 1;

/** Follows the browser's positions, as long as the app is open. */
export class PositionWatch {
  #end = () => {};
  /** The newest: when it was taken, as the device says, and when it came; milliseconds since 1970. */
  #newest = { taken: 0, came: 0 };

  constructor(
    private readonly timers: Pick<LibControllerBase, "cancelTimer" | "rescheduleTimerInSession">,
    private readonly onPosition: (position: KVOPosition) => void,
    private readonly onError: (isForbidden: boolean) => void,
  ) {}

  /** Begins, or begins anew. Fails where the device can't tell where it is. */
  start() {
    const geolocation = phone("geolocation");
    if (!geolocation) throw new KVOError("No geolocation services available");
    this.stop();
    this.#end = geolocation.watch(
      quality,
      (fix) => this.onPosition(this.#inTime(KVOPosition.new(fix))),
      (reason) => this.#restartLater(codeOf(reason) === permissionDenied),
    );
  }

  /**
   * A position may bear the time of the satellites, and the phone's clock be minutes ahead of that: a new one was taken
   * after the one before it had come.
   */
  #inTime(position: KVOPosition): KVOPosition {
    const { taken, came } = this.#newest;
    if (position.timestamp <= taken) return position;
    this.#newest = { taken: position.timestamp, came: Date.now() };
    return change(position, { timestamp: Math.max(position.timestamp, Math.min(came, Date.now())) });
  }

  stop() {
    this.keep();
    this.#end();
    this.#end = () => {};
  }

  /** It works again: there is no need to begin anew. */
  keep() {
    this.timers.cancelTimer("GPSQuery");
  }

  #restartLater(isForbidden: boolean) {
    this.timers.rescheduleTimerInSession("GPSQuery", restartMs, () => this.start());
    this.onError(isForbidden);
  }
}

const codeOf = (reason: unknown) => (reason as { code?: unknown } | null | undefined)?.code;
