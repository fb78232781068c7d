import { persisted } from "../../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../../base/Session";
import type { EoQVStorePod } from "./EoQVStorePod";
import type { EoTask } from "./EoTask";
import { createStorePod } from "./storePod";
import { getTaskOperatorId, type HasTaskOperators } from "./taskOperator";

/** The send state of a task's message to the server. */
@persisted
export class QVMsgStorePod extends QuorvaRetryableMsgDefinitionBase<EoTask> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Persist;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Tasks";
  }

  override get SendBatchSize(): number {
    return 10;
  }

  /** In the name of the driver whose task it is, who may be a colleague of the one that is logged in. */
  override getQuorvaMessage(session: Session & HasTaskOperators): EoQVStorePod {
    const { VersionKarvo } = session.CompanySettings.Item;
    return createStorePod(this.Item, VersionKarvo, getTaskOperatorId(session, this.Item));
  }
}
