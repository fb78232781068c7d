import { quorvaEntity } from "../../base/entityRegistry";
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A chat text on its way, from the driver or from the office. */
@sealed
@quorvaEntity
export class EoQVChatMessageSend extends QuorvaMsgEntityBase {
  /** Both sides know the text by this number. */
  @field("int") MessageId = 0;
  @field("string") MomentSent = "";
  @field("string") ChatMessage = "";
  @field("int") OperatorId?: number = 0;

  static new(fields: AllFields<EoQVChatMessageSend>): EoQVChatMessageSend {
    return make(EoQVChatMessageSend, fields);
  }
}
