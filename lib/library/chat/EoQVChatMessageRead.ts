import { quorvaEntity } from "../../base/entityRegistry";
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** The other side has read the chat text of this number. */
@sealed
@quorvaEntity
export class EoQVChatMessageRead extends QuorvaMsgEntityBase {
  @field("int") MessageId = 0;

  static new(fields: AllFields<EoQVChatMessageRead>): EoQVChatMessageRead {
    return make(EoQVChatMessageRead, fields);
  }
}
