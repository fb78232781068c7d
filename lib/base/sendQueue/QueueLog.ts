import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { ControllerBase } from "../ControllerBase";
import type { EoQVResult } from "../EoQVResult";
import { LogLevel } from "../ILogging";
import { PostItemSendAction } from "../QuorvaRetryableMsgDefinitionBase";
import { sendCrashReport } from "../sendCrashReport";
import type { Item, Message } from "./messages";
import { Decision } from "./sendPass";

const everyPassAgain = [Decision.Clean, Decision.GivenUp, Decision.InTransit];

/** What a send queue writes into the log of its controller. */
export class QueueLog {
  constructor(private readonly controller: ControllerBase) {}

  event(text: string, message: Message, details = {}, level = LogLevel.Normal) {
    if (!this.controller.writesLog("DataCommunications", level)) return;
    this.#write(text, { ...details, obj: message.Item, messageType: message.getTypeName() }, level);
  }

  pass(containers: readonly Item[]) {
    this.#write("__processDirtyObjects() -->", { containers }, LogLevel.Insane);
  }

  decision(decision: Decision, message: Message, wasHeldBack: boolean, checkOnly: boolean) {
    const level = checkOnly || everyPassAgain.includes(decision) ? LogLevel.Insane : LogLevel.Normal;
    const minutesSinceLastAttempt = (Date.now() - message.LastSendAttempt) / 60_000;
    this.event(decision, message, { minutesSinceLastAttempt }, level);
    if (wasHeldBack !== message.IsHeldBack) {
      this.event(`Item IS NOW ${wasHeldBack ? "NOT heldback anymore" : "HELDBACK"} -->`, message);
    }
  }

  /** What is no success has to be known: nobody else sees that the office lacks something. */
  answer(message: Message, dirtySequence: number, result: EoQVResult) {
    const outcome = result.IsSuccessfull ? "success" : "FAILURE";
    this.event(`Received ${outcome} confirmation of sent item -->`, message, { dirtySequence, result });
    if (result.IsSuccessfull) return;
    addDebugFunctionCallLog(`Received irFailure: ${result.toJSON()}`);
    console.warn(`Message sent: ${message.toJSON()}`);
    const report = result.IsRefusal
      ? `Received irFailure confirmation error: ${result.ErrorMessage}`
      : `Received an answer that is none: ${result.toJSON()}`;
    sendCrashReport(this.controller.LoggingTransportHandler, report);
  }

  cleared(message: Message, isDelivered: boolean) {
    const next = message.PostSendAction === PostItemSendAction.Delete ? "delete" : "persist";
    const text = `Cleared dirty flag and scheduled ${next} of item -->`;
    this.event(isDelivered ? text : "Did NOT cleared dirty flag, item still dirty -->", message);
  }

  /** A session or a line that ended first leaves no entry, like every expected error. */
  failure(error: unknown, message: Message) {
    this.controller.debugLogException(
      "DataCommunications",
      error,
      `sendItemToQuorva: ${message.SendReference}`,
    );
  }

  #write(text: string, entry: object, level: LogLevel) {
    this.controller.debugLogText("DataCommunications", level, text);
    this.controller.debugLogObject("DataCommunications", level, entry);
  }
}
