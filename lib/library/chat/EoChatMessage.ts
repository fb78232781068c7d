import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { QVMsgChatMessageRead } from "./QVMsgChatMessageRead";
import { QVMsgChatMessageSend } from "./QVMsgChatMessageSend";

/** The server keeps it as a signed 32-bit number. */
const newMessageId = () => Math.floor(Math.random() * 0xffffffff) - 0x80000000;

/** A text between the driver and the office. */
@sealed
@persisted
export class EoChatMessage extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_ChatMessageSend = new QVMsgChatMessageSend(this);
  @field() readonly RM_ChatMessageRead = new QVMsgChatMessageRead(this);
  /** The driver, whoever wrote the text. */
  @field("int") OperatorId = 0;
  /** From the office to the driver. */
  @field("bool") Inbound = false;
  /** Milliseconds since 1970. */
  @field("int") MomentSent = Date.now();
  /** Both sides know the text by this number. */
  @field("int") MessageId = newMessageId();
  @field("string") ChatMessage = "";
  /** The server has the driver's text. */
  @field("bool") IsSent = false;
  /** Whoever it was meant for has read it. */
  @field("bool") IsRead = false;

  constructor() {
    super([["CompanyId", "UserId", "MomentSent", "Id"]]);
  }

  /** The server didn't want the driver's text, and is not asked again by itself. */
  get IsRefused(): boolean {
    return !this.Inbound && !this.IsSent && !this.RM_ChatMessageSend.IsDirty;
  }

  static new(fields: Partial<EoChatMessage>): EoChatMessage {
    return make(EoChatMessage, fields);
  }
}
