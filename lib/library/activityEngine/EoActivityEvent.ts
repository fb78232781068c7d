import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { KVOPosition } from "../../base/KVOPosition";
import { currentISODate } from "../../helpers/dates";
import { field, sealed } from "../../helpers/fieldRegistry";
import { QVMsgActivityChanged } from "./QVMsgActivityChanged";

/** What the driver does from a moment on, until the server has it. */
@sealed
@persisted
export class EoActivityEvent extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_ActivityChanged = new QVMsgActivityChanged(this);
  @field("int") ActivityId = 0;
  /** In whole seconds; events of the same second follow each other by `OrderedBy`. */
  @field("string") Moment = currentISODate();
  /** He did it already before, since nobody knows when. */
  @field("bool") FloatingBeforeMoment = false;
  /** He chose it himself. */
  @field("bool") ExplicitChosen = false;
  @field("int") OperatorId = 0;
  /** Who drives with him; 0 for nobody. */
  @field("int") OperatorIdSecond = 0;
  @field("string") MobileDeviceCode = "";
  @field("int") OrderedBy = 0;
  /** The first event of a new shift. */
  @field("bool") ShiftBeginNew = false;
  /** 0 while no ride runs. */
  @field("int") RideId = 0;
  /** 0 while no stop is started. */
  @field("int") TaskId = 0;
  @field(KVOPosition) Position?: KVOPosition | null;

  constructor() {
    super([["CompanyId", "UserId", "OrderedBy", "Id"]]);
  }

  /** Without a moment the office could do nothing with it. */
  override get CanBePurged(): boolean {
    return this.Moment === "" || super.CanBePurged;
  }

  override set CanBePurged(value: boolean) {
    super.CanBePurged = value;
  }
}
