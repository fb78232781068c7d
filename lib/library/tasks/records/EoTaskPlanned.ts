/*
 * Holds a planned begin and end as strings, both of which start as the shared unset date.
 */
import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";
import { unsetDate } from "../../../helpers/unsetDate";

/** The time window that the office planned. */
@persisted
export class EoTaskPlanned extends EntityBase {
  /**
   * A reader has to check for the unset date, not for null, to learn that nothing was planned.
   */
  @field("string") DateTimeBegin = unsetDate;
  @field("string") DateTimeEnd = unsetDate;

  static new(fields: Partial<EoTaskPlanned>): EoTaskPlanned {
    return make(EoTaskPlanned, fields);
  }
}
