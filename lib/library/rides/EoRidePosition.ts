import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** What took a position. Other kinds of device have further numbers. */
export enum PositionSource {
  POSITION_SOURCE_UNKNOWN = 0,
  POSITION_SOURCE_PHONE_APP_ANDROID = 1,
  POSITION_SOURCE_PHONE_APP_IOS = 2,
}

/** Where the vehicle was when a ride started or ended. */
@sealed
@persisted
export class EoRidePosition extends EntityBase {
  /** Unlike the other dates it is written as HTTP does it: "Mon, 04 Oct 2021 06:14:58 GMT". */
  @field("string") DateTimeUTC = "";
  @field("double") Latitude = 0;
  @field("double") Longitude = 0;
  @field("int") Source: number = PositionSource.POSITION_SOURCE_UNKNOWN;

  static new(
    fix: { longitude: number; latitude: number; timestamp: number },
    source: number,
  ): EoRidePosition {
    return make(EoRidePosition, {
      DateTimeUTC: new Date(fix.timestamp).toUTCString(),
      Latitude: fix.latitude,
      Longitude: fix.longitude,
      Source: source,
    });
  }
}
