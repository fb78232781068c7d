import type { Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { make } from "../../helpers/make";
import type { HasPictures } from "../pictures/HasPictures";
import type { HasRides } from "../rides/HasRides";
import type { HasUsers } from "../session/user/HasUsers";
import type { HasTasks } from "../tasks/HasTasks";
import { EoQuestionnaireAnswerState } from "./EoQuestionnaireAnswerState";
import { EoStoreQuestionnaireAnswer } from "./EoStoreQuestionnaireAnswer";
import type { Undecided } from "./HasQuestionnaires";
import type { Questionnaire } from "./Questionnaire";

type AnswerSession = Session &
  Pick<HasUsers, "User"> & {
    readonly Pictures: Pick<HasPictures["Pictures"], "sendAnswers">;
    readonly Rides: Pick<HasRides["Rides"], "rideOf">;
    readonly Tasks: Pick<HasTasks["Tasks"], "byTaskId" | "whenOthersLoaded">;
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
    this.Session.Pictures.sendAnswers(response.Answers.flatMap(({ Value }) => Value));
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
      else this.remove(response);
    }
  }

  /** The app or the session ended before it was certain. A colleague may never come back to this phone. */
  readonly #settleLeftOver = () => {
    const settle = (responses: readonly EoStoreQuestionnaireAnswer[] = []) => {
      for (const one of responses) if (one.WaitsFor) this.inBackground(this.#settleAlone(one));
    };
    settle(this.Items);
    // Whether a colleague has finished his stop is in his tasks.
    const loaded = Promise.all([this.whenOthersLoaded(), this.Session.Tasks.whenOthersLoaded()]);
    void orLater(loaded.then(() => settle(this.OtherCompanyUsersItems)));
  };

  async #settleAlone(response: EoStoreQuestionnaireAnswer) {
    const { State } = this.Session;
    const isOpen = await this.#isStillOpen(response);
    if (State.IsOver) return;
    if (isOpen) this.remove(response);
    else this.#send(response);
  }

  /** A stop that the office has taken away since may have been finished: better told than lost. */
  async #isStillOpen({ WaitsFor, UserId, RideId, ActiveTaskId }: EoStoreQuestionnaireAnswer) {
    const { Rides, Tasks } = this.Session;
    if (WaitsFor === "EndOfStop") {
      return ActiveTaskId.some((taskId) => Tasks.byTaskId(taskId, true)?.IsCompleted === false);
    }
    const isOnRide = (await Rides.rideOf(UserId)) === RideId;
    return WaitsFor === "EndOfRide" ? isOnRide : !isOnRide;
  }
}
