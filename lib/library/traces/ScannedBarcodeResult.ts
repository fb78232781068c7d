import { persisted } from "../../base/entityRegistry";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { change } from "../../helpers/make";

export type ScannedBarcode = Pick<
  ScannedBarcodeResult,
  "BarcodeScanned" | "SubTaskId" | "TaskIdsConsolidated" | "GoodId" | "TraceTypeId" | "IsNewTrace"
>;

/** The last scan on the goods page, as long as the driver can still change its result. */
@persisted
export class ScannedBarcodeResult extends PersistedEntityBase {
  @field("string") BarcodeScanned = "";
  /** The task of the stop that holds the good. */
  @field("int") SubTaskId = 0;
  @field("int[]") TaskIdsConsolidated?: number[];
  @field("int") GoodId = 0;
  /** Only a value above 0 ever becomes a trace. */
  @field("int") TraceTypeId = -1;
  /** The good had no result that counts for the task before this scan. */
  @field("bool") IsNewTrace = false;

  constructor(scan?: ScannedBarcode) {
    super();
    if (!scan) return;
    const { BarcodeScanned, SubTaskId, TaskIdsConsolidated, GoodId, TraceTypeId, IsNewTrace } = scan;
    change<ScannedBarcode>(this, {
      BarcodeScanned,
      SubTaskId,
      TaskIdsConsolidated,
      GoodId,
      TraceTypeId,
      IsNewTrace,
    });
  }
}
