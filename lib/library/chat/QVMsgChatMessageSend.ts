import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../base/Session";
import { unixTimestampToISODate } from "../../helpers/dates";
import { sealed } from "../../helpers/fieldRegistry";
import { quorvaSupportsMultiOperatorUploads } from "../../helpers/serverCapabilities";
import type { EoChatMessage } from "./EoChatMessage";
import { EoQVChatMessageSend } from "./EoQVChatMessageSend";

/** The send state of a text that the driver wrote. */
@sealed
@persisted
export class QVMsgChatMessageSend extends QuorvaRetryableMsgDefinitionBase<EoChatMessage> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Persist;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ChatMessageSend";
  }

  override getQuorvaMessage(session: Session): EoQVChatMessageSend {
    const { MomentSent, ChatMessage, OperatorId, MessageId } = this.Item;
    const takesOperator = quorvaSupportsMultiOperatorUploads(session.CompanySettings.Item.VersionKarvo);
    return EoQVChatMessageSend.new({
      MomentSent: unixTimestampToISODate(MomentSent),
      ChatMessage,
      OperatorId: takesOperator && OperatorId ? OperatorId : undefined,
      MessageId,
    });
  }
}
