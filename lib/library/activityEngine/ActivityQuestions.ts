import type { HasCompanySettings, HasLog } from "../../base/Session";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { ActivityEngineController } from "./ActivityEngineController";
import { unknownActivity } from "./periods";

type Engine = Pick<
  ActivityEngineController,
  | "cancelTimer"
  | "log"
  | "OnCancelCurrentNotificationQuery"
  | "OnQueryCurrentActivity"
  | "OnQueryPreviousActivity"
  | "PersistedState"
  | "persistState"
  | "rescheduleTimerInSession"
  | "setCurrentActivityAnswer"
  | "setPreviousActivity"
> & { readonly Session: HasLog & HasCompanySettings<EoCompanySettings> };

type CurrentQuestion = [from: number, isFirst: boolean, isExpected: boolean];
type PreviousQuestion = [from: number, until: number];

const timer = "fireOnQueryCurrentActivity";
const noQuestion = { QueryCurrentActivity: "", QueryPreviousActivity: "", WaitingForQuery: false };

/**
 * Asks the driver what nobody else can know, one question at a time. What he has yet to answer is asked again after a
 * restart; an answer that comes when the question has been taken back counts for nothing.
 */
export class ActivityQuestions {
  #open?: object;

  constructor(private readonly engine: Engine) {}

  /** The answer, or nothing when nobody waits for it any more. The question counts as open until what he says is taken in. */
  async ask<Answer>(
    raise: () => Promise<Answer | undefined>,
    stored: Partial<typeof noQuestion> = {},
  ): Promise<Answer | undefined> {
    const question = {};
    this.#open = question;
    this.#keep({ ...noQuestion, ...stored, WaitingForQuery: true });
    const answer = await raise();
    return this.#open === question ? answer : undefined;
  }

  /** Takes back whatever the driver has yet to answer. */
  cancel() {
    this.#open = undefined;
    this.#keep(noQuestion);
    this.engine.cancelTimer(timer);
    this.engine.OnCancelCurrentNotificationQuery.triggerEvent();
  }

  #keep(questions: typeof noQuestion) {
    Object.assign(this.engine.PersistedState, questions);
    void this.engine.persistState();
  }

  /** After a restart, unless there is something newer to ask. */
  resume() {
    const { PersistedState: state } = this.engine;
    if (this.#open) return;
    const previous = read<PreviousQuestion>(state.QueryPreviousActivity);
    const current = read<CurrentQuestion>(state.QueryCurrentActivity);
    state.WaitingForQuery = false;
    if (previous) void this.askPrevious(...previous);
    else if (current) void this.#askCurrent(...current);
    else this.askWhenUnknown();
  }

  get openPrevious(): PreviousQuestion | undefined {
    return read(this.engine.PersistedState.QueryPreviousActivity);
  }

  /** What he did between two moments, and then what he does now, if that isn't known either. */
  async askPrevious(from: number, until: number, asksAtOnce = false) {
    const { engine } = this;
    const activityId = await this.ask(() => engine.OnQueryPreviousActivity.triggerEvent(from, until), {
      QueryPreviousActivity: write([from, until]),
    });
    if (activityId === undefined) return;
    engine.setPreviousActivity(activityId, from);
    this.askWhenUnknown(asksAtOnce);
  }

  /** What he does since the running period began, unless that is known. Unasked he has a while to begin something. */
  askWhenUnknown(asksAtOnce = false) {
    const { PersistedState: state, Session } = this.engine;
    if (state.CurrentActivityId !== unknownActivity || state.WaitingForQuery) return;
    const { ActivitiesDriveTimeout } = Session.CompanySettings.Item;
    const patience = asksAtOnce ? 0 : ActivitiesDriveTimeout * 1000;
    const rest = state.CurrentMoment + patience - Date.now();
    if (rest > 0) this.engine.rescheduleTimerInSession(timer, rest, () => this.askCurrent(false));
    else this.askCurrent(false);
  }

  /** `isExpected`: he waits for the question. */
  askCurrent(isExpected: boolean) {
    const state = this.engine.PersistedState;
    const isFirst = !state.FirstCurrentActivityQuestionAsked;
    state.FirstCurrentActivityQuestionAsked = true;
    void this.#askCurrent(state.CurrentMoment, isFirst, isExpected);
  }

  async #askCurrent(...question: CurrentQuestion) {
    const { engine } = this;
    const answer = await this.ask(() => engine.OnQueryCurrentActivity.triggerEvent(...question), {
      QueryCurrentActivity: write(question),
    });
    if (answer) engine.setCurrentActivityAnswer(...answer);
  }
}

const write = (question: readonly unknown[]) => JSON.stringify({ ...question });

function read<Question>(text: string): Question | undefined {
  return text.trim() ? (Object.values(JSON.parse(text)) as Question) : undefined;
}
