import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";

/** For whom the phone's location service records since a moment. */
@sealed
@persisted
export class EoRecordedDriver extends EntityBase {
  /** Milliseconds since 1970. */
  @field("int") Since = 0;
  @field("int") CompanyId = 0;
  @field("int") UserId = 0;
  @field("int") OperatorId = 0;
  /** How often his office wants to know where he is, in seconds; 0 for never. */
  @field("int") PositionInterval = 0;
}
