import { sendCrashReport } from "../../base/sendCrashReport";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";

const patienceMs = 120_000;

/** Notices a server that has gone silent without closing the connection. */
export class SilenceWatch {
  #startedAt = 0;

  constructor(private readonly link: QuorvaTransportHandler) {}

  /** Without a connection there is nothing to watch. */
  restart(timeout = patienceMs) {
    if (!this.link.channel) return;
    this.#startedAt = Date.now();
    this.link.rescheduleTimer("ActivityTimeout", true, timeout, () => {
      const seconds = Math.round(timeout / 1000);
      const message = `An activity timeout occurred, we did not received a server message for as long as ${seconds} seconds!`;
      this.link.handleConnectionFailure(true, message);
    });
  }

  stop() {
    this.link.cancelTimer("ActivityTimeout", true);
  }

  /** Timers stand still while the phone sleeps, and a connection may have died meanwhile. */
  checkAfterResume() {
    if (this.link.Session.FeatureFlags.dontLogOnActivityTimeoutCheckTimestamp) return;
    this.link.rescheduleTimer("ResumeCheck", true, 5000, () => {
      const silentMs = Date.now() - this.#startedAt;
      if (this.link.channel && silentMs > patienceMs) this.#reportSilence(silentMs);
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
