import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field } from "../../helpers/fieldRegistry";
import { unsetDate } from "../../helpers/unsetDate";

/** The time window that the office planned. */
@persisted
export class EoTaskPlanned extends EntityBase {
  @field("string") DateTimeBegin = unsetDate;
  @field("string") DateTimeEnd = unsetDate;

  static new(begin = unsetDate, end = unsetDate): EoTaskPlanned {
    return Object.assign(new EoTaskPlanned(), { DateTimeBegin: begin, DateTimeEnd: end });
  }
}
