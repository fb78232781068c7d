import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../base/Session";
import type { EoQVStorePod } from "./EoQVStorePod";
import type { EoTask } from "./EoTask";
import { createStorePod } from "./storePod";

/** What a task's message needs to know of the session. */
export interface StorePodSession extends Session {
  readonly User: Session["User"] & { readonly CurrentUserOperatorId: number };
}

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

  override getQuorvaMessage(session: StorePodSession): EoQVStorePod {
    return createStorePod(
      this.Item,
      session.CompanySettings.Item.VersionKarvo,
      session.User.CurrentUserOperatorId,
    );
  }
}
