import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";

/** How fast the vehicle was at one moment. */
@sealed
@persisted
export class Speed extends EntityBase {
  /** Milliseconds since 1970. */
  @field("int") Moment: number;
  /** Whole kilometres per hour. */
  @field("float") Speed: number;

  constructor(moment = 0, speedInKmh = 0) {
    super();
    this.Moment = moment;
    this.Speed = speedInKmh;
  }
}
