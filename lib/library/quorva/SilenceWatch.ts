import type { ControllerBase } from "../../base/ControllerBase";
import type { LinkState } from "./LinkState";

const patienceMs = 120_000;
/** Until he is logged in a new driver can only wait, and another way or another host may answer at once. */
const firstLoginPatienceMs = 12_000;
/** By then each way to two hosts was tried, and the line may just be slow. */
const hastyAttempts = 8;

/** What the watch needs of the link over which the server may fall silent. */
interface WatchedLink extends Pick<ControllerBase, "rescheduleTimerInSession" | "cancelTimer"> {
  readonly Session: { readonly SessionDataLoaded: boolean };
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
  restart(usualMs = patienceMs) {
    if (!this.state.channel) return;
    this.#startedAt = Date.now();
    const timeout = this.#isHasty ? Math.min(usualMs, firstLoginPatienceMs) : usualMs;
    this.link.rescheduleTimerInSession("ActivityTimeout", timeout, () => {
      const seconds = Math.round(timeout / 1000);
      const message = `An activity timeout occurred, we did not received a server message for as long as ${seconds} seconds!`;
      this.link.handleConnectionFailure(true, message);
    });
  }

  get #isHasty(): boolean {
    const { IsAuthenticated, route } = this.state;
    const isNew = !IsAuthenticated && !this.link.Session.SessionDataLoaded;
    return isNew && route.failureCount < hastyAttempts;
  }

  stop() {
    this.link.cancelTimer("ActivityTimeout");
  }

  /** Timers stand still while the phone sleeps, and a connection may have died meanwhile without anybody's notice. */
  get isOverdue(): boolean {
    return this.state.channel !== undefined && Date.now() - this.#startedAt > patienceMs;
  }
}
