import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";

@sealed
export class EoQVResponseQuestionnaires extends QuorvaMsgEntityBase {
  @field("int") QuestionnaireId = -1;
  @field("string") Questionnaires = "[]";
  /** Some servers leave it out when all went well. */
  @field("string") Success = "irSuccess";
}
