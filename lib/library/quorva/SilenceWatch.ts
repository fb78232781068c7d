import type { ControllerBase } from "../../base/ControllerBase";
import type { LinkState } from "./LinkState";

const patienceMs = 120_000;

/** What the watch needs of the link over which the server may fall silent. */
interface WatchedLink extends Pick<ControllerBase, "rescheduleTimerInSession" | "cancelTimer"> {
  handleConnectionFailure(isServerFault: boolean, errorMessage: string): void;
}

/** Notices a server that has gone silent without closing the connection. */
export class SilenceWatch {
  #startedAt = 0;

  constructor(
    private readonly state: LinkState,
    private readonly link: WatchedLink,
  ) {}

  /** Without a connection there is nothing to watch. */
  restart(timeout = patienceMs) {
    if (!this.state.channel) return;
    this.#startedAt = Date.now();
    this.link.rescheduleTimerInSession("ActivityTimeout", timeout, () => {
      const seconds = Math.round(timeout / 1000);
      const message = `An activity timeout occurred, we did not received a server message for as long as ${seconds} seconds!`;
      this.link.handleConnectionFailure(true, message);
    });
  }

  stop() {
    this.link.cancelTimer("ActivityTimeout");
  }

  /** Timers stand still while the phone sleeps, and a connection may have died meanwhile without anybody's notice. */
  get isOverdue(): boolean {
    return this.state.channel !== undefined && Date.now() - this.#startedAt > patienceMs;
  }
}
