/*
 * Turns a change in the driver's work into events for the server, and keeps the persisted state in
 * step with them. A new or corrected period goes through one shared step, which cancels open
 * questions, makes the events, moves the state on and queues them; after that the driver is asked
 * about what is still unknown. Answers about a past time and changes of ride queue their events
 * without that step. All of it reads the engine's persisted state, so what is needed of the old
 * state has to be taken before it is overwritten.
 */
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
import { changeRide, onEachRide, stretchesBetween } from "./stretches";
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

/** Registers what the driver does, and has him asked where that leaves a gap. */
export class PeriodRegister {
  constructor(
    private readonly engine: Engine,
    private readonly history: ActivityHistory,
    private readonly questions: ActivityQuestions,
  ) {}

  /** He turns to something else. */
  change(change: ActivityChange) {
    // The values of the open question and of the running period are taken first, since #register
    // cancels the one and overwrites the other.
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
    // Comes after the check for unknown time, so that a repeated unknown can still lead to a
    // question.
    if (this.#isRepeated(activityId)) return;

    const { running, gap } = this.#register(registerNext, change);
    // Triggered once the state is updated, so listeners that look at it find the new period there.
    engine.OnCurrentActivityChanged.triggerEvent(...valuesOf(running), ...valuesOf(left));
    if (engine.Session.LogoffPending) return engine.log("[R031] Logoff IS pending");
    // Where the new activity is unknown, the question about an earlier time that was open before
    // is put again; otherwise he is asked about the gap that the registration has left.
    const asked = isUnknown ? openPrevious : gap;
    if (asked) void questions.askPrevious(...asked, asksAtOnce);
    else questions.askWhenUnknown(asksAtOnce);
  }

  /** He did something else before the running period, which goes on. */
  correct(change: ActivityChange) {
    // Unlike change, it has no check for outdated moments and doesn't announce a new current
    // activity.
    const { activityId, isExplicit, moment } = change;
    traceStep("correctPreviousActivityPeriod", activityId, isExplicit, moment);
    const { gap } = this.#register(registerLate, change);
    if (gap) void this.questions.askPrevious(...gap);
    else this.questions.askWhenUnknown();
  }

  /** What he has been doing in a time about which he was asked. */
  restate(period: Period) {
    const { engine, history, questions } = this;
    traceStep("sendPreviousUnknownActivityUpdate", period.activityId, period.isExplicit, period.moment);
    history.add();
    questions.cancel();
    const { CurrentMoment, OldMoment } = engine.PersistedState;
    // The answer holds until the next period that the state knows. With OldMoment 10:00 and
    // CurrentMoment 11:00, one from 9:30 ends at 10:00, and one from 10:00 or later ends at 11:00.
    const events = this.#toEvents(period, period.moment < OldMoment ? OldMoment : CurrentMoment);
    engine.log("[R023] Creating/sending previous activity block --> ", events);
    engine.queueEvents(events);
    history.add();
  }

  /** He goes on with the same on another ride. Where nobody knows what he does there is nothing to go on with. */
  changeRide() {
    const { engine, history } = this;
    const { PersistedState: state, Session } = engine;
    const { running } = shiftOf(state);
    const rideId = Session.Rides.currentRideId ?? 0;
    traceStep("__OnRideStartedOrStopped", running.activityId, rideId);
    // Leaves out both -1 and -2.
    const isKnown = running.activityId >= 0;
    if (isKnown && rideId === state.CurrentRideId) return;
    const moment = Date.now();
    // Calls the imported function, not this method. The new stretch is noted even where the
    // activity is unknown, so that a later answer can still be divided over the rides.
    state.Stretches = changeRide(state.Stretches, isKnown, [moment, rideId]);
    if (!isKnown) return void engine.persistState();
    history.add();
    state.CurrentRideId = rideId;
    // The event begins now, while CurrentMoment stays at the begin of the activity; listeners get
    // that older moment, with equal values for new and old.
    const event = toActivityEvent(Session, state, { ...running, moment });
    engine.OnCurrentActivityChanged.triggerEvent(...valuesOf(running), ...valuesOf(running));
    engine.queueEvents([event], event);
    history.add();
  }

  #toEvents(period: Period, until: number): EoActivityEvent[] {
    const { PersistedState: state, Session } = this.engine;
    const entries = onEachRide(state.Stretches, period, until);
    return entries.map((entry) => toActivityEvent(Session, state, entry));
  }

  /**
   * Applies only with the feature flag on. A moment equal to that of the running period still
   * counts.
   */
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

  /** On a ride the same again is no news. */
  #isRepeated(activityId: number): boolean {
    const { PersistedState: state, Session } = this.engine;
    // While he is still asked about his current activity, -2 doesn't mean that his shift has
    // ended.
    const isEnded = state.CurrentActivityId === noActivity && !state.QueryCurrentActivity;
    if (activityId === noActivity && isEnded) return true;
    // Without a ride the session's id can be null or undefined, which doesn't equal the stored 0,
    // so the same activity is then registered again.
    return activityId === state.CurrentActivityId && state.CurrentRideId === Session.Rides.currentRideId;
  }

  /**
   * Takes registerNext or registerLate, which differ in how they fit the change into the shift. At
   * least one event has to come out of it, since the last entry's first event is written to below.
   */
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
    const { entries, running, earlier, until } = registration;
    // An entry lasts until the next one begins, and the last until the registration's own end.
    // This has to happen before the state is changed, as #toEvents divides the entries by the old
    // stretches.
    const told = entries.map((entry, i) => this.#toEvents(entry, entries[i + 1]?.moment ?? until));
    const events = told.flat();
    const begun = told.at(-1)?.[0] as EoActivityEvent;
    // Handed on to one event and cleared in the state right after, so that later events don't
    // begin the shift again.
    begun.ShiftBeginNew = state.ShiftBeginNew;
    begun.Position = change.position;
    Object.assign(state, {
      ShiftBeginNew: false,
      OldActivityId: earlier.activityId,
      OldExplicit: earlier.isExplicit,
      OldMoment: earlier.moment,
      CurrentActivityId: running.activityId,
      CurrentExplicit: running.isExplicit,
      CurrentMoment: running.moment,
      CurrentRideId: Session.Rides.currentRideId ?? 0,
      Stretches: [
        ...stretchesBetween(state.Stretches, earlier.moment, running.moment),
        ...stretchesBetween(state.Stretches, running.moment, Number.POSITIVE_INFINITY),
      ],
    });
    engine.log("[R022] Persisting/sending second block -->", events);
    engine.log("[R067] Updating state -->", state);
    // The event goes along a second time only where the change says nothing about a place; null
    // counts as said.
    engine.queueEvents(events, change.position === undefined ? begun : undefined);
    history.add();
    return registration;
  }
}

/**
 * The fixed tuple lets two periods be spread into the six arguments of OnCurrentActivityChanged.
 */
const valuesOf = ({ activityId, isExplicit, moment }: Period) => [activityId, isExplicit, moment] as const;
