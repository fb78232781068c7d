import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";
import { unsetDate } from "../../../helpers/unsetDate";
import { EoTaskPosition } from "./EoTaskPosition";

/** The completion form: when the work was done, who signed for it and what the driver remarked. */
@persisted
export class EoTaskCompletion extends EntityBase {
  @field("string") Comment = "";
  @field("string") DateTimeEnd = unsetDate;
  @field("string") Name = "";
  /** The drawing in the signature text format. */
  @field("string") Signature = "";
  @field("string") DateTimeBegin = unsetDate;
  /** null is stored; without any value the server's message leaves it out. */
  @field(EoTaskPosition) Position?: EoTaskPosition | null = null;
  @field("int") ProblemstatusId = -1;
  @field("string") ReferenceOur = "";
}

/** What the driver fills in for a whole stop. Whatever tells his entries from the office's goes through this list. */
export const formFields = ["Name", "Comment", "Signature"] as const;

/** Also the reference, of which each task has its own. */
export type FormField = (typeof formFields)[number] | "ReferenceOur";
