import { unixTimestampToISODate } from "../../helpers/dates";
import { settings } from "../../settings";
import type { LinkStatus } from "./LinkState";

/** The tutorial shows a link in the best of health, which sends nothing. */
export const tutorialStatus: LinkStatus = {
  IsAuthenticated: true,
  IsConnected: true,
  IsCloudProxy: true,
  AwaitsTaskList: false,
  ConnectionMethod: "Websocket",
  LastConnectionError: "All OK",
  QuorvaHostAddress: settings.tutorialHost,
  QuorvaHttpPort: settings.cloudProxyPort,

  get LastServerRXTimestamp() {
    return recent(10_000);
  },

  get LastPingTimestamp() {
    return unixTimestampToISODate(recent(30_000));
  },
};

/** A moment that moves on by itself, as if something arrived every so often. */
function recent(everyMs: number): number {
  const now = Date.now();
  return now % everyMs < everyMs / 2 ? now : now + everyMs;
}
