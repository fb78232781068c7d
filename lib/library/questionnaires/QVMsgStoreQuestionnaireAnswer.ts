/*
 * Tells the base class what to send for one stored record of answers, under which key its unsent
 * state counts, and what becomes of it afterwards.
 */
import { persisted } from "../../base/entityRegistry";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "../../base/Session";
import { sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoQuestionItems } from "./EoQuestionAnswer";
import { EoQVStoreQuestionnaireAnswer } from "./EoQVStoreQuestionnaireAnswer";
import type { EoStoreQuestionnaireAnswer } from "./EoStoreQuestionnaireAnswer";

/** The send state of a questionnaire's answers. */
@sealed
@persisted
export class QVMsgStoreQuestionnaireAnswer extends QuorvaRetryableMsgDefinitionBase<EoStoreQuestionnaireAnswer> {
  override get PostSendAction(): PostItemSendAction {
    // The record exists just to be sent, so it has no further use on the device once that is done.
    return PostItemSendAction.Delete;
  }

  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Questionnaire";
  }

  override getQuorvaMessage(): EoQVStoreQuestionnaireAnswer {
    const { QuestionnaireId, RootQuestion, Moment, OperatorId, RideId } = this.Item;
    const { ActiveTaskId, GoodId, TraceTypeId, Answers } = this.Item;
    // The list of answers travels inside an object with Items. WaitsFor stays behind, as it
    // matters on the device alone.
    return EoQVStoreQuestionnaireAnswer.new({
      QuestionnaireId,
      RootQuestion,
      Moment,
      OperatorId,
      RideId,
      ActiveTaskId,
      GoodId,
      TraceTypeId,
      Answers: make(EoQuestionItems, { Items: Answers }),
    });
  }
}
