/*
 * Turns one trace into its message to the server and tells the send queue how to treat it. The
 * queue works with the subject, the batch size and the action after sending; the content is read
 * from the trace when the message is asked for.
 */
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
  /**
   * A trace has done its work once it is delivered, so it isn't kept.
   */
  override get PostSendAction(): PostItemSendAction {
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Traces";
  }

  /** The good: for the office the last result that arrives is the one that counts. */
  override get Subject(): number | string {
    // Scans that name no good share the id -1, so the barcode has to tell them apart: good 7 gives
    // 7, but -1 with "X" gives "X".
    const { BarcodeScanned, GoodId } = this.Item;
    return GoodId > 0 ? GoodId : BarcodeScanned;
  }

  override get SendBatchSize(): number {
    return 20;
  }

  override getQuorvaMessage(session: Session): EoQVTraces {
    const { TraceTypeId, TaskId, OperatorId, Position } = this.Item;
    const { GoodId, Moment, BarcodeScanned, TaskIdsConsolidated } = this.Item;
    // For an older server both fields stay undefined and so don't appear in the JSON.
    const takesLocation = quorvaSupportsScanLocationData(session.CompanySettings.Item.VersionKarvo);
    const message = new EoQVTraces();
    message.Traces.Items = [
      EoQVTrace.new({
        GoodId,
        Moment,
        TraceTypeId: TraceTypeId ?? 0,
        BarcodeScanned,
        TaskId: TaskId ?? 0,
        OperatorId: takesLocation ? (OperatorId ?? undefined) : undefined,
        Position: takesLocation ? (Position ?? undefined) : undefined,
        TaskIdsConsolidated,
      }),
    ];
    return message;
  }
}
