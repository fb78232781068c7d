import type { HasCompanySettings, HasLife, HasLog } from "../../base/Session";
import { orLater } from "../../base/UnstoredRecords";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { CurrentQuestion, PreviousQuestion, Shift } from "./Shift";
import { reportQuestion } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "cancelTimer"
  | "isOperational"
  | "log"
  | "OnCancelCurrentNotificationQuery"
  | "OnQueryCurrentActivity"
  | "OnQueryPreviousActivity"
  | "persistState"
  | "rescheduleTimerInSession"
  | "setCurrentActivityAnswer"
  | "setPreviousActivity"
> & {
  readonly Session: HasLog &
    Pick<HasLife, "LogoffPending"> &
    HasCompanySettings<EoCompanySettings> & { readonly RestoringSession: boolean };
};

const timer = "fireOnQueryCurrentActivity";

/**
 * Asks the driver what nobody else can know, one question at a time and the oldest first. An answer that comes when the
 * question has been taken back counts for nothing.
 */
export class ActivityQuestions {
  #open?: { readonly about: string };
  /** What may still answer them is on its way. */
  #awaited = 0;

  constructor(
    private readonly engine: Engine,
    private readonly shift: Shift,
  ) {}

  /** The answer, or nothing when nobody waits for it any more. */
  async ask<Answer>(
    raise: () => Promise<Answer | undefined>,
    stored?: Parameters<Shift["beginQuestion"]>[0],
    about = "",
  ): Promise<Answer | undefined> {
    const question = { about };
    this.#open = question;
    this.shift.beginQuestion(stored);
    void orLater(this.engine.persistState());
    const answer = await raise();
    return this.#open === question ? answer : undefined;
  }

  /** Takes back whatever the driver has yet to answer. */
  cancel() {
    this.engine.log("[R025] cancelling any pending activity questions");
    this.#open = undefined;
    this.shift.endQuestions();
    void orLater(this.engine.persistState());
    this.engine.cancelTimer(timer);
    this.engine.OnCancelCurrentNotificationQuery.triggerEvent();
  }

  /** Until then he isn't asked anything: it may answer a question, or leave more to ask. */
  async after(news: Promise<unknown>) {
    this.#awaited += 1;
    await news.catch(() => {});
    this.#awaited -= 1;
    this.follow();
  }

  /** He is asked what is still unknown, and not any more what is known by now. */
  follow() {
    const { engine } = this;
    const { LogoffPending, RestoringSession } = engine.Session;
    if (this.#awaited || RestoringSession || !engine.isOperational) return;
    const { locatingMs } = this.shift;
    if (locatingMs > 0) return engine.rescheduleTimerInSession(timer, locatingMs, () => this.follow());
    if (LogoffPending) engine.log("[R031] Logoff IS pending");
    const gap = LogoffPending ? undefined : this.shift.gap;
    const about = gap ? `${gap.from} ${gap.until}` : "";
    if (this.#open?.about === about) return;
    if (this.#open) {
      engine.log("[R025] cancelling any pending activity questions");
      this.cancel();
    }
    if (!gap) {
      engine.log("[R034] We should NOT ask for a new activity");
      return engine.cancelTimer(timer);
    }
    if (gap.until !== undefined) {
      engine.log("[R039] We SHOULD ask for a previous activity");
      return void this.#askPrevious([gap.from, gap.until, gap.drivenMs], about);
    }
    engine.log("[R035] We SHOULD ask for a new activity");
    const question = this.shift.currentQuestion(gap.from);
    // He has a while to begin something, unless he waits for the question.
    const patienceMs = question[2] ? 0 : engine.Session.CompanySettings.Item.ActivitiesDriveTimeout * 1000;
    const rest = gap.from + patienceMs - Date.now();
    if (rest > 0) {
      engine.log(`[R036] We should ask for a new activity WITH a delay of ${rest}ms`);
      return engine.rescheduleTimerInSession(timer, rest, () => {
        engine.log("[R030] Delay completed, now firing current activity question");
        this.follow();
      });
    }
    engine.log("[R037] We should ask for a new activity WITHOUT delay, now firing current activity question");
    void this.#askCurrent(question, about);
  }

  async #askPrevious(previous: PreviousQuestion, about: string) {
    const { engine } = this;
    reportQuestion(engine.Session, "fireOnQueryPreviousActivity");
    const raise = () => engine.OnQueryPreviousActivity.triggerEvent(...previous);
    const activityId = await this.ask(raise, { previous }, about);
    if (activityId !== undefined) engine.setPreviousActivity(activityId, ...previous);
  }

  async #askCurrent(current: CurrentQuestion, about: string) {
    const { engine } = this;
    reportQuestion(engine.Session, "fireOnQueryCurrentActivity");
    const raise = () => engine.OnQueryCurrentActivity.triggerEvent(...current);
    const answer = await this.ask(raise, { current }, about);
    if (answer) engine.setCurrentActivityAnswer(...answer);
  }
}
