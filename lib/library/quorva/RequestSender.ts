import { LogLevel } from "../../base/ILogging";
import { EndedError, KVOError } from "../../base/KVOError";
import { stringifyToJson } from "../../helpers/serialization";
import { redactFrame } from "./frames";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";
import type { Received } from "./receivedMessages";
import type { ServerRequest } from "./ServerRequestRegistration";
import { ServerRequestRegistrationStore } from "./ServerRequestRegistrationStore";

/** Packages gather for this long, so that a burst of changes costs one frame. */
const gatheringMs = 1500;

/** Queues what is to go to the server and sends it in frames, when the connection allows it. */
export class RequestSender extends ServerRequestRegistrationStore {
  /** The last frames sent, without their secrets, for whoever examines a running app. */
  readonly sendHistory: string[] = [];

  constructor(private readonly link: QuorvaTransportHandler) {
    super();
  }

  /** A request that is dropped leaves its promise open, unless it asks to fail with the connection. */
  send<T extends object>(request: ServerRequest<T>): Promise<Received<T>> {
    const { link } = this;
    link.debugLogText("FlowLogic", LogLevel.Normal, "New package scheduled for sending -->");
    link.debugLogObject("FlowLogic", LogLevel.Normal, request.requestPackage);
    if (!link.Username.trim()) return Promise.reject(new KVOError("No active session"));

    const { reference, returnTypeConstructor, failsWithConnection } = request;
    if (returnTypeConstructor && link.Session.requestBlacklist.includes(reference)) {
      return Promise.resolve(new returnTypeConstructor());
    }
    return new Promise((answer, cancelled) => {
      const dropped = () => cancelled(new EndedError("The connection"));
      this.registerRequest(request, {
        answer,
        cancelled,
        dropped: failsWithConnection ? dropped : undefined,
      });
      this.checkSendQueue();
    });
  }

  /** Sends what is ready, or sees to it that it is sent soon. */
  checkSendQueue() {
    const { link } = this;
    // A connection opened now could not log in, and the next attempt would close it.
    if (link.isWaitingToReconnect) return;
    if (!link.channel) link.openChannel();
    if (!link.channel?.canSend) return;
    if (link.ConnectionMethod === "Websocket" && !this.hasReadyToSendRegistration(link.IsAuthenticated))
      return;

    if (link.IsAuthenticated && !this.hasHighPriorityRegistration) {
      link.rescheduleTimer("Send", true, gatheringMs, () => this.sendQueuedPackages());
    } else this.#sendSoon();
  }

  sendQueuedPackages() {
    const { link } = this;
    if (!link.channel?.canSend) return;
    const { packages, expectedAnswers } = this.getRegistrationDataPackages(link.IsAuthenticated);
    if (!packages.length) {
      if (link.IsAuthenticated) link.channel.send(undefined, 0);
      return;
    }
    link.debugLogText("FlowLogic", LogLevel.Normal, `Now sending ${packages.length} packages -->`);
    link.debugLogObject("FlowLogic", LogLevel.Normal, packages);
    const frame = stringifyToJson(packages.length === 1 ? packages[0] : packages);
    link.channel.send(frame, expectedAnswers);
    link.OnRawSend.triggerEvent(frame);
    this.#remember(frame);
    // The rest of a long queue has waited long enough.
    if (this.hasUnsentRegistration(link.IsAuthenticated)) this.#sendSoon();
  }

  #sendSoon() {
    this.link.runAsync(true, "checkSendQueue", "FlowLogic", LogLevel.Insane, () => this.sendQueuedPackages());
  }

  #remember(frame: string) {
    this.sendHistory.push(redactFrame(frame));
    if (this.sendHistory.length > 200) this.sendHistory.splice(0, 50);
  }
}
