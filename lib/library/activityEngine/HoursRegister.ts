import { sendCrashReport } from "../../base/sendCrashReport";
import { orLater } from "../../base/UnstoredRecords";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityHistory } from "./ActivityHistory";
import type { ActivityQuestions } from "./ActivityQuestions";
import type { ActivityChange } from "./activityChanges";
import type { DrivingNotice } from "./DrivingNotice";
import type { Period } from "./periods";
import type { Shift, ShiftStep } from "./Shift";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "log"
  | "LoggingTransportHandler"
  | "OnCurrentActivityChanged"
  | "PersistedState"
  | "persistState"
  | "queueEvents"
  | "Session"
>;

/** Takes down what the driver does: the office hears of it, and he is asked what nobody else can know. */
export class HoursRegister {
  constructor(
    private readonly engine: Engine,
    private readonly shift: Shift,
    private readonly history: ActivityHistory,
    private readonly questions: ActivityQuestions,
    private readonly notice: DrivingNotice,
  ) {}

  /** He turns to something else. */
  turnTo(change: ActivityChange) {
    const { activityId, isExplicit, moment, isDriving, asksAtOnce } = change;
    traceStep("sendPreviousActivityPeriod", activityId, isExplicit, moment, asksAtOnce);
    if (!this.#isOutdated(change)) this.#register(change);
    if (isDriving !== undefined) void this.notice.force(isDriving, !isExplicit);
  }

  #register(change: ActivityChange) {
    this.history.add();
    const left = this.shift.running;
    const step = this.shift.turnTo(change);
    if (!step) return;
    if (step.events.length) {
      this.#tell(step);
      this.announce(left);
    }
    this.#askAbout(step, change.asksAtOnce);
  }

  /** He did something else before what he does now. */
  correct(change: ActivityChange) {
    const { activityId, isExplicit, moment } = change;
    traceStep("correctPreviousActivityPeriod", activityId, isExplicit, moment);
    const step = this.shift.correct(change);
    this.#tell(step);
    this.#askAbout(step);
  }

  /** He goes on with the same, on another ride or on none. */
  changeRide() {
    const { running } = this.shift;
    traceStep("__OnRideStartedOrStopped", running.activityId);
    const step = this.shift.changeRide();
    if (!step) return void orLater(this.engine.persistState());
    this.announce(running);
    this.engine.queueEvents(step.events, step.unlocated);
    this.history.add();
  }

  /** He says what he did in a time of which nobody knew. */
  restate(period: Period) {
    this.history.add();
    this.#tell(this.shift.restate(period));
  }

  #isOutdated({ moment }: Period): boolean {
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

  /** What he was asked before is settled, or has to be asked anew. */
  #tell({ events, unlocated }: ShiftStep) {
    this.engine.log("[R025] cancelling any pending activity questions");
    this.questions.cancel();
    this.engine.log("[R022] Persisting/sending second block -->", events);
    this.engine.log("[R067] Updating state -->", this.engine.PersistedState);
    this.engine.queueEvents(events, unlocated);
    this.history.add();
  }

  /** What he does now, and what he has left for it. */
  announce(left: Period) {
    const { running } = this.shift;
    this.engine.OnCurrentActivityChanged.triggerEvent(...valuesOf(running), ...valuesOf(left));
  }

  #askAbout({ gap }: ShiftStep, asksAtOnce?: boolean) {
    if (this.engine.Session.LogoffPending) this.engine.log("[R031] Logoff IS pending");
    else if (gap) void this.questions.askPrevious(gap, asksAtOnce);
    else this.questions.askWhenUnknown(asksAtOnce);
  }
}

const valuesOf = ({ activityId, isExplicit, moment }: Period) => [activityId, isExplicit, moment] as const;
