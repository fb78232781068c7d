import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";

/** Who was logged in since a moment, with or without the phone's location service noticing; without a user nobody. */
@sealed
@persisted
export class EoRecordedDriver extends EntityBase {
  /** Milliseconds since 1970. */
  @field("int") Since = 0;
  @field("int") CompanyId = 0;
  @field("int") UserId = 0;
  @field("int") OperatorId = 0;
  /** How often the app tells his office where he is, in seconds; 0 for never. */
  @field("int") PositionInterval = 0;
  /** The service tells the office in the app's place. Positions that it still has after his logoff couldn't be sent. */
  @field("bool") IsSentByService = false;
  /** Until when the app has taken over such positions; milliseconds since 1970. */
  @field("int") TakenUntil = 0;
}
