import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { EoDirtyObjectInfo } from "./EoDirtyObjectInfo";
import { SessionOperationMode } from "./SessionOperationMode";

/**
 * All that is true of one driver's session. A logoff puts a new one in its place, so that nothing reaches the
 * next driver. Steps that wait for something keep the state with which they began and ask it whether to go on.
 */
export class SessionState {
  #password = "";

  Started = false;
  CompanyId = "";
  UserName = "";
  InTutorialMode = false;

  /** The user's data are loaded, and his password matched the stored one or the server has accepted it. */
  SessionDataLoaded = false;
  /** The server has accepted a user whom the device didn't know, and his data are on their way. */
  UserDataLoading = false;
  /** Settles with the load of the user's data that runs or ran last. */
  DataLoad: Promise<unknown> = Promise.resolve();
  /** Where to log in a user who has no stored hosts yet, and how many of them have failed. */
  FirstLoginHosts: readonly EoQuorvaHost[] = [];
  FirstLoginFailures = 0;

  RestoringSession = false;
  IsRestoredSession = false;

  LogoffPending = false;
  LogoffRequestTimestamp: number | undefined;
  /** The logoff waits until nothing is unsent. */
  StopPending = false;
  /** The session ends now: whoever still works for it goes no further. */
  Stopping = false;

  OperationMode = SessionOperationMode.Normal;
  DirtyObjectInfo = new EoDirtyObjectInfo();
  /** References of requests that are answered at once with an empty answer. */
  requestBlacklist: string[] = [];

  /** Kept out of the object's own members, so that nothing that writes the state can show it. */
  get Password(): string {
    return this.#password;
  }

  set Password(password: string) {
    this.#password = password;
  }
}
