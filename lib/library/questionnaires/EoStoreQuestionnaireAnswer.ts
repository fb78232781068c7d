import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { currentISODate } from "../../helpers/dates";
import { field, sealed } from "../../helpers/fieldRegistry";
import { EoQuestionAnswer } from "./EoQuestionAnswer";
import type { Undecided } from "./HasQuestionnaires";
import { QVMsgStoreQuestionnaireAnswer } from "./QVMsgStoreQuestionnaireAnswer";

/** What the driver answered in one questionnaire; kept until the server has it. */
@sealed
@persisted
export class EoStoreQuestionnaireAnswer extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_StoreQuestionnaireAnswer = new QVMsgStoreQuestionnaireAnswer(this);
  /** When he had answered all of it. */
  @field("string") Moment = currentISODate();
  @field("int") QuestionnaireId = 0;
  @field("string") RootQuestion = "";
  @field("int") OperatorId = 0;
  @field("int?") RideId: number | null = null;
  /** All tasks of the stop. */
  @field("int[]") ActiveTaskId: readonly number[] = [];
  @field("int") GoodId = 0;
  @field("int") TraceTypeId = 0;
  /** It goes out once this has happened; empty when nothing holds it back. */
  @field("string") WaitsFor: Undecided | "" = "";
  Answers: readonly EoQuestionAnswer[] = [];

  constructor() {
    super([["CompanyId", "UserId", "Id"]]);
  }

  /** It exists only to be sent, also while it waits. */
  override get HasUnsentChanges(): boolean {
    return true;
  }

  /** The stored form of the answers: a list of texts, each the JSON of one. */
  @field("string")
  get AnswersBlob(): string {
    return JSON.stringify(this.Answers.map((answer) => answer.toJSON()));
  }

  set AnswersBlob(blob: string) {
    if (!blob) return;
    const texts: readonly string[] = JSON.parse(blob);
    this.Answers = texts.map((text) => EntityBase.fromJSON(text, EoQuestionAnswer) as EoQuestionAnswer);
  }
}
