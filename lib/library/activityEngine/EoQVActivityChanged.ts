/*
 * Defines the message in which an activity event travels to the server. It is filled in one go
 * from plain values, and the driver's place is a small object of its own that also names the kind
 * of device it came from.
 */
import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import type { PositionSource } from "../rides/EoRidePosition";

/** A browser counts as Android. */
export type ActivityChangedPositionSource = Exclude<PositionSource, PositionSource.POSITION_SOURCE_UNKNOWN>;

export interface ActivityPosition {
  readonly Longitude: number;
  readonly Latitude: number;
  readonly Source: ActivityChangedPositionSource;
  readonly DateTimeUTC: string;
}

/** Tells the server what the driver does from a moment on. */
@sealed
export class EoQVActivityChanged extends QuorvaMsgEntityBase {
  @field() ActivityId = 0;
  /**
   * ISO text with the offset of its time zone, such as 2021-10-04T08:00:00+01:00.
   */
  @field() Moment = "";
  @field() FloatingBeforeMoment = false;
  @field() ExplicitChosen = false;
  @field() OperatorId = 0;
  @field() OperatorIdSecond?: number;
  @field() MobileDeviceCode = "";
  @field() OrderedBy = 0;
  @field() ShiftBeginNew = false;
  @field("int") RideId = 0;
  @field("int") TaskId = 0;
  /**
   * Undefined where the event has no place.
   */
  @field() Position?: ActivityPosition;

  static new(fields: AllFields<EoQVActivityChanged>): EoQVActivityChanged {
    return make(EoQVActivityChanged, fields);
  }
}
