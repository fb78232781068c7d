import { sendCrashReport } from "../../base/sendCrashReport";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityHistory } from "./ActivityHistory";
import type { ActivityQuestions } from "./ActivityQuestions";
import type { ActivityChange } from "./activityChanges";
import { toActivityEvent } from "./activityRecords";
import type { EoActivityEvent } from "./EoActivityEvent";
import {
  noActivity,
  type Period,
  type Registration,
  registerLate,
  registerNext,
  shiftOf,
  unknownActivity,
} from "./periods";
import { stretchesBetween } from "./stretches";
import { traceStep } from "./trace";

/** Of two entries in the same second the later one counts. */
const secondMs = 1000;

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

  /** He turns to something else. */
  change(change: ActivityChange) {
    const { questions, engine } = this;
    const { activityId, isExplicit, moment, asksAtOnce = false } = change;
    traceStep("sendPreviousActivityPeriod", activityId, isExplicit, moment, asksAtOnce);
    if (this.#isOutdated(change)) return;
    this.history.add();
    const { openPrevious } = questions;
    const left = shiftOf(engine.PersistedState).running;
    const isUnknown = activityId === unknownActivity;
    // What nobody knows goes on as one period, so that he is asked about all of it.
    if (isUnknown && left.activityId === unknownActivity) return questions.askWhenUnknown(asksAtOnce);
    if (this.#isRepeated(activityId)) return;

    const { running, gap } = this.#register(registerNext, change);
    engine.OnCurrentActivityChanged.triggerEvent(...valuesOf(running), ...valuesOf(left));
    if (engine.Session.LogoffPending) return engine.log("[R031] Logoff IS pending");
    const asked = isUnknown ? openPrevious : gap;
    if (asked) void questions.askPrevious(...asked, asksAtOnce);
    else questions.askWhenUnknown(asksAtOnce);
  }

  /** He did something else before the running period, which goes on. */
  correct(change: ActivityChange) {
    const { activityId, isExplicit, moment } = change;
    traceStep("correctPreviousActivityPeriod", activityId, isExplicit, moment);
    const { OldStretches } = this.engine.PersistedState;
    const [[, rideId] = []] = stretchesBetween(OldStretches, moment, moment);
    const { earlier, gap } = this.#register(registerLate, { ...change, rideId });
    const [, ...later] = this.#onEachRide(earlier);
    if (later.length) this.engine.queueEvents(later);
    if (gap) void this.questions.askPrevious(...gap);
    else this.questions.askWhenUnknown();
  }

  /** What he has been doing in a time about which he was asked. */
  restate(period: Period) {
    const { engine, history, questions } = this;
    traceStep("sendPreviousUnknownActivityUpdate", period.activityId, period.isExplicit, period.moment);
    history.add();
    questions.cancel();
    const events = this.#onEachRide(period);
    engine.log("[R023] Creating/sending previous activity block --> ", events);
    engine.queueEvents(events);
    history.add();
  }

  /** Where the earlier period has several entries, what is found out of it holds for each. */
  #onEachRide(period: Period): EoActivityEvent[] {
    const { PersistedState: state, Session } = this.engine;
    const isEarlier = period.moment === state.OldMoment;
    const until = state.CurrentMoment - secondMs;
    const stretches = isEarlier ? stretchesBetween(state.OldStretches, period.moment, until) : [];
    const entries = stretches.map(([moment, rideId]) => ({ ...period, moment, rideId }));
    return (entries.length ? entries : [period]).map((entry) => toActivityEvent(Session, state, entry));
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

  #register(register: typeof registerNext, change: ActivityChange): Registration {
    const { engine, history, questions } = this;
    const { PersistedState: state, Session } = engine;
    const registration = register(shiftOf(state), change, {
      now: Date.now(),
      shortMs: Session.CompanySettings.Item.ActivitiesDriveTimeout * 1000,
      isStrict: Session.FeatureFlags.disableSlightlyOlderDrivingEventHandling ?? false,
    });
    engine.log("[R025] cancelling any pending activity questions");
    questions.cancel();
    const events = registration.entries.map((entry) => toActivityEvent(Session, state, entry));
    const begun = events.at(-1) as EoActivityEvent;
    begun.ShiftBeginNew = state.ShiftBeginNew;
    begun.Position = change.position;
    const { running, earlier } = registration;
    const stretches = [...state.OldStretches, [state.CurrentMoment, state.CurrentRideId] as const];
    Object.assign(state, {
      ShiftBeginNew: false,
      OldActivityId: earlier.activityId,
      OldExplicit: earlier.isExplicit,
      OldMoment: earlier.moment,
      OldStretches: stretchesBetween(stretches, earlier.moment, running.moment),
      CurrentActivityId: running.activityId,
      CurrentExplicit: running.isExplicit,
      CurrentMoment: running.moment,
      CurrentRideId: Session.Rides.currentRideId ?? 0,
    });
    engine.log("[R022] Persisting/sending second block -->", events);
    engine.log("[R067] Updating state -->", state);
    engine.queueEvents(events, change.position === undefined ? begun : undefined);
    history.add();
    return registration;
  }
}

const valuesOf = ({ activityId, isExplicit, moment }: Period) => [activityId, isExplicit, moment] as const;
