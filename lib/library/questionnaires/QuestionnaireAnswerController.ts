import type { Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { make } from "../../helpers/make";
import type { HasRides } from "../rides/HasRides";
import type { HasUsers } from "../session/user/HasUsers";
import type { HasStops } from "../tasks/HasStops";
import { EoQuestionnaireAnswerState } from "./EoQuestionnaireAnswerState";
import { EoStoreQuestionnaireAnswer } from "./EoStoreQuestionnaireAnswer";
import type { Undecided } from "./HasQuestionnaires";
import type { Questionnaire } from "./Questionnaire";

type AnswerSession = Session &
  Pick<HasUsers, "User"> & {
    readonly Rides: Pick<HasRides["Rides"], "currentRideId">;
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "byTaskId">;
  };

/** Takes what the driver answered to the office. */
export class QuestionnaireAnswerController extends SessionMultipleCompanyBasedQVRetryable<EoStoreQuestionnaireAnswer> {
  declare readonly Session: AnswerSession;

  constructor(session: AnswerSession) {
    super(EoQuestionnaireAnswerState, session, EoStoreQuestionnaireAnswer);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.Session.OnSessionDataLoaded.subscribeToEvent(this, this.#settleLeftOver);
  }

  /** The answers are on their way when this returns; storing and sending go on by themselves. */
  sendResponse(run: Questionnaire) {
    const { rootKey, triggerData, stateValues, questionnaireId, answers } = run;
    const response = make(EoStoreQuestionnaireAnswer, {
      RootQuestion: rootKey,
      ActiveTaskId: stateValues.currentTask?.Tasks.map(({ TaskId }) => TaskId) ?? [],
      RideId: triggerData.RideId || null,
      GoodId: triggerData.GoodId || 0,
      TraceTypeId: triggerData.TraceTypeId || 0,
      OperatorId: this.Session.User.CurrentUserOperatorId,
      QuestionnaireId: questionnaireId,
      Answers: answers,
    });
    // An answer that keeps the driver from his action is why the office asks.
    if (run.about && !run.isCancelled) this.#keep(response, run.about);
    else this.#send(response);
  }

  #send(response: EoStoreQuestionnaireAnswer) {
    response.WaitsFor = "";
    this.inBackground(this.flagDirtyAndScheduleSending(response.RM_StoreQuestionnaireAnswer));
  }

  #keep(response: EoStoreQuestionnaireAnswer, about: Undecided) {
    response.WaitsFor = about;
    this.Items.push(response);
    void orLater(this.storeItems([response]));
  }

  settle(about: Undecided, hasHappened: boolean) {
    for (const response of this.Items.filter(({ WaitsFor }) => WaitsFor === about)) {
      if (hasHappened) this.#send(response);
      else this.#drop(response);
    }
  }

  #drop(response: EoStoreQuestionnaireAnswer) {
    this.Items.splice(this.Items.indexOf(response), 1);
    void orLater(this.deleteItems([response]));
  }

  /** The app or the session ended before it was certain. */
  readonly #settleLeftOver = () => {
    for (const response of this.Items.filter(({ WaitsFor }) => WaitsFor)) {
      if (this.#isStillOpen(response)) this.#drop(response);
      else this.#send(response);
    }
  };

  /** A stop that the office has taken away since may have been finished: better told than lost. */
  #isStillOpen({ WaitsFor, RideId, ActiveTaskId }: EoStoreQuestionnaireAnswer): boolean {
    const { ConsolidatedTasks, Rides } = this.Session;
    const isOnRide = Rides.currentRideId === RideId;
    if (WaitsFor === "StartOfRide") return !isOnRide;
    if (WaitsFor === "EndOfRide") return isOnRide;
    return ActiveTaskId.some((taskId) => ConsolidatedTasks.byTaskId(taskId)?.IsCompleted === false);
  }
}
