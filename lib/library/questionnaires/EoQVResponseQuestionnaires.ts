import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";

type Answer = Readonly<Partial<Record<"Success" | "QuestionnaireId" | "Questionnaires", unknown>>>;

@sealed
export class EoQVResponseQuestionnaires extends QuorvaMsgEntityBase {
  /** Questions that can't be read would take away those that the driver has. */
  static accepts({ Success = "irSuccess", QuestionnaireId, Questionnaires }: Answer): boolean {
    if (Success !== "irSuccess") return true;
    return Number.isInteger(Number(QuestionnaireId ?? Number.NaN)) && canBeRead(Questionnaires);
  }

  @field("int") QuestionnaireId = -1;
  @field("string") Questionnaires = "[]";
  /** Some servers leave it out when all went well. */
  @field("string") Success = "irSuccess";
}

function canBeRead(definitions: unknown): boolean {
  try {
    return typeof definitions === "string" && Array.isArray(JSON.parse(definitions));
  } catch {
    return false;
  }
}
