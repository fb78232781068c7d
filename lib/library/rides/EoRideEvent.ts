import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { RideEventType } from "./EoQVChangeOfRide";
import { EoRidePosition } from "./EoRidePosition";
import { QVMsgChangeOfRide } from "./QVMsgChangeOfRide";

/** One start or end of one ride, kept until the server has it. */
@sealed
@persisted
export class EoRideEvent extends CompanyBasedQVRetryableEntity {
  @field("int") OperatorId: number | null = null;
  @field("int") RideId = 0;
  /** When the odometer reading was answered, or else when the event was made; milliseconds since 1970. */
  @field("int") Moment = Date.now();
  /** 0 when no reading was given. */
  @field("double") MileageKms = 0;
  @field("int") EventType: number = RideEventType.StartOfRide;
  @field(EoRidePosition) Position?: EoRidePosition | null;
  @field() readonly RM_ChangeOfRide = new QVMsgChangeOfRide(this);

  constructor() {
    super([["CompanyId", "UserId", "Id"]]);
  }

  /** It exists only to be sent, also while its odometer reading is missing. */
  override get HasUnsentChanges(): boolean {
    return true;
  }

  static new(fields: Partial<EoRideEvent>): EoRideEvent {
    return make(EoRideEvent, fields);
  }
}
