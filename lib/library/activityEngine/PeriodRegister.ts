import { sendCrashReport } from "../../base/sendCrashReport";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityHistory } from "./ActivityHistory";
import type { ActivityQuestions } from "./ActivityQuestions";
import type { ActivityChange } from "./activityChanges";
import { toActivityEvent } from "./activityRecords";
import type { EoActivityEvent } from "./EoActivityEvent";
import {
  type NextPeriods,
  nextPeriods,
  noActivity,
  type Period,
  runningPeriod,
  unknownActivity,
} from "./periods";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "log"
  | "LoggingTransportHandler"
  | "OnCurrentActivityChanged"
  | "PersistedState"
  | "queueEvents"
  | "Session"
>;

/** Registers what the driver does, and has him asked where that leaves a gap. */
export class PeriodRegister {
  constructor(
    private readonly engine: Engine,
    private readonly history: ActivityHistory,
    private readonly questions: ActivityQuestions,
  ) {}

  change(change: ActivityChange) {
    const { questions, engine } = this;
    const { activityId, isExplicit, moment, asksAtOnce = false } = change;
    traceStep("sendPreviousActivityPeriod", activityId, isExplicit, moment, asksAtOnce);
    if (this.#isOutdated(change)) return;
    this.history.add();
    // What nobody knows goes on as one period, so that he is asked about all of it.
    const isStillUnknown =
      activityId === unknownActivity && engine.PersistedState.CurrentActivityId === unknownActivity;
    if (isStillUnknown) return questions.askWhenUnknown(asksAtOnce);
    if (this.#isRepeated(activityId)) return;

    const { openPrevious } = questions;
    const { gap } = this.#register(change);
    if (engine.Session.LogoffPending) return engine.log("[R031] Logoff IS pending");
    if (activityId === unknownActivity && openPrevious)
      void questions.askPrevious(...openPrevious, asksAtOnce);
    else if (activityId === unknownActivity) questions.askWhenUnknown(asksAtOnce);
    else if (gap) void questions.askPrevious(...gap);
  }

  /** What he has been doing in a time about which he was asked. */
  restate(period: Period) {
    const { engine, history, questions } = this;
    traceStep("sendPreviousUnknownActivityUpdate", period.activityId, period.isExplicit, period.moment);
    history.add();
    questions.cancel();
    const event = toActivityEvent(engine.Session, engine.PersistedState, period);
    engine.log("[R023] Creating/sending previous activity block --> ", event);
    engine.queueEvents([event]);
    history.add();
  }

  #isOutdated({ moment }: Period): boolean {
    const { LoggingTransportHandler, PersistedState, Session } = this.engine;
    const { FeatureFlags } = Session;
    const isOutdated =
      FeatureFlags.enableExperimentalIgnoreOldActivityPeriod && moment < PersistedState.CurrentMoment;
    if (!isOutdated) return false;
    traceStep("ignore old activity period", moment);
    if (!FeatureFlags.disableExperimentalIgnoreOldActivityPeriodLogging) {
      sendCrashReport(LoggingTransportHandler, "EXPERIMENTAL_ignoreOldAvtivity");
    }
    return true;
  }

  /** A ride has its own hours, also where he goes on with the same. */
  #isRepeated(activityId: number): boolean {
    const { PersistedState: state, Session } = this.engine;
    const isEnded = state.CurrentActivityId === noActivity && !state.QueryCurrentActivity;
    if (activityId === noActivity && isEnded) return true;
    return activityId === state.CurrentActivityId && state.CurrentRideId === Session.Rides.currentRideId;
  }

  #register(change: ActivityChange): NextPeriods {
    const { engine, history, questions } = this;
    const { PersistedState: state, Session } = engine;
    const left = runningPeriod(state);
    const next = nextPeriods(state, change, {
      now: Date.now(),
      shortMs: Session.CompanySettings.Item.ActivitiesDriveTimeout * 1000,
      isStrict: Session.FeatureFlags.disableSlightlyOlderDrivingEventHandling ?? false,
    });
    engine.log("[R025] cancelling any pending activity questions");
    questions.cancel();
    const events = next.entries.map((entry) => toActivityEvent(Session, state, entry));
    const begun = events.at(-1) as EoActivityEvent;
    begun.ShiftBeginNew = state.ShiftBeginNew;
    begun.Position = change.position;
    const { running, before } = next;
    Object.assign(state, {
      ShiftBeginNew: false,
      OldActivityId: before.activityId,
      OldExplicit: before.isExplicit,
      OldMoment: before.moment,
      CurrentActivityId: running.activityId,
      CurrentExplicit: running.isExplicit,
      CurrentMoment: running.moment,
      CurrentRideId: Session.Rides.currentRideId ?? 0,
    });
    engine.log("[R022] Persisting/sending second block -->", events);
    engine.log("[R067] Updating state -->", state);
    engine.queueEvents(events, change.position ? undefined : begun);
    history.add();
    engine.OnCurrentActivityChanged.triggerEvent(
      running.activityId,
      running.isExplicit,
      running.moment,
      left.activityId,
      left.isExplicit,
      left.moment,
    );
    return next;
  }
}
