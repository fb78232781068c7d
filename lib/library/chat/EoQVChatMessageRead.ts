import { quorvaEntity } from "../../base/entityRegistry";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** The other side has read the chat text of this number. */
@sealed
@quorvaEntity
export class EoQVChatMessageRead extends QuorvaMsgEntityBase {
  @field("int") MessageId = 0;

  static new(messageId: number): EoQVChatMessageRead {
    return make(EoQVChatMessageRead, { MessageId: messageId });
  }
}
