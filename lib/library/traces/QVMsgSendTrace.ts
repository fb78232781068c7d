import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey, Session } from "../../base/Session";
import { quorvaSupportsScanLocationData } from "../../helpers/serverCapabilities";
import { EoQVTrace, EoQVTraces } from "./EoQVTraces";
import type { EoTrace } from "./EoTrace";

/** The send state of a trace's message to the server. */
@persisted
export class QVMsgSendTrace extends QuorvaRetryableMsgDefinitionBase<EoTrace> {
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Traces";
  }

  /** The good: for the office the last result that arrives is the one that counts. */
  override get Subject(): number | string {
    const { BarcodeScanned, GoodId } = this.Item;
    return GoodId > 0 ? GoodId : BarcodeScanned;
  }

  override get SendBatchSize(): number {
    return 20;
  }

  override getQuorvaMessage(session: Session): EoQVTraces {
    const trace = this.Item;
    const takesLocation = quorvaSupportsScanLocationData(session.CompanySettings.Item.VersionKarvo);
    const message = new EoQVTraces();
    message.Traces.Items = [
      EoQVTrace.new(
        trace.GoodId,
        trace.Moment,
        trace.TraceTypeId ?? 0,
        trace.BarcodeScanned,
        trace.TaskId,
        takesLocation ? trace.OperatorId : undefined,
        takesLocation ? trace.Position : undefined,
        trace.TaskIdsConsolidated,
      ),
    ];
    return message;
  }
}
