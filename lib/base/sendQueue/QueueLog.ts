/*
 * Turns the steps of a send queue into entries of the controller's debug log, and failed answers
 * into crash reports as well. SendQueue calls it during a pass and when an answer arrives; nothing
 * here changes a message. Entries about a single message go through `event`, which asks first
 * whether the level is written, and leave as a text followed by its object.
 */
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { ControllerBase } from "../ControllerBase";
import type { EoQVResult } from "../EoQVResult";
import { LogLevel } from "../ILogging";
import { PostItemSendAction } from "../QuorvaRetryableMsgDefinitionBase";
import { sendCrashReport } from "../sendCrashReport";
import type { Item, Message } from "./messages";
import { Decision } from "./sendPass";

/**
 * These can repeat pass after pass while nothing happens to the message, so `decision` writes them
 * at the Insane level only.
 */
const everyPassAgain = [Decision.Clean, Decision.GivenUp, Decision.InTransit];

/** What a send queue writes into the log of its controller. */
export class QueueLog {
  constructor(private readonly controller: ControllerBase) {}

  event(text: string, message: Message, details = {}, level = LogLevel.Normal) {
    // Asked first, so that no entry is put together for a level that isn't written.
    if (!this.controller.writesLog("DataCommunications", level)) return;
    this.#write(text, { ...details, obj: message.Item, messageType: message.getTypeName() }, level);
  }

  unsupported() {
    this.controller.debugLogText(
      "DataCommunications",
      LogLevel.Insane,
      "This queue may not send to this server",
    );
  }

  pass(containers: readonly Item[]) {
    this.#write("__processDirtyObjects() -->", { containers }, LogLevel.Insane);
  }

  /** `before` is how the message stood until then. Of one that is only counted nothing is said that doesn't happen. */
  decision(
    decision: Decision,
    message: Message,
    before: Pick<Message, "IsHeldBack" | "LastSendAttempt">,
    checkOnly: boolean,
  ) {
    const isSettled = everyPassAgain.includes(decision);
    if (checkOnly && !isSettled) return;
    // Deciding has already changed the message: an attempt that goes out becomes its
    // LastSendAttempt. Read from the message, a retry would seem to have waited 0 minutes. A
    // LastSendAttempt of 0 means no attempt yet and gives undefined; one 21,000 ms ago gives 0.35.
    const { IsHeldBack, LastSendAttempt } = before;
    const minutesSinceLastAttempt = LastSendAttempt ? (Date.now() - LastSendAttempt) / 60_000 : undefined;
    const level = isSettled ? LogLevel.Insane : LogLevel.Normal;
    this.event(decision, message, { minutesSinceLastAttempt }, level);
    if (IsHeldBack !== message.IsHeldBack) {
      this.event(`Item IS NOW ${IsHeldBack ? "NOT heldback anymore" : "HELDBACK"} -->`, message);
    }
  }

  /** What is no success has to be known: nobody else sees that the office lacks something. */
  answer(message: Message, dirtySequence: number, result: EoQVResult) {
    const outcome = result.IsSuccessfull ? "success" : "FAILURE";
    this.event(`Received ${outcome} confirmation of sent item -->`, message, { dirtySequence, result });
    if (result.IsSuccessfull) return;
    addDebugFunctionCallLog(`Received irFailure: ${result.toJSON()}`);
    console.warn(`Message sent: ${message.toJSON()}`);
    // A refusal is reported by its error message, any other failure whole.
    const report = result.IsRefusal
      ? `Received irFailure confirmation error: ${result.ErrorMessage}`
      : `Received an answer that is none: ${result.toJSON()}`;
    sendCrashReport(this.controller.LoggingTransportHandler, report);
  }

  cleared(message: Message, isDelivered: boolean) {
    const next = message.PostSendAction === PostItemSendAction.Delete ? "delete" : "persist";
    const text = `Cleared dirty flag and scheduled ${next} of item -->`;
    // Even a success can end here: if the message left with sequence 4 and a change has made it 5,
    // the newer state still has to go out.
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
    // Keep this order: the test of the log looks for the object right behind its text.
    this.controller.debugLogText("DataCommunications", level, text);
    this.controller.debugLogObject("DataCommunications", level, entry);
  }
}
