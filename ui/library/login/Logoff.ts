import type { SessionController } from "../../../lib/library/session/SessionController";
import { msSince } from "../../helpers/msSince";
import { kvoUILib } from "../../kvoUILib";
import { whatIsUnsent } from "../stateInfo/unsentKinds";
import type { LoginScreen } from "./LoginScreen";
import { followProgress, type LogoffProgress } from "./logoffProgress";

const forceTimer = "logoff";
const offerForceMs = 30_000;
const progressTimer = "progress";
const refreshMs = 300;
/** A logoff that was accepted this long ago and asked for again has lasted too long for the driver. */
const patienceMs = 2000;
const hasTriedPatience = (since: number) => msSince(since) >= patienceMs;

type EndingSession = Pick<
  SessionController,
  "Started" | "LogoffPending" | "LogoffRequestTimestamp" | "DirtyObjectInfo" | "requestStop" | "stop"
> & { readonly Quorva: Pick<SessionController["Quorva"], "IsConnected"> };

/** A logoff as the driver sees it: what is still to be sent and, after a while, the way to end without that. */
export class Logoff {
  #requestedAt = 0;
  #isForceOffered = false;
  #isForced = false;
  progress: LogoffProgress = { total: 0, sent: 0 };

  constructor(
    private readonly page: LoginScreen,
    private readonly session: EndingSession,
  ) {}

  get isRunning(): boolean {
    return this.session.LogoffPending || this.#requestedAt > 0;
  }

  /** Until everything is sent, or the driver has chosen not to wait for it. */
  get isWaiting(): boolean {
    return !this.#isForced && this.progress.sent < this.progress.total;
  }

  /** Nothing can go out now, however long he waits. */
  get isOffline(): boolean {
    return this.isWaiting && !this.session.Quorva.IsConnected;
  }

  get offersForce(): boolean {
    return (this.#isForceOffered || this.isOffline) && !this.#isForced;
  }

  /** What keeps him here. */
  get unsent(): string {
    return whatIsUnsent(this.session.DirtyObjectInfo);
  }

  /** Somebody stands in the way of the logoff. */
  get isUnanswered(): boolean {
    return !this.session.LogoffPending && hasTriedPatience(this.#requestedAt);
  }

  request() {
    const { Started, LogoffPending, LogoffRequestTimestamp = Date.now() } = this.session;
    // It may have ended under the driver's finger.
    if (!Started) return;
    if (LogoffPending && hasTriedPatience(LogoffRequestTimestamp)) this.#isForceOffered = true;
    else this.#begin();
    this.#refresh();
  }

  #begin() {
    this.end();
    this.#requestedAt = Date.now();
    this.page.rescheduleTimer(forceTimer, offerForceMs, () => {
      this.#isForceOffered = true;
    });
    this.session.requestStop();
  }

  #refresh() {
    this.progress = followProgress(this.progress, this.session.DirtyObjectInfo.CountLacking);
    this.page.__setupPanels();
    this.page.rescheduleTimer(progressTimer, refreshMs, () => this.#refresh());
  }

  /** The session has ended, or the next one begins. */
  end() {
    this.page.cancelTimer(forceTimer);
    this.page.cancelTimer(progressTimer);
    this.#requestedAt = 0;
    this.#isForceOffered = false;
    this.#isForced = false;
    this.progress = { total: 0, sent: 0 };
  }

  /** What is unsent stays on the device and goes out when the same driver logs in again. */
  force() {
    const { Txt } = this.page;
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: Txt.ForceLogoffConfirmationCaption,
      title: Txt.ForceLogoffConfirmationTitle,
      content: Txt.ForceLogoffConfirmationContent,
      OKCaption: Txt.LogoffButtonCaption,
      cancelCaption: Txt.CancelButtonCaption,
    }).confirmed(() => {
      this.#isForced = true;
      this.page.__setupPanels();
      void this.session.stop();
    });
  }
}
