import { EntityBase } from "../../base/EntityBase";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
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

  static new(fields: AllFields<EoQVTrace>): EoQVTrace {
    return make(EoQVTrace, fields);
  }
}

@itemsOf(EoQVTrace)
export class EoQVTraceItems extends ItemCollectionEntityBase<EoQVTrace> {}

/** Tells the server of scans. The app sends one in each message, so that each is confirmed by itself. */
export class EoQVTraces extends QuorvaMsgEntityBase {
  @field(EoQVTraceItems) Traces = new EoQVTraceItems();
}
