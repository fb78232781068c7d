/*
 * Holds the name and phone number of a task's client as persisted fields.
 */
import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";

@persisted
export class EoTaskClient extends EntityBase {
  @field("string") Name = "";
  @field("string") Phone = "";
}
