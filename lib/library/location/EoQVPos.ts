import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, registered, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** Tells the server where the vehicle is. What is not known is left out. */
@sealed
@registered
export class EoQVPos extends QuorvaMsgEntityBase {
  /** When the fix was taken. */
  @field() Mom?: string;
  @field() Lon?: number;
  @field() Lat?: number;
  /** Kilometres per hour. */
  @field() Spd?: number;
  /** Degrees. */
  @field() Dir?: number;
  /** The driver. */
  @field() OpId?: number;
  /** The started ride; 0 for none. */
  @field() RideId?: number;
  /** 0 only in the last position before a logoff. */
  @field() Ignition = 1;

  static new(fields: AllFields<EoQVPos>): EoQVPos {
    return make(EoQVPos, fields);
  }
}
