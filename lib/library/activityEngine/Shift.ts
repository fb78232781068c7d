import { quorvaSupportsLargeOrderedBy } from "../../helpers/serverCapabilities";
import { longAbsenceMs } from "../session/absence";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityChange } from "./activityChanges";
import { toActivityEvent } from "./activityRecords";
import type { EoActivityEngineState } from "./EoActivityEngineState";
import type { EoActivityEvent } from "./EoActivityEvent";
import { placeEvent } from "./eventOrder";
import { noActivity, type Period, registerLate, registerNext, unknownActivity } from "./periods";
import { onEachRide, stretchesBetween } from "./stretches";

type Engine = Pick<ActivityEngineController, "PersistedState" | "Session">;

/** How the driver begins to work. */
export interface Beginning {
  /** Who drives with him; 0 for nobody. */
  readonly companionId: number;
  /** What he did last in the shift with which he goes on. Without it he begins a new one. */
  readonly last?: Period;
}

type Gap = readonly [from: number, until: number];

/** What follows from something that the driver did or said. */
export interface ShiftStep {
  /** What the office has to hear, in this order; nothing where all goes on as before. */
  readonly events: readonly EoActivityEvent[];
  /** The one of them of which the phone still has to find out where it happened. */
  readonly unlocated?: EoActivityEvent;
  /** Between these moments nobody knows what he did. */
  readonly gap?: Gap;
}

/** The arguments of the question what he does now, and of that what he did then. */
export type CurrentQuestion = readonly [from: number, isFirst: boolean, isExpected: boolean];
export type PreviousQuestion = Gap;

/**
 * The driver's shift: what he does, what he did before, and what he has yet to say about it. Nobody else writes its
 * record. Each operation answers what follows, and leaves it to others to store, send and ask that.
 */
export class Shift {
  constructor(private readonly engine: Engine) {}

  get #state() {
    return this.engine.PersistedState;
  }

  #write(news: Partial<EoActivityEngineState>) {
    Object.assign(this.#state, news);
  }

  get #rideId(): number {
    return this.engine.Session.Rides.currentRideId ?? 0;
  }

  get running(): Period {
    const { CurrentActivityId, CurrentExplicit, CurrentMoment } = this.#state;
    return { activityId: CurrentActivityId, isExplicit: CurrentExplicit, moment: CurrentMoment };
  }

  get earlier(): Period {
    const { OldActivityId, OldExplicit, OldMoment } = this.#state;
    return { activityId: OldActivityId, isExplicit: OldExplicit, moment: OldMoment };
  }

  /** He works since that moment. */
  begin({ companionId, last }: Beginning, moment: number): ShiftStep {
    this.#write({ OperatorIdSecond: companionId });
    const events = last ? [this.toEvent({ ...last, moment: Math.min(last.moment, moment) })] : [];
    for (const event of events) event.FloatingBeforeMoment = true;
    this.#write({
      ShiftBeginNew: !last,
      // A logoff before he says what he does ends the shift.
      CurrentActivityId: noActivity,
      CurrentMoment: moment,
      ReceivingEvents: true,
      LastSeen: Date.now(),
      Stretches: [[moment, this.#rideId]],
    });
    return { events };
  }

  /** He turns to something else. Nothing follows where he doesn't. */
  turnTo(change: ActivityChange): ShiftStep | undefined {
    const { openPrevious, running } = this;
    const isUnknown = change.activityId === unknownActivity;
    // What nobody knows goes on as one period, so that he is asked about all of it.
    if (isUnknown && running.activityId === unknownActivity) return { events: [] };
    if (this.#isRepeated(change.activityId)) return undefined;
    const step = this.#register(registerNext, change);
    return isUnknown ? { ...step, gap: openPrevious } : step;
  }

  /** He did something else before the running period, which goes on. */
  correct(change: ActivityChange): ShiftStep {
    return this.#register(registerLate, change);
  }

  /** What he did in a time about which he was asked. */
  restate(period: Period): ShiftStep {
    const { CurrentMoment, OldMoment } = this.#state;
    const until = period.moment < OldMoment ? OldMoment : CurrentMoment;
    const onRides = onEachRide(this.#state.Stretches, period, until);
    return { events: onRides.map((entry) => this.toEvent(entry)) };
  }

  /** He goes on with the same on another ride. Where nobody knows what he does there is nothing to go on with. */
  changeRide(): ShiftStep | undefined {
    const { running } = this;
    const state = this.#state;
    const rideId = this.#rideId;
    const isKnown = running.activityId >= 0;
    if (isKnown && rideId === state.CurrentRideId) return undefined;
    const moment = Date.now();
    state.Stretches = [...state.Stretches, [moment, rideId]];
    if (!isKnown) return undefined;
    state.CurrentRideId = rideId;
    const event = this.toEvent({ ...running, moment });
    return { events: [event], unlocated: event };
  }

  /** On a ride the same again is no news. */
  #isRepeated(activityId: number): boolean {
    const { CurrentActivityId, CurrentRideId, QueryCurrentActivity } = this.#state;
    const isEnded = CurrentActivityId === noActivity && !QueryCurrentActivity;
    if (activityId === noActivity && isEnded) return true;
    return activityId === CurrentActivityId && CurrentRideId === this.engine.Session.Rides.currentRideId;
  }

  #register(register: typeof registerNext, change: ActivityChange): ShiftStep {
    const state = this.#state;
    const { CompanySettings, FeatureFlags } = this.engine.Session;
    const { entries, running, earlier, until, gap } = register(this, change, {
      now: Date.now(),
      shortMs: CompanySettings.Item.ActivitiesDriveTimeout * 1000,
      isStrict: FeatureFlags.disableSlightlyOlderDrivingEventHandling ?? false,
    });
    const isEnd = change.activityId === noActivity;
    const told = entries.map((entry, i) => {
      const next = entries[i + 1];
      const onRides = onEachRide(state.Stretches, entry, next?.moment ?? until);
      // A shift ends once, and later than all that the office has heard of a time that nobody knows.
      return (isEnd && !next ? onRides.slice(-1) : onRides).map((period) => this.toEvent(period));
    });
    const events = told.flat();
    for (const event of events.slice(0, 1)) event.ShiftBeginNew = state.ShiftBeginNew;
    const begun = told.at(-1)?.[0] as EoActivityEvent;
    begun.Position = change.position;
    this.#write({
      ShiftBeginNew: false,
      OldActivityId: earlier.activityId,
      OldExplicit: earlier.isExplicit,
      OldMoment: earlier.moment,
      CurrentActivityId: running.activityId,
      CurrentExplicit: running.isExplicit,
      CurrentMoment: running.moment,
      CurrentRideId: this.#rideId,
      Stretches: [
        ...stretchesBetween(state.Stretches, earlier.moment, running.moment),
        ...stretchesBetween(state.Stretches, running.moment, Number.POSITIVE_INFINITY),
      ],
    });
    return { events, unlocated: change.position === undefined ? begun : undefined, gap };
  }

  /** It stands behind all earlier ones. */
  toEvent(period: Period): EoActivityEvent {
    const { Session } = this.engine;
    const state = this.#state;
    const takesTime = quorvaSupportsLargeOrderedBy(Session.CompanySettings.Item.VersionKarvo);
    const { orderedBy, moments } = placeEvent(state.Moments, period.moment, takesTime, Date.now());
    state.Moments = moments;
    return toActivityEvent(Session, { rideId: this.#rideId, ...period }, orderedBy, state.OperatorIdSecond);
  }

  // Whether he still works

  /** Nobody has seen him for half a day: he has forgotten to end his shift. */
  isForgottenAt(moment: number): boolean {
    return this.#state.ReceivingEvents && moment - this.#lastSeen >= longAbsenceMs;
  }

  /** Who has forgotten to end it has worked until he was last seen. */
  get end(): number {
    return this.isForgottenAt(Date.now()) ? this.#lastSeen : Date.now();
  }

  get #lastSeen(): number {
    // An older version has left a shift without it.
    return this.#state.LastSeen || this.#state.NewMoment;
  }

  noteSign(moment: number) {
    this.#write({ LastSeen: Math.max(this.#state.LastSeen, moment) });
  }

  // What he has yet to say

  get isWaitingForAnswer(): boolean {
    return this.#state.WaitingForQuery;
  }

  /** Nobody has asked him yet what he does. */
  get isUnasked(): boolean {
    return !this.#state.FirstCurrentActivityQuestionAsked;
  }

  get openCurrent(): CurrentQuestion | undefined {
    return read(this.#state.QueryCurrentActivity);
  }

  get openPrevious(): PreviousQuestion | undefined {
    return read(this.#state.QueryPreviousActivity);
  }

  /** He is asked this now, and nothing else any more; after a restart again. */
  beginQuestion(question: { current?: CurrentQuestion; previous?: PreviousQuestion } = {}) {
    const { current, previous } = question;
    if (current) this.#state.FirstCurrentActivityQuestionAsked = true;
    this.#write({
      QueryCurrentActivity: write(current),
      QueryPreviousActivity: write(previous),
      WaitingForQuery: true,
    });
  }

  endQuestions() {
    this.#write({
      QueryCurrentActivity: "",
      QueryPreviousActivity: "",
      WaitingForQuery: false,
    });
  }

  /** Whether he may choose himself what he does. */
  allowChoice(isAllowed: boolean) {
    this.#state.SelectActivityEnabled = isAllowed;
  }

  /** All of it holds until now. */
  noteTime() {
    this.#state.NewMoment = Date.now();
  }
}

const write = (question?: readonly unknown[]) => (question ? JSON.stringify({ ...question }) : "");

function read<Question>(text: string): Question | undefined {
  return text.trim() ? (Object.values(JSON.parse(text)) as Question) : undefined;
}
