import type { ControllerBase } from "../../base/ControllerBase";
import { sendCrashReport } from "../../base/sendCrashReport";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { LinkState } from "./LinkState";

const patienceMs = 120_000;

/** What the watch needs of the link over which the server may fall silent. */
interface WatchedLink
  extends Pick<ControllerBase, "rescheduleTimerInSession" | "cancelTimer" | "LoggingTransportHandler"> {
  readonly Session: { readonly FeatureFlags: FeatureFlags };
  handleConnectionFailure(isServerFault: boolean, errorMessage: string): void;
  reconnectLater(): void;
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

  /** Timers stand still while the phone sleeps, and a connection may have died meanwhile. */
  checkAfterResume() {
    if (this.link.Session.FeatureFlags.dontLogOnActivityTimeoutCheckTimestamp) return;
    this.link.rescheduleTimerInSession("ResumeCheck", 5000, () => {
      const silentMs = Date.now() - this.#startedAt;
      if (this.state.channel && silentMs > patienceMs) this.#reportSilence(silentMs);
    });
  }

  #reportSilence(silentMs: number) {
    addDebugFunctionCallLog(`QuorvaTransportHandler activity timer last started ${silentMs} ms ago`);
    sendCrashReport(
      this.link.LoggingTransportHandler,
      "SHOULDNT_HAPPEN: activityTimeoutCheckTimestamp was not refreshed, websocket may be unresponsive",
    );
    if (this.link.Session.FeatureFlags.reconnectOnActivityTimeoutCheckTimestamp) this.link.reconnectLater();
  }
}
