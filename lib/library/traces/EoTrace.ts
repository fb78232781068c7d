import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { currentISODate } from "../../helpers/dates";
import { field } from "../../helpers/fieldRegistry";
import { EoQVPosition } from "../location/EoQVPosition";
import { QVMsgSendTrace } from "./QVMsgSendTrace";

/** One scan of a good. */
@persisted
export class EoTrace extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_SendTrace = new QVMsgSendTrace(this);
  /** -1 when the scan named no good; lower for goods that were added on this device. */
  @field("int") GoodId = 0;
  @field("string") Moment = currentISODate();
  @field("int") TraceTypeId: number | null = null;
  @field("string") BarcodeScanned = "";
  @field("int") OperatorId?: number | null;
  @field("int") TaskId?: number | null;
  /** The tasks of the stop in which the scan was made. */
  @field("int[]") TaskIdsConsolidated: number[] = [];
  @field(EoQVPosition) Position?: EoQVPosition | null;

  constructor() {
    super([["CompanyId", "UserId", "Id"]]);
  }
}
