/*
 * Puts up to three questions to the driver, one after another: who drives with him, whether he
 * continues or begins anew, and, where he continues, what he did last. Each goes through the
 * shared question queue object and its answer decides whether the next is asked. The outcome is a
 * single value for the caller, with the companion and, for a continued shift, the first period.
 * Nothing is kept here between calls, so an abandoned round leaves no half answer behind.
 */
import { isPasswordOf } from "../lookupTables/operatorDigest";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityQuestions } from "./ActivityQuestions";
import type { ContinueShiftAnswer } from "./EventTypes";
import type { Period } from "./Period";
import type { Beginning } from "./Shift";
import { reportQuestion, traceShift, traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "checkRunState"
  | "log"
  | "OnQueryContinueShift"
  | "OnQueryContinueShiftLastActivity"
  | "OnQuerySecondOperator"
  | "Session"
>;

/** Asks the driver how his shift begins. Until he has answered, nothing is registered. */
export class ShiftStart {
  constructor(
    private readonly engine: Engine,
    private readonly questions: ActivityQuestions,
  ) {}

  /** Nothing where he doesn't begin to work, or where nobody waits for his answers any more. */
  async ask(): Promise<Beginning | undefined> {
    const { CompanySettings, Operators } = this.engine.Session;
    const mayHaveCompany =
      CompanySettings.Item.ActivitiesRegisterSecondOperator && Operators.Items.length > 1;
    const companionId = mayHaveCompany ? await this.#findSecondDriver() : 0;
    // Compared with undefined, as 0 is a full answer: he drives alone, and the next question
    // follows.
    if (companionId === undefined) return undefined;
    const answer = await this.#askWhetherHeContinues();
    traceShift("setActivitiesContinueShift", answer);
    const doesContinue = answer === "ContinueShift";
    if (doesContinue || answer === "NewShift") traceStep("setActivitiesContinueShift", doesContinue);
    if (answer === "NewShift") {
      this.engine.log("[R004] User selected NEW SHIFT");
      return { companionId };
    }
    const last = answer === "ContinueShift" ? await this.#askForLastActivity() : undefined;
    // Planning mode and a missing answer both leave `last` undefined, so no beginning comes out of
    // them.
    return last && { companionId, last };
  }

  /** Who drives with him, 0 for nobody; nothing where he hasn't said it. */
  async #findSecondDriver(): Promise<number | undefined> {
    const { engine } = this;
    // Only a wrong password comes round again, and `hasFailed` is then true, so that the question
    // can tell a retry from the first attempt. There is no limit to the attempts; giving no answer
    // ends them.
    for (let hasFailed = false; ; hasFailed = true) {
      const answer = await this.questions.ask(() => engine.OnQuerySecondOperator.triggerEvent(hasFailed));
      if (!answer) return undefined;
      const { operatorId, password } = answer;
      traceStep("setActivitiesSecondOperator", operatorId);
      // An id of 0 or less is not looked up and counts as skipped, which needs no password.
      const operator = operatorId > 0 ? engine.Session.Operators.LookupOperator(operatorId) : undefined;
      if (operator && !isPasswordOf(operator, password)) continue;
      const what = operator ? `selected second driver: #${operatorId}` : "as SKIPPED second driver";
      engine.log(`[R003] User ${what}, now asking operator to continue or start new shift`);
      return operator?.OperatorId ?? 0;
    }
  }

  async #askWhetherHeContinues(): Promise<ContinueShiftAnswer | undefined> {
    const { engine } = this;
    const { ActivitiesLogonNewShiftMode } = engine.Session.CompanySettings.Item;
    traceStep("fireOnQueryContinueShift", ActivitiesLogonNewShiftMode);
    traceShift("startOrContinueShift", ActivitiesLogonNewShiftMode);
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
    // Awaited, so that the run state is checked only once the change of mode is through.
    await engine.Session.setNewOperationMode(true);
    engine.checkRunState();
  }

  async #askForLastActivity(): Promise<Period | undefined> {
    const { engine } = this;
    // Taken once, before he is asked: if the question comes at 08:00 and he answers at 08:03, the
    // period still begins at 08:00.
    const moment = Date.now();
    engine.log("[R005] User selected CONTINUE SHIFT, now asking last activity question");
    traceStep("fireQueryContinueShiftLastActivity", moment);
    traceShift("fireQueryContinueShiftLastActivity", moment);
    reportQuestion(engine.Session, "fireQueryContinueShiftLastActivity");
    const activityId = await this.questions.ask(() =>
      engine.OnQueryContinueShiftLastActivity.triggerEvent(moment),
    );
    traceShift("setContinueShiftLastActivity", activityId);
    // Only undefined means no answer; an id of 0 would be kept as an activity.
    if (activityId === undefined) return undefined;
    traceStep("setContinueShiftLastActivity", activityId);
    const name = engine.Session.Activities.getActivityName(activityId);
    engine.log(`[R006] User answered continue shift last activity question: #${activityId}, ${name}`);
    return { activityId, isExplicit: true, moment };
  }
}
