import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityQuestions } from "./ActivityQuestions";
import { toActivityEvent } from "./activityRecords";
import type { ContinueShiftAnswer } from "./EventTypes";
import type { PeriodRegister } from "./PeriodRegister";
import { noActivity } from "./periods";
import { isPasswordOf } from "./secondDriver";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "checkRunState"
  | "fireOnActivityEngineIsReceivingEvents"
  | "fireOnDrivingDumbDetected"
  | "fireOnStoppedDumbDetected"
  | "log"
  | "OnQueryContinueShift"
  | "OnQueryContinueShiftLastActivity"
  | "OnQuerySecondOperator"
  | "PersistedState"
  | "queueEvents"
  | "Session"
>;

/** Asks the driver how his shift begins. Until he has answered, nothing is registered. */
export class ShiftStart {
  constructor(
    private readonly engine: Engine,
    private readonly register: PeriodRegister,
    private readonly questions: ActivityQuestions,
  ) {}

  /** Ends where he doesn't answer, and where nobody waits for his answers any more. */
  async begin(): Promise<void> {
    const { CompanySettings, Operators } = this.engine.Session;
    const mayHaveCompany =
      CompanySettings.Item.ActivitiesRegisterSecondOperator && Operators.Items.length > 1;
    if (mayHaveCompany && !(await this.#findSecondDriver())) return;
    const answer = await this.#askWhetherHeContinues();
    if (answer === "NewShift") this.#beginNewShift();
    if (answer === "ContinueShift") await this.#continueShift();
  }

  /** Answers whether it is known who drives with him. */
  async #findSecondDriver(): Promise<boolean> {
    const { engine } = this;
    for (let hasFailed = false; ; hasFailed = true) {
      const answer = await this.questions.ask(() => engine.OnQuerySecondOperator.triggerEvent(hasFailed));
      if (!answer) return false;
      const { operatorId, password } = answer;
      traceStep("setActivitiesSecondOperator", operatorId);
      const operator = operatorId > 0 ? engine.Session.Operators.LookupOperator(operatorId) : undefined;
      if (operator && !isPasswordOf(operator, password)) continue;
      engine.PersistedState.OperatorIdSecond = operator?.OperatorId ?? 0;
      const what = operator ? `selected second driver: #${operatorId}` : "as SKIPPED second driver";
      engine.log(`[R003] User ${what}, now asking operator to continue or start new shift`);
      return true;
    }
  }

  async #askWhetherHeContinues(): Promise<ContinueShiftAnswer | undefined> {
    const { engine } = this;
    const { ActivitiesLogonNewShiftMode } = engine.Session.CompanySettings.Item;
    traceStep("fireOnQueryContinueShift", ActivitiesLogonNewShiftMode);
    return this.questions.ask(async () => {
      const answer = await engine.OnQueryContinueShift.triggerEvent(ActivitiesLogonNewShiftMode);
      // Also where nothing can be registered by now: it says what he wants to do.
      if (answer === "PlanningMode") await this.#onlyReview();
      return answer;
    });
  }

  async #onlyReview() {
    const { engine } = this;
    engine.log("[R004, R005] Operator chooses review-planning mode");
    await engine.Session.setNewOperationMode(true);
    engine.checkRunState();
  }

  #beginNewShift() {
    const { engine } = this;
    engine.log("[R004] User selected NEW SHIFT");
    engine.PersistedState.ShiftBeginNew = true;
    this.#beginWork();
  }

  async #continueShift() {
    const { engine } = this;
    const { PersistedState: state, Session } = engine;
    const moment = Date.now();
    engine.log("[R005] User selected CONTINUE SHIFT, now asking last activity question");
    traceStep("fireQueryContinueShiftLastActivity", moment);
    const activityId = await this.questions.ask(() =>
      engine.OnQueryContinueShiftLastActivity.triggerEvent(moment),
    );
    if (activityId === undefined) return;
    const name = Session.Activities.getActivityName(activityId);
    engine.log(`[R006] User answered continue shift last activity question: #${activityId}, ${name}`);
    const event = toActivityEvent(Session, state, { activityId, isExplicit: true, moment });
    event.FloatingBeforeMoment = true;
    engine.log("[R069] Creating/sending continue shift previous activity block -->", event);
    engine.queueEvents([event]);
    Object.assign(state, { CurrentActivityId: activityId, CurrentExplicit: true });
    this.#beginWork();
  }

  /** In the same turn as the answer: after a restart he is either asked again or works. */
  #beginWork() {
    const { engine, questions } = this;
    const { PersistedState: state, Session } = engine;
    const { Location } = Session;
    const moment = Date.now();
    questions.cancel();
    const stretches = [[moment, Session.Rides.currentRideId ?? 0]];
    Object.assign(state, { CurrentMoment: moment, ReceivingEvents: true, Stretches: stretches });
    engine.fireOnActivityEngineIsReceivingEvents();
    const isDriving = Location.DrivingDumb || Location.DrivingSmartState === "DRIVING";
    engine.log(
      `[R008] Operator ${isDriving ? "IS" : "is"} currently ${isDriving ? "" : "NOT "}driving`,
      state,
    );
    Location.setStopMoment(moment);
    if (isDriving) {
      const { ActivitiesDriveId } = Session.CompanySettings.Item;
      engine.fireOnDrivingDumbDetected(true);
      this.register.change({ activityId: ActivitiesDriveId, isExplicit: false, moment });
    } else {
      engine.fireOnStoppedDumbDetected();
      // A logoff before his answer ends the shift.
      state.CurrentActivityId = noActivity;
      questions.askCurrent(true);
    }
  }
}
