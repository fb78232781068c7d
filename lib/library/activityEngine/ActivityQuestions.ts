import type { HasCompanySettings, HasLog } from "../../base/Session";
import { orLater } from "../../base/UnstoredRecords";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { ActivityEngineController } from "./ActivityEngineController";
import { unknownActivity } from "./periods";
import type { CurrentQuestion, PreviousQuestion, Shift } from "./Shift";

type Engine = Pick<
  ActivityEngineController,
  | "cancelTimer"
  | "OnCancelCurrentNotificationQuery"
  | "OnQueryCurrentActivity"
  | "OnQueryPreviousActivity"
  | "persistState"
  | "rescheduleTimerInSession"
  | "setCurrentActivityAnswer"
  | "setPreviousActivity"
> & { readonly Session: HasLog & HasCompanySettings<EoCompanySettings> };

const timer = "fireOnQueryCurrentActivity";

/**
 * Asks the driver what nobody else can know, one question at a time. What he has yet to answer is asked again after a
 * restart; an answer that comes when the question has been taken back counts for nothing.
 */
export class ActivityQuestions {
  #open?: object;

  constructor(
    private readonly engine: Engine,
    private readonly shift: Shift,
  ) {}

  /** The answer, or nothing when nobody waits for it any more. The question counts as open until what he says is taken in. */
  async ask<Answer>(
    raise: () => Promise<Answer | undefined>,
    stored?: Parameters<Shift["beginQuestion"]>[0],
  ): Promise<Answer | undefined> {
    const question = {};
    this.#open = question;
    this.shift.beginQuestion(stored);
    void orLater(this.engine.persistState());
    const answer = await raise();
    return this.#open === question ? answer : undefined;
  }

  /** Takes back whatever the driver has yet to answer. */
  cancel() {
    this.#open = undefined;
    this.shift.endQuestions();
    void orLater(this.engine.persistState());
    this.engine.cancelTimer(timer);
    this.engine.OnCancelCurrentNotificationQuery.triggerEvent();
  }

  /** After a restart, unless there is something newer to ask. */
  resume() {
    if (this.#open) return;
    const { openCurrent, openPrevious } = this.shift;
    this.shift.endQuestions();
    if (openPrevious) void this.askPrevious(openPrevious);
    else if (openCurrent) void this.#askCurrent(...openCurrent);
    else this.askWhenUnknown();
  }

  /** What he did between two moments, and then what he does now, if that isn't known either. */
  async askPrevious(previous: PreviousQuestion, asksAtOnce = false) {
    const { engine } = this;
    const raise = () => engine.OnQueryPreviousActivity.triggerEvent(...previous);
    const activityId = await this.ask(raise, { previous });
    if (activityId === undefined) return;
    engine.setPreviousActivity(activityId, previous[0]);
    this.askWhenUnknown(asksAtOnce);
  }

  /** What he does since the running period began, unless that is known. Unasked he has a while to begin something. */
  askWhenUnknown(asksAtOnce = false) {
    const { isWaitingForAnswer, running } = this.shift;
    if (running.activityId !== unknownActivity || isWaitingForAnswer) return;
    const { ActivitiesDriveTimeout } = this.engine.Session.CompanySettings.Item;
    const patience = asksAtOnce ? 0 : ActivitiesDriveTimeout * 1000;
    const rest = running.moment + patience - Date.now();
    if (rest > 0) this.engine.rescheduleTimerInSession(timer, rest, () => this.askCurrent(false));
    else this.askCurrent(false);
  }

  /** `isExpected`: he waits for the question. */
  askCurrent(isExpected: boolean) {
    void this.#askCurrent(this.shift.running.moment, this.shift.isUnasked, isExpected);
  }

  async #askCurrent(...current: CurrentQuestion) {
    const { engine } = this;
    const answer = await this.ask(() => engine.OnQueryCurrentActivity.triggerEvent(...current), { current });
    if (answer) engine.setCurrentActivityAnswer(...answer);
  }
}
