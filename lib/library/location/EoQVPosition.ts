import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** Where something happened, as other messages carry it. */
@sealed
@persisted
export class EoQVPosition extends EntityBase {
  /** With the device's offset, whatever the name says. */
  @field("string") DateTimeUTC = "";
  @field("double") Latitude = 0;
  @field("double") Longitude = 0;
  /** The platform that took the fix. */
  @field("double") Source = 0;

  static new(fields: Partial<EoQVPosition>): EoQVPosition {
    return make(EoQVPosition, fields);
  }
}
