import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { ZQOperatorRecord } from "./ZQDataSet";

/** A message, or a sign between the two ends of the line: "!" is a ping, "<>" offers duplex mode. */
export type ServerFrame = QuorvaMsgEntityBase | readonly ["!" | "<>"];

/** What happens once the app has confirmed the message of this id. */
export interface ZQResponseAction {
  readonly Id: number;
  readonly Action: () => void;
}

/** The server's side of one connection. */
export class ZQSession {
  IsAuthenticated = false;
  /** The name of the last login, right or wrong. */
  UserId = "";
  /** The driver of the last login that succeeded. */
  Operator?: ZQOperatorRecord;
  LoginChallenge = "";
  LastActivityTimestamp = Date.now();
  LastPingTimestamp = Date.now();
  /** What waits for the app to fetch it. */
  readonly SendBuffer: ServerFrame[] = [];
  readonly ResponseActions: ZQResponseAction[] = [];
  // The last ids given to what the server sends by itself.
  QuorvaProtocolId = 0;
  NotifyTasksChangedId = 0;
  /** Of chat texts. The app confirms other messages too, by lower ids, and must not confirm a text with them. */
  CurrentId = 1_000_000;

  constructor(
    readonly SessionId: string,
    readonly CompanyId: string,
  ) {}
}
