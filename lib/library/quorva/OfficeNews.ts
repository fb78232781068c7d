/*
 * Turns unsolicited server messages into events of the link, chosen by their type name. A notice
 * of changed tasks is different: it is confirmed, and after a short delay the whole list is
 * requested, whose arrival triggers OnTasksChanged. The named timer RequestTasks is the only
 * state, and it gathers several notices into one request.
 */
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { EoQVChatMessageRead } from "../chat/EoQVChatMessageRead";
import type { EoQVChatMessageSend } from "../chat/EoQVChatMessageSend";
import type { EoQVNotifyGoodsChanged } from "../tasks/records/EoQVNotifyGoodsChanged";
import type { EoQVNotifyTaskCompletionProcessed } from "../tasks/records/EoQVNotifyTaskCompletionProcessed";
import type { EoQVResponseTasks } from "../tasks/records/EoQVResponseTasks";
import type { QuorvaController } from "./QuorvaController";
import { messageClass, type Received } from "./receivedMessages";

/** Task changes that are queued reach the server before it is asked for the new list. */
const taskListDelayMs = 2000;

/** What the server says by itself: each message becomes an event of the link, and a changed plan is fetched. */
export class OfficeNews {
  constructor(
    private readonly link: Pick<
      QuorvaController,
      | "OnTasksChanged"
      | "OnChatMessageSend"
      | "OnChatMessageRead"
      | "OnNotifyTaskCompletionProcessed"
      | "OnNotifyGoodsChanged"
      | "sendRequest"
      | "orAskAgain"
      | "confirmServerPackage"
      | "inBackground"
      | "rescheduleTimerInSession"
      | "cancelTimer"
      | "timerActive"
      | "debugLogException"
    >,
  ) {}

  /**
   * The casts rest on the type name alone, so type and message must come from the same package. An
   * unknown type is logged and raises no event.
   */
  process(type: string, message: Received<QuorvaMsgEntityBase>) {
    const { link } = this;
    switch (type) {
      case "NotifyTasksChanged":
        link.confirmServerPackage(message);
        return this.#requestTasksSoon();
      case "ChatMessageSend":
        return link.OnChatMessageSend.triggerEvent(message as Received<EoQVChatMessageSend>);
      case "ChatMessageRead":
        return link.OnChatMessageRead.triggerEvent(message as Received<EoQVChatMessageRead>);
      case "NotifyTaskCompletionProcessed":
        // Listeners get just the TaskId, not the message as in the other events.
        return link.OnNotifyTaskCompletionProcessed.triggerEvent(
          (message as EoQVNotifyTaskCompletionProcessed).TaskId,
        );
      case "NotifyGoodsChanged":
        return link.OnNotifyGoodsChanged.triggerEvent(message as Received<EoQVNotifyGoodsChanged>);
      default:
        link.debugLogException(
          "CodeFramework",
          `Unknown message type received from Quorva: ${type}`,
          "dispatch",
        );
    }
  }

  async requestTasks(): Promise<Received<EoQVResponseTasks>> {
    const type = messageClass<EoQVResponseTasks>("EoQVResponseTasks");
    const request = this.link.sendRequest("RequestTasks", type);
    const answer = await this.link.orAskAgain(request, () => this.requestTasks());
    // Without an answer there is no event, and the caller gets the empty result.
    if (answer) this.link.OnTasksChanged.triggerEvent(answer);
    return answer;
  }

  /** Also while a list is on its way: that may not have the change yet. */
  #requestTasksSoon() {
    // A running timer is left alone and not restarted, so a burst of notices cannot push the
    // request back: notices at 0 and 1500 ms lead to one request at 2000 ms.
    if (this.link.timerActive("RequestTasks")) return;
    this.link.rescheduleTimerInSession("RequestTasks", taskListDelayMs, () =>
      this.link.inBackground(this.requestTasks(), "requesting the task list"),
    );
  }

  /**
   * Stops a request that still waits for its delay; one that has already been sent goes on.
   */
  forgetTaskListRequest() {
    this.link.cancelTimer("RequestTasks");
  }
}
