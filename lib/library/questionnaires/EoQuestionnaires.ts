import { CompanyBasedEntity } from "../../base/CompanyBasedEntity";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";

/** All questionnaires of a company, as the office defined them. */
@sealed
@persisted
export class EoQuestionnaires extends CompanyBasedEntity {
  /** Which set it is; -1 for none. */
  @field("int") QuestionnaireId = -1;
  /** The JSON text of a list of questions. */
  @field("string") Questionnaires = "[]";

  constructor() {
    super([["CompanyId"]]);
  }
}
