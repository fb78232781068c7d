import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "../../base/Session";
import { sealed } from "../../helpers/fieldRegistry";
import type { EoChatMessage } from "./EoChatMessage";
import { EoQVChatMessageRead } from "./EoQVChatMessageRead";

/** The send state of the news that the driver has read a text of the office. */
@sealed
@persisted
export class QVMsgChatMessageRead extends QuorvaRetryableMsgDefinitionBase<EoChatMessage> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Persist;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ChatMessageRead";
  }

  override getQuorvaMessage(): EoQVChatMessageRead {
    return EoQVChatMessageRead.new({ MessageId: this.Item.MessageId });
  }
}
