import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";
import { QVMsgPosition } from "./QVMsgPosition";

/** A position of the vehicle on its way to the server. */
@sealed
@persisted
export class EoStorePosition extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_Position = new QVMsgPosition(this);
  /** The driver at that moment. */
  @field("int") OperatorId = 0;
  /** When the fix was taken. */
  @field("string") Mom = "";
  @field("double") Lon = 0;
  @field("double") Lat = 0;
  /** Kilometres per hour. */
  @field("double") Spd: number | null = 0;
  /** Degrees. */
  @field("double") Dir: number | null = 0;
  /** The ride that ran at that moment. */
  @field("int") RideId: number | null = 0;
  /** 0 only in the last position before a logoff. */
  @field("int") Ignition = 1;

  constructor() {
    super([["CompanyId", "UserId", "Id"]]);
  }
}
