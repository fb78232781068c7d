import type { SessionLife } from "../../base/Session";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { EoDirtyObjectInfo } from "./EoDirtyObjectInfo";
import { SessionOperationMode } from "./SessionOperationMode";

export interface Credentials {
  readonly CompanyId: string;
  readonly UserName: string;
  readonly Password: string;
}

export interface Login extends Credentials {
  readonly InTutorialMode?: boolean;
  /** The session ran before a restart and is taken up again. */
  readonly isRestored?: boolean;
  /** Its driver had logged off before the restart. */
  readonly isLeaving?: boolean;
}

/** A driver logs off in two phases: he is asked the last questions, then what is unsent goes out. */
export type SessionPhase = "none" | "starting" | "working" | "loggingOff" | "sending" | "stopping";

const nextPhases: Record<SessionPhase, readonly SessionPhase[]> = {
  none: ["starting"],
  // Back to none after a change of password, which needs the link but no user.
  starting: ["working", "loggingOff", "stopping", "none"],
  working: ["loggingOff", "stopping"],
  loggingOff: ["sending", "stopping"],
  sending: ["stopping"],
  // Its end puts a new state in its place.
  stopping: [],
};

/**
 * All that is true of one driver's session. A logoff puts a new one in its place, so that nothing reaches the
 * next driver. Steps that wait for something keep the state with which they began and ask it whether to go on.
 */
export class SessionState implements SessionLife {
  readonly CompanyId: string;
  readonly UserName: string;
  readonly InTutorialMode: boolean;
  #password: string;
  readonly #isRestored: boolean;
  /** He is gone from the beginning: only what is unsent is left to do. */
  readonly isLeaving: boolean;
  #phase: SessionPhase = "none";
  #hasWorked = false;

  /** Settles with the load of the user's data that runs or ran last. */
  DataLoad: Promise<unknown> = Promise.resolve();
  /** The server has accepted a user whom the device didn't know, and his data are on their way. */
  Acceptance?: Promise<void>;
  /** Where to log in a user who has no stored hosts yet, and how many of them have failed. */
  FirstLoginHosts: readonly EoQuorvaHost[] = [];
  FirstLoginFailures = 0;
  /** They are those of an earlier login, since the lookup gives no answer. */
  HasOldHosts = false;

  LogoffRequestTimestamp: number | undefined;
  OperationMode = SessionOperationMode.Normal;
  DirtyObjectInfo = new EoDirtyObjectInfo();
  /** References of requests that are answered at once with an empty answer. */
  requestBlacklist: string[] = [];

  constructor(login: Partial<Login> = {}) {
    this.CompanyId = login.CompanyId ?? "";
    this.UserName = login.UserName ?? "";
    this.#password = login.Password ?? "";
    this.InTutorialMode = login.InTutorialMode ?? false;
    this.#isRestored = login.isRestored ?? false;
    this.isLeaving = login.isLeaving ?? false;
  }

  get Phase(): SessionPhase {
    return this.#phase;
  }

  /** The only way to another phase. Answers false, and changes nothing, where the present one doesn't lead there. */
  enter(phase: SessionPhase): boolean {
    if (!nextPhases[this.#phase].includes(phase)) return false;
    this.#phase = phase;
    this.#hasWorked ||= phase === "working";
    return true;
  }

  get Started(): boolean {
    return this.#phase !== "none";
  }

  /** The user's data are loaded, and his password matched the stored one or the server has accepted it. */
  get SessionDataLoaded(): boolean {
    return this.#hasWorked;
  }

  get LogoffPending(): boolean {
    return this.isLeaving || this.#phase === "loggingOff" || this.#phase === "sending" || this.IsOver;
  }

  get IsOver(): boolean {
    return this.#phase === "stopping";
  }

  get RestoringSession(): boolean {
    return this.#isRestored && !this.#hasWorked;
  }

  get IsRestoredSession(): boolean {
    return this.#isRestored && this.#hasWorked;
  }

  /** Kept out of the object's own members, so that nothing that writes the state can show it. */
  get Password(): string {
    return this.#password;
  }

  /** Whoever has waited for something in the session may hold its state until the next one. */
  forgetPassword() {
    this.#password = "";
  }
}
