import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { make } from "../../helpers/make";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { HasUsers } from "../session/user/HasUsers";
import { EoQuestionnaireAnswerState } from "./EoQuestionnaireAnswerState";
import { EoStoreQuestionnaireAnswer } from "./EoStoreQuestionnaireAnswer";
import type { Questionnaire } from "./Questionnaire";

type AnswerSession = Session & HasCompanySettings<EoCompanySettings> & Pick<HasUsers, "User">;

/** Takes what the driver answered to the office. */
export class QuestionnaireAnswerController extends SessionMultipleCompanyBasedQVRetryable<EoStoreQuestionnaireAnswer> {
  declare readonly Session: AnswerSession;

  constructor(session: AnswerSession) {
    super(EoQuestionnaireAnswerState, session, EoStoreQuestionnaireAnswer);
  }

  /** The answers are on their way when this returns; storing and sending go on by themselves. */
  sendResponse({ rootKey, triggerData, stateValues, answers }: Questionnaire) {
    const { User, CompanySettings } = this.Session;
    const response = make(EoStoreQuestionnaireAnswer, {
      RootQuestion: rootKey,
      ActiveTaskId: stateValues.currentTask?.Tasks.map(({ TaskId }) => TaskId) ?? [],
      RideId: triggerData.RideId || null,
      GoodId: triggerData.GoodId || 0,
      TraceTypeId: triggerData.TraceTypeId || 0,
      OperatorId: User.CurrentUserOperatorId,
      QuestionnaireId: CompanySettings.Item.QuestionnaireId,
      Answers: answers,
    });
    this.inBackground(this.flagDirtyAndScheduleSending(response.RM_StoreQuestionnaireAnswer));
  }
}
