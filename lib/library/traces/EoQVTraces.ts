import { EntityBase } from "../../base/EntityBase";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { currentISODate } from "../../helpers/dates";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import type { EoQVPosition } from "../location/EoQVPosition";

/** A scan as the server takes it. */
export class EoQVTrace extends EntityBase {
  @field() GoodId = 0;
  @field() Moment = currentISODate();
  @field() TraceTypeId = 0;
  @field() BarcodeScanned = "";
  @field() TaskId?: number;
  @field() OperatorId?: number;
  @field() Position?: EoQVPosition;
  @field() TaskIdsConsolidated?: number[];

  static new(
    goodId: number,
    moment: string,
    traceTypeId: number,
    barcodeScanned: string,
    taskId?: number | null,
    operatorId?: number | null,
    position?: EoQVPosition | null,
    taskIdsConsolidated?: number[],
  ): EoQVTrace {
    return make(EoQVTrace, {
      GoodId: goodId,
      Moment: moment,
      TraceTypeId: traceTypeId,
      BarcodeScanned: barcodeScanned,
      TaskId: taskId || 0,
      OperatorId: operatorId ?? undefined,
      Position: position ?? undefined,
      TaskIdsConsolidated: taskIdsConsolidated,
    });
  }
}

@itemsOf(EoQVTrace)
export class EoQVTraceItems extends ItemCollectionEntityBase<EoQVTrace> {}

/** Tells the server of scans. The app sends one in each message, so that each is confirmed by itself. */
export class EoQVTraces extends QuorvaMsgEntityBase {
  @field(EoQVTraceItems) Traces = new EoQVTraceItems();
}
