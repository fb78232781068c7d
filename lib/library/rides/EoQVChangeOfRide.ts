/*
 * Gives the start or end of a ride the shape in which it goes to the server, with `new` as the way
 * to fill it.
 */
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoRidePosition } from "./EoRidePosition";

export enum RideEventType {
  StartOfRide = 100,
  EndOfRide = 200,
}

/** Tells the server that a ride started or ended. */
@sealed
export class EoQVChangeOfRide extends QuorvaMsgEntityBase {
  /**
   * Undefined rather than null when there is none to send, which keeps the key out of the JSON.
   */
  @field("int") OperatorId?: number;
  @field("double") MileageKms = 0;
  @field("string") Moment = "";
  @field("int") RideId = 0;
  @field("int") EventType: number = RideEventType.StartOfRide;
  @field(EoRidePosition) Position?: EoRidePosition | null;

  static new(fields: AllFields<EoQVChangeOfRide>): EoQVChangeOfRide {
    return make(EoQVChangeOfRide, fields);
  }
}
