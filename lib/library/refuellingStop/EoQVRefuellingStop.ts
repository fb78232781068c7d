/*
 * Carries one refuelling to the server, with defaults for what is always sent.
 */
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoQVPosition } from "../location/EoQVPosition";

/** Tells the server that a vehicle was refuelled. */
@sealed
export class EoQVRefuellingStop extends QuorvaMsgEntityBase {
  @field("string") Moment = "";
  @field("double") Litres = 0;
  @field("double") Amount = 0;
  @field("string") Notes = "";
  @field("int") MileageKms = 0;
  @field("int") VehicleId = 0;
  /**
   * Without a default this stays undefined unless given, and so does Position; the message then
   * lacks the key instead of naming operator 0 or an empty place.
   */
  @field("int") OperatorId?: number;
  @field(EoQVPosition) Position?: EoQVPosition;

  static new(fields: AllFields<EoQVRefuellingStop>): EoQVRefuellingStop {
    return make(EoQVRefuellingStop, fields);
  }
}
