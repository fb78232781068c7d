/*
 * Sorts each package from the server: an invalid one fails the connection, a bare control string
 * is acted on at once, and an entity goes to the request that awaits it or out as an event. The
 * queue, shared with the sender, tells which request an entity belongs to. Answers and unsolicited
 * messages are read in a later step of the session, while pings, refusals and load figures are
 * dealt with immediately. A registration stays in the queue until its answer could be read, was
 * given up, or is asked for again.
 */
import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { RefusedError } from "../../base/KVOError";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { currentISODate } from "../../helpers/dates";
import type { RecordClass } from "../../helpers/fieldRegistry";
import type { OnCurrentQVLoadEvent, OnPingEvent, OnUnsollicitedMessageEvent } from "./EventTypes";
import type { LinkState } from "./LinkState";
import type { QuorvaMessage, ServerEntity } from "./QuorvaMessage";
import type { RequestSender } from "./RequestSender";
import { NothingListedError, type Received, readMessage, unsolicitedClass } from "./receivedMessages";
import type { ServerRequestRegistration } from "./ServerRequestRegistration";
import type { ServerRequestRegistrationStore } from "./ServerRequestRegistrationStore";

/** What the messages may make the link do. */
interface ReceivingLink
  extends Pick<ControllerBase, "runAsyncInSession" | "debugLogText" | "debugLogException"> {
  readonly OnPing: OnPingEvent;
  readonly OnCurrentQVLoad: OnCurrentQVLoadEvent;
  readonly OnUnsollicitedMessage: OnUnsollicitedMessageEvent;
  readonly requests: Pick<RequestSender, "checkSendQueue" | "giveUp">;
  handleConnectionFailure(isServerFault: boolean, errorMessage: string): void;
  reAuthenticate(): void;
}

/** Brings each received message to where it belongs. What is unknown or broken is named, its content never logged. */
export class MessageDispatcher {
  constructor(
    private readonly state: LinkState,
    private readonly queue: ServerRequestRegistrationStore,
    private readonly link: ReceivingLink,
  ) {}

  processServerPackage({ isValidResponse, rawContent, quorvaEntity }: QuorvaMessage) {
    // Nothing of an invalid package is looked at further; it counts as the server's fault.
    if (!isValidResponse) {
      this.link.handleConnectionFailure(true, "Invalid quorva Result, received: {}");
      return;
    }
    this.#log(`Now processing received package --> ${quorvaEntity?.type ?? rawContent}`, LogLevel.Insane);
    if (quorvaEntity) this.#processQuorvaEntity(quorvaEntity);
    else this.#processRawMessage(rawContent);
  }

  #processRawMessage(control: string) {
    // A control string other than these three is dropped without an event; the line logged before
    // it is the sole trace.
    if (control === "!") this.#sendPong();
    else if (control === "<>") {
      this.#log("Received ajax duplex initializer, starting duplex mode");
      this.state.channel?.startDuplexMode();
    } else if (control === "#") {
      this.#log("Received proxy gateway lost notification, re-authenticating..");
      this.link.reAuthenticate();
    }
  }

  #sendPong() {
    this.#log("Received ping, sending pong");
    // The pong goes through the same queue as other requests, but without an ID and without being
    // repeated. It has to be registered before the queue is checked, or that check would not find
    // it.
    const pong = { requestPackage: ["!"], reference: "pong", skipID: true, neverRetry: true };
    this.queue.registerRequest(pong);
    this.link.requests.checkSendQueue();
    this.state.LastPingTimestamp = currentISODate();
    this.link.OnPing.triggerEvent();
  }

  #processQuorvaEntity(entity: ServerEntity) {
    const registration = this.queue.lookupRegistration(entity.type, entity.Id);
    // A refusal is a Result, whatever type the request expects, so the lookup by type and Id can
    // miss it. The Id alone then finds the request that was sent. A request that expects a Result
    // gets the refusal as its normal answer, because registration is tested first.
    const refused = isRefusal(entity) ? this.queue.lookupSent(entity.Id) : undefined;
    if (registration) this.#processServerResponse(registration, entity);
    else if (refused)
      this.link.requests.giveUp(refused, new RefusedError(refused.Reference, String(entity.ErrorMessage)));
    else if (entity.type === "QVLoad") this.#processQVLoad(Number(entity.value));
    else this.#processUnsolicitedServerMessage(entity);
  }

  /** Answers are handed over one by one, in their order, after the whole frame has been looked through. */
  #processServerResponse(registration: ServerRequestRegistration, entity: ServerEntity) {
    // Noted at once and not in the later step, so the registration already knows of its answer
    // while that still waits to be read.
    registration.noteAnswer();
    this.#later("processServerPackage_solicited", () => {
      this.#log(`Received response ${entity.type} for request ${registration.Reference}`);
      // Undefined means that #read has already dealt with the registration, by asking again or
      // giving it up, so it must not be removed or answered here.
      const answer = this.#read(registration, entity);
      // Not before: until now its sender must see it as under way.
      if (answer) this.queue.removeRegistration(registration);
      if (answer) registration.outcome?.answer(answer);
    });
  }

  #read(registration: ServerRequestRegistration, entity: ServerEntity): Received | undefined {
    try {
      const type = registration.request.returnTypeConstructor as RecordClass;
      return readMessage(type, entity, registration.gotNoList);
    } catch (error) {
      // An answer without its list is worth another try as long as the registration allows it. It
      // then stays queued and its sender goes on waiting; otherwise it ends like an unreadable
      // answer, with the error handed to giveUp.
      if (error instanceof NothingListedError && registration.askForListAgain())
        return void this.link.requests.checkSendQueue();
      const location = `processServerPackage msg callback (for ${entity.type} ${entity.Id}) =>`;
      this.link.debugLogException("DataCommunications", error, location);
      this.link.requests.giveUp(registration, error);
      return undefined;
    }
  }

  #processQVLoad(sessionCount: number) {
    // A missing or non-numeric value becomes NaN, and the last known load stays in place.
    if (Number.isNaN(sessionCount)) return;
    this.state.CurrentQVLoad = sessionCount;
    const line = `Received update, Quorva Proxy now has ${sessionCount} active Quorva sessions`;
    this.link.debugLogText("DataCommunications", LogLevel.Normal, line);
    this.link.OnCurrentQVLoad.triggerEvent(sessionCount);
  }

  #processUnsolicitedServerMessage(entity: ServerEntity) {
    this.#later("processServerPackage_unsolicited", () => {
      const type = unsolicitedClass(entity.type) as RecordClass<QuorvaMsgEntityBase> | undefined;
      const known = type ? "unsolicited" : "unknown unsolicited";
      this.#log(`Received ${known} message of type ${entity.type} and id ${entity.Id}`);
      // The message is read before the event is triggered, so listeners are not called for one
      // that cannot be read. An unknown type ends with the log line above.
      if (type) this.link.OnUnsollicitedMessage.triggerEvent(entity.type, readMessage(type, entity));
    });
  }

  #later(name: string, step: () => void) {
    this.link.runAsyncInSession(name, "FlowLogic", LogLevel.Insane, step);
  }

  #log(text: string, level = LogLevel.Normal) {
    this.link.debugLogText("FlowLogic", level, text);
  }
}

/**
 * Both conditions count: a Result with another Success value is no refusal and takes the ordinary
 * way.
 */
const isRefusal = ({ type, Success }: ServerEntity) => type === "Result" && Success === "irFailure";
