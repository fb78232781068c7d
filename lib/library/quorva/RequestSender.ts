import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { KVOError, RefusedError } from "../../base/KVOError";
import { stringifyToJson } from "../../helpers/serialization";
import type { OnRawSendEvent } from "./EventTypes";
import { redactFrame } from "./frames";
import type { LinkState } from "./LinkState";
import type { Received } from "./receivedMessages";
import type { ServerRequest, ServerRequestRegistration } from "./ServerRequestRegistration";
import type { ServerRequestRegistrationStore } from "./ServerRequestRegistrationStore";

/** Packages gather for this long, so that a burst of changes costs one frame. */
const gatheringMs = 1500;
const sendTimer = "Send";

/** What sending needs of the link. */
interface SendingLink
  extends Pick<
    ControllerBase,
    "rescheduleTimerInSession" | "timerActive" | "debugLogText" | "debugLogObject"
  > {
  readonly Session: { readonly LogoffPending: boolean; readonly requestBlacklist: readonly string[] };
  readonly OnRawSend: OnRawSendEvent;
  readonly isWaitingToReconnect: boolean;
  openChannel(): void;
}

/** Sends what the queue holds in frames, when the connection allows it, and sees to it that every request ends. */
export class RequestSender {
  /** The last frames sent, without their secrets, for whoever examines a running app. */
  readonly sendHistory: string[] = [];

  constructor(
    private readonly state: LinkState,
    private readonly queue: ServerRequestRegistrationStore,
    private readonly link: SendingLink,
  ) {}

  /**
   * Resolves with the answer or, where none is expected, when the package has gone out. Rejects with an `EndedError`
   * when the connection ends first, unless the request outlives it.
   */
  send<T extends object>(request: ServerRequest<T>): Promise<Received<T>> {
    const { reference, returnTypeConstructor, requestPackage } = request;
    this.#log("New package scheduled for sending -->", requestPackage);
    if (!this.state.Username.trim()) return Promise.reject(new KVOError("No active session", true));
    if (returnTypeConstructor && this.link.Session.requestBlacklist.includes(reference)) {
      return Promise.resolve(new returnTypeConstructor());
    }
    return new Promise((answer, fail) => {
      this.queue.registerRequest(request, { answer, fail });
      this.checkSendQueue();
    });
  }

  /** Sends what is ready, or sees to it that it is sent soon. */
  checkSendQueue() {
    const { state, queue, link } = this;
    // A connection opened now could not log in, and the next attempt would close it.
    if (link.isWaitingToReconnect) return;
    if (!state.channel) link.openChannel();
    if (!state.channel?.canSend) return;
    if (state.ConnectionMethod === "Websocket" && !queue.hasReadyToSendRegistration(state.IsAuthenticated))
      return;

    // Who logs in or off waits until all is sent.
    const isAwaited =
      !state.IsAuthenticated || link.Session.LogoffPending
        ? queue.hasUnsentRegistration(state.IsAuthenticated)
        : queue.hasHighPriorityRegistration;
    if (isAwaited) this.#sendSoon();
    else if (!link.timerActive(sendTimer)) this.#sendAfter(gatheringMs);
  }

  sendQueuedPackages() {
    const { state, queue, link } = this;
    if (!state.channel?.canSend) return;
    const { packages, expectedAnswers } = queue.getRegistrationDataPackages(state.IsAuthenticated);
    if (!packages.length) {
      // Until the login is through, the server has nothing to say but the answer to it.
      if (state.IsAuthenticated || queue.nextDue !== undefined) state.channel.send(undefined, 0);
      return;
    }
    this.#log(`Now sending ${packages.length} packages -->`, packages);
    const frame = stringifyToJson(packages.length === 1 ? packages[0] : packages);
    state.channel.send(frame, expectedAnswers);
    link.OnRawSend.triggerEvent(frame);
    this.#remember(frame);
    this.#watchAnswers();
    // The rest of a long queue has waited long enough.
    if (queue.hasUnsentRegistration(state.IsAuthenticated)) this.#sendSoon();
  }

  /** The server's answer is of no use, or there is none: it is asked again, or the sender is told. */
  giveUp(registration: ServerRequestRegistration, reason: unknown) {
    // What goes out until it is answered has its answer.
    const isOver = reason instanceof RefusedError && !registration.NeverRetry;
    if (!isOver && registration.postpone()) return this.#watchAnswers();
    this.queue.removeRegistration(registration);
    registration.outcome?.fail(reason);
  }

  /** An answer may be lost, or fit no request, while the line holds. */
  #watchAnswers() {
    const { nextDue } = this.queue;
    if (nextDue === undefined) return;
    this.link.rescheduleTimerInSession("Answers", Math.max(1, nextDue - Date.now()), () => {
      for (const registration of this.queue.takeOverdue()) {
        const reason = `The server didn't answer ${registration.Reference}`;
        if (registration.NeverRetry) this.giveUp(registration, new KVOError(reason, true));
      }
      this.checkSendQueue();
      this.#watchAnswers();
    });
  }

  /** What is asked for in one turn shares a frame. */
  #sendSoon() {
    this.#sendAfter(1);
  }

  #sendAfter(delayMs: number) {
    this.link.rescheduleTimerInSession(sendTimer, delayMs, () => this.sendQueuedPackages());
  }

  #log(text: string, content: unknown) {
    this.link.debugLogText("FlowLogic", LogLevel.Normal, text);
    this.link.debugLogObject("FlowLogic", LogLevel.Normal, content);
  }

  #remember(frame: string) {
    this.sendHistory.push(redactFrame(frame));
    if (this.sendHistory.length > 200) this.sendHistory.splice(0, 50);
  }
}
