import { unixTimestampToISODate } from "../../helpers/dates";
import { settings } from "../../settings";
import type { ConnectionMethod } from "./EventTypes";

/** How the link is doing, for the state page, the menu and whoever decides what may be sent. */
export interface LinkStatus {
  readonly IsAuthenticated: boolean;
  readonly IsConnected: boolean;
  readonly IsCloudProxy: boolean;
  readonly AwaitsTaskList: boolean;
  readonly ConnectionMethod: ConnectionMethod;
  readonly LastConnectionError: string;
  readonly QuorvaHostAddress: string;
  readonly QuorvaHttpPort: number;
  readonly LastServerRXTimestamp: number | undefined;
  readonly LastPingTimestamp: string | undefined;
}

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
