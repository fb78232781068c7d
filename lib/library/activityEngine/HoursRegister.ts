import type { KVOPosition } from "../../base/KVOPosition";
import { sendCrashReport } from "../../base/sendCrashReport";
import { orLater } from "../../base/UnstoredRecords";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityQuestions } from "./ActivityQuestions";
import { noActivity, type Period, unknownActivity } from "./Period";
import type { Shift, ShiftNews } from "./Shift";
import type { FactKind, ShiftFact } from "./ShiftFact";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "isOperational"
  | "log"
  | "LoggingTransportHandler"
  | "OnCurrentActivityChanged"
  | "PersistedState"
  | "persistState"
  | "queueEvents"
  | "Session"
>;

/** Takes down what becomes known of the driver's shift: the office hears what follows from it, and he is asked the rest. */
export class HoursRegister {
  /** Where the newest of it happened: null where nobody knows any more, and nothing where the phone can find out. */
  #place?: KVOPosition | null;
  #isDue = false;

  constructor(
    private readonly engine: Engine,
    private readonly shift: Shift,
    private readonly questions: ActivityQuestions,
  ) {}

  note(kind: FactKind, moment: number, more?: Partial<ShiftFact>) {
    traceStep(kind, moment, more?.ActivityId);
    this.shift.note(kind, moment, more);
    this.follow();
  }

  /** His vehicle begins to move or to stand. A phone that was asleep tells many such things at once. */
  noteMove(isDriving: boolean, moment: number, place?: KVOPosition | null) {
    const kind = isDriving ? "drives" : "stands";
    traceStep(kind, moment);
    if (this.#isOutdated(moment)) return;
    this.shift.note(kind, moment);
    this.#place = place;
    void this.followSoon();
  }

  /** What his vehicle does now is still to be told. */
  noteSilence(from: number, until: number, wayMs: number) {
    traceStep("unseen", from, until);
    this.shift.noteSilence(from, until, wayMs);
    void this.followSoon();
  }

  /** Once everything has been told that comes with it. */
  async followSoon() {
    this.#isDue = true;
    await null;
    this.followNews();
  }

  followNews() {
    if (this.#isDue) this.follow();
  }

  follow() {
    const { engine } = this;
    this.#isDue = false;
    if (!engine.isOperational) return void orLater(engine.persistState());
    const left = this.shift.running;
    const { events, isPresent } = this.shift.takeNews();
    const place = this.#place;
    this.#place = undefined;
    if (events.length) {
      this.#log(left, events, isPresent);
      const newest = isPresent ? events.at(-1) : undefined;
      if (newest) newest.Position = place;
      engine.queueEvents(events, place === undefined ? newest : undefined);
    } else void orLater(engine.persistState());
    if (isPresent || this.#hasTurnedFrom(left)) this.announce(left);
    this.questions.follow();
  }

  /** By their numbers the office finds the steps that led to its entries. */
  #log(left: Period, events: ShiftNews["events"], isPresent: boolean) {
    const { engine, shift } = this;
    const state = engine.PersistedState;
    const isSettled = left.activityId === unknownActivity && shift.gap?.from !== left.moment;
    if (shift.running.activityId !== noActivity)
      engine.log("[R016] Current activityId does NOT indicates End-Of-Shift -->", state);
    if (isSettled) engine.log("[R062] IS within drive timeout limit, updating state -->", state);
    const earlier = isPresent ? events.slice(0, -1) : events;
    if (earlier.length) engine.log("[R023] Creating/sending previous activity block --> ", earlier);
    if (isPresent) engine.log("[R022] Persisting/sending second block -->", events.at(-1));
    engine.log("[R067] Updating state -->", state);
    engine.log(engine.Session.LogoffPending ? "[R031] Logoff IS pending" : "[R032] Logoff is NOT pending");
  }

  /** Also where the office has nothing to hear: after a restart he may go on with what he did before. */
  #hasTurnedFrom({ activityId: former }: Period): boolean {
    const { activityId } = this.shift.running;
    return activityId !== former && activityId !== noActivity;
  }

  /** What he does now, and what he has left for it. */
  announce(left: Period) {
    const { running } = this.shift;
    this.engine.OnCurrentActivityChanged.triggerEvent(...valuesOf(running), ...valuesOf(left));
  }

  #isOutdated(moment: number): boolean {
    const { FeatureFlags } = this.engine.Session;
    const isOutdated =
      FeatureFlags.enableExperimentalIgnoreOldActivityPeriod && moment < this.shift.running.moment;
    if (!isOutdated) return false;
    traceStep("ignore old activity period", moment);
    if (!FeatureFlags.disableExperimentalIgnoreOldActivityPeriodLogging) {
      sendCrashReport(this.engine.LoggingTransportHandler, "EXPERIMENTAL_ignoreOldAvtivity");
    }
    return true;
  }
}

const valuesOf = ({ activityId, isExplicit, moment }: Period) => [activityId, isExplicit, moment] as const;
