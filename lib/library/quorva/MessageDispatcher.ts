import { LogLevel } from "../../base/ILogging";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { currentISODate } from "../../helpers/dates";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { RecordClass } from "../../helpers/fieldRegistry";
import type { QuorvaMessage, ServerEntity } from "./QuorvaMessage";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";
import { readMessage, unsolicitedClass } from "./receivedMessages";
import type { ServerRequestRegistration } from "./ServerRequestRegistration";

/** Brings each received message to where it belongs. What is unknown or broken is named, its content never logged. */
export class MessageDispatcher {
  constructor(private readonly link: QuorvaTransportHandler) {}

  processServerPackage({ isValidResponse, rawContent, quorvaEntity }: QuorvaMessage) {
    if (!isValidResponse) {
      this.link.handleConnectionFailure(true, "Invalid quorva Result, received: {}");
      return;
    }
    this.#log(`Now processing received package --> ${quorvaEntity?.type ?? rawContent}`, LogLevel.Insane);
    if (quorvaEntity) this.#processQuorvaEntity(quorvaEntity);
    else this.#processRawMessage(rawContent);
  }

  #processRawMessage(control: string) {
    if (control === "!") this.#sendPong();
    else if (control === "<>") {
      this.#log("Received ajax duplex initializer, starting duplex mode");
      this.link.channel?.startDuplexMode();
    } else if (control === "#") this.#reAuthenticate();
  }

  #sendPong() {
    const { link } = this;
    this.#log("Received ping, sending pong");
    const pong = { requestPackage: ["!"], reference: "pong", skipID: true, neverRetry: true };
    link.requests.registerRequest(pong);
    link.checkSendQueue();
    link.LastPingTimestamp = currentISODate();
    link.OnPing.triggerEvent();
  }

  #reAuthenticate() {
    this.#log("Received proxy gateway lost notification, re-authenticating..");
    addDebugFunctionCallLog("QuorvaTransportHandler reAuthenticate");
    this.link.IsAuthenticated = false;
    if (this.link.Session.FeatureFlags.dontDoConnectionFailureOnReauthenticateRequest) {
      void this.link.handshake.sendLoginRequest();
    } else this.link.reconnectLater();
  }

  #processQuorvaEntity(entity: ServerEntity) {
    const registration = this.link.requests.lookupRegistration(entity.type, entity.Id);
    if (registration) this.#processServerResponse(registration, entity);
    else if (entity.type === "QVLoad") this.#processQVLoad(Number(entity.value));
    else this.#processUnsolicitedServerMessage(entity);
  }

  /** Answers are handed over one by one, in their order, after the whole frame has been looked through. */
  #processServerResponse(registration: ServerRequestRegistration, entity: ServerEntity) {
    registration.isAnswered = true;
    this.#later("processServerPackage_solicited", () => {
      this.#log(`Received response ${entity.type} for request ${registration.Reference}`);
      try {
        const type = registration.request.returnTypeConstructor as RecordClass;
        registration.outcome?.answer(readMessage(type, entity));
      } catch (error) {
        const location = `processServerPackage msg callback (for ${entity.type} ${entity.Id}) =>`;
        this.link.debugLogException("DataCommunications", error, location);
      }
      // Not before: until now its sender must see it as under way.
      this.link.requests.removeRegistration(registration);
    });
  }

  #processQVLoad(sessionCount: number) {
    this.link.CurrentQVLoad = sessionCount;
    const line = `Received update, Quorva Proxy now has ${sessionCount} active Quorva sessions`;
    this.link.debugLogText("DataCommunications", LogLevel.Normal, line);
    this.link.OnCurrentQVLoad.triggerEvent(sessionCount);
  }

  #processUnsolicitedServerMessage(entity: ServerEntity) {
    this.#later("processServerPackage_unsolicited", () => {
      const type = unsolicitedClass(entity.type) as RecordClass<QuorvaMsgEntityBase> | undefined;
      const known = type ? "unsolicited" : "unknown unsolicited";
      this.#log(`Received ${known} message of type ${entity.type} and id ${entity.Id}`);
      if (type) this.link.OnUnsollicitedMessage.triggerEvent(entity.type, readMessage(type, entity));
    });
  }

  #later(name: string, step: () => void) {
    this.link.runAsync(true, name, "FlowLogic", LogLevel.Insane, step);
  }

  #log(text: string, level = LogLevel.Normal) {
    this.link.debugLogText("FlowLogic", level, text);
  }
}
