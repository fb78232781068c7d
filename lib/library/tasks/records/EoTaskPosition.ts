/*
 * Turns a location fix into a persisted record, with the time as an ISO date and the code of the
 * platform beside it.
 */
import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { unixTimestampToISODate } from "../../../helpers/dates";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";
import { platformIDCode } from "../../../helpers/platform";
import { unsetDate } from "../../../helpers/unsetDate";

/** Where the phone was when the driver completed the task. */
@persisted
export class EoTaskPosition extends EntityBase {
  /**
   * Zero is also a real coordinate, so two zeros alone don't tell that there was no fix.
   */
  @field("double") Longitude = 0;
  @field("double") Latitude = 0;
  @field("string") DateTimeUTC = unsetDate;
  /** The platform that took the fix. */
  @field("double") Source = 0;

  /**
   * Source is read from the running platform, not from the fix, so this has to run on the phone
   * that took it.
   */
  static new(fix: { longitude: number; latitude: number; timestamp: number }): EoTaskPosition {
    return make(EoTaskPosition, {
      Longitude: fix.longitude,
      Latitude: fix.latitude,
      DateTimeUTC: unixTimestampToISODate(fix.timestamp),
      Source: platformIDCode(),
    });
  }
}
