import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { currentISODate } from "../../helpers/dates";
import { field, sealed } from "../../helpers/fieldRegistry";
import { EoQVPosition } from "../location/EoQVPosition";
import { QVMsgRefuellingStop } from "./QVMsgRefuellingStop";

/** The driver refuelled a vehicle; kept until the server has it. */
@sealed
@persisted
export class EoRefuellingStop extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_RefuellingStop = new QVMsgRefuellingStop(this);
  @field("int") OperatorId = 0;
  @field("string") Moment = currentISODate();
  @field("int") VehicleId = -1;
  @field("double") Litres = 0;
  /** What he paid. */
  @field("double") Amount = 0;
  @field("string") Notes = "";
  @field("int") MileageKms = 0;
  /** Null when nobody knew where the vehicle was. */
  @field(EoQVPosition) Position: EoQVPosition | null = null;

  constructor() {
    super([["CompanyId", "UserId", "Id"]]);
  }
}
