import type { KVOPosition } from "../../base/KVOPosition";
import { change, make } from "../../helpers/make";
import { quorvaSupportsLargeOrderedBy } from "../../helpers/serverCapabilities";
import { longAbsenceMs } from "../session/absence";
import type { ActivityEngineController } from "./ActivityEngineController";
import { toActivityEvent } from "./activityRecords";
import { isUnmeasured, located, reopened, updateFacts } from "./closedTime";
import type { EoActivityEngineState } from "./EoActivityEngineState";
import type { EoActivityEvent } from "./EoActivityEvent";
import { type Entry, newsFor, type ToldEntry, withNews } from "./entries";
import { placeEvent } from "./eventOrder";
import { type CompanyRules, noActivity, type Period, unknownActivity } from "./Period";
import { closedAt, periodsOf, withFact } from "./periods";
import { type FactKind, isMove, ShiftFact } from "./ShiftFact";
import { withoutSilences } from "./silences";

type Engine = Pick<ActivityEngineController, "PersistedState" | "Session">;

/** A driver who answers within this time how his shift begins has done nothing else since he was asked. */
const answeringMs = 2 * 60_000;
/** Who does nothing for so long after that question has only looked at his planning, as in the evening before. */
const idleMs = 3 * 60 * 60_000;

/** So long a phone takes at most to find out where it is. */
const locatingMs = 30_000;

/** How the driver begins to work. */
export interface Beginning {
  /** Who drives with him; 0 for nobody. */
  readonly companionId: number;
  /** What he did last in the shift with which he goes on. Without it he begins a new one. */
  readonly last?: Period;
}

/** The arguments of the question what he does now, and of that what he did then. */
export type CurrentQuestion = readonly [from: number, isFirst: boolean, isExpected: boolean];
export type PreviousQuestion = readonly [from: number, until: number, drivenMs?: number | null];

/** The oldest time of which nobody knows what he did; without an end where it goes on. */
export interface Gap {
  readonly from: number;
  readonly until?: number;
  /** For so long he drove in it; null where nobody knows. */
  readonly drivenMs?: number | null;
}

export interface ShiftNews {
  /** What the office has yet to hear, oldest first. */
  readonly events: readonly EoActivityEvent[];
  /** Whether the last of them says what he does now. */
  readonly isPresent: boolean;
}

/**
 * The driver's shift: all that is known of it, and what the office has heard. What he did when is never stored on its own
 * but made of that, so that news may come in any order. Nobody else writes its record; the controller stores it, and puts
 * an empty one in its place when a shift ends.
 */
export class Shift {
  constructor(private readonly engine: Engine) {}

  get #state() {
    return this.engine.PersistedState;
  }

  #write(news: Partial<EoActivityEngineState>) {
    change(this.#state, news);
  }

  get company(): CompanyRules {
    const { Activities, CompanySettings } = this.engine.Session;
    const { ActivitiesDriveId, ActivitiesDriveTimeout, ActivitiesStopTimeout } = CompanySettings.Item;
    return {
      driveId: ActivitiesDriveId,
      includesDriving: (activityId) => Activities.LookupActivity(activityId)?.Driving === true,
      shortDriveMs: ActivitiesStopTimeout * 1000,
      // Entries have whole seconds.
      shortStopMs: Math.max(1, ActivitiesDriveTimeout) * 1000,
    };
  }

  // What is known

  /** He is asked how it begins, and may work already. */
  open() {
    const now = Date.now();
    updateFacts(this.#state);
    const { UserId } = this.#state;
    const { Id } = this.engine.Session.User.Item;
    // The same question may be open since before his logoff, or since a colleague left.
    const isOld = this.isOverAt(now) || (UserId !== 0 && UserId !== Id);
    if (isOld) this.#write({ Facts: [], LastPlace: null });
    this.#write({ UserId: Id, LogoffMoment: 0 });
    const worked = this.#worked;
    // The phone's own service tells what it has seen meanwhile.
    if (worked && !this.engine.Session.BackgroundService.IsUsable)
      change(worked, reopened(worked, now, this.company));
    this.noteSign(now);
    this.note("asked", now);
  }

  /** What he did before he answered how it begins is asked on its own. */
  begin({ companionId, last }: Beginning): EoActivityEvent[] {
    const now = Date.now();
    const { Left, UserId } = this.#state;
    const facts = sinceRest(this.#state.Facts, now);
    const signs = withoutSilences(facts, this.company);
    const moment = beginOf(signs, now, Math.max(this.company.shortStopMs, answeringMs), last?.moment);
    // What he hasn't answered about it yet is still open.
    const isSame = Left?.UserId === UserId && !isOverAt(facts[0]?.Moment ?? now, Left);
    const left = last && isSame ? Left : undefined;
    this.#write({
      Left: null,
      OperatorIdSecond: companionId,
      ShiftBeginNew: left?.ShiftBeginNew ?? !last,
      ReceivingEvents: true,
      LastSeen: now,
      Facts: [...(left?.Facts ?? []), ...facts],
      Stretches: [...(left?.Stretches ?? []), [moment, this.#rideId]],
      Told: left?.Told ?? [],
      ToldDriveId: left?.ToldDriveId ?? 0,
      Moments: left?.Moments ?? [],
      LastPlace: this.#state.LastPlace ?? left?.LastPlace ?? null,
    });
    if (last) {
      const { activityId: ActivityId } = last;
      const turned = left ? lastChange(left, facts) : moment;
      // Who has driven may have done so for a while only.
      const since = this.company.includesDriving(ActivityId) ? Math.max(turned, moment) : turned;
      this.note("did", since, { ActivityId, Until: Math.max(moment, last.moment) });
    }
    this.note("begins", moment);
    if (moment < now) this.note("begins", now);
    if (!last) return [];
    const event = this.toEvent({
      ...last,
      rideId: this.#rideId,
      taskId: this.#taskId,
      isBegin: false,
      moment: Math.min(last.moment, moment),
    });
    event.FloatingBeforeMoment = true;
    return [event];
  }

  /** His vehicle is here, which nobody knew since the app is open. */
  locate(position: KVOPosition) {
    const worked = this.#worked;
    if (worked) change(worked, located(worked, position, this.company, Date.now()));
  }

  /** In which he has worked last. Who was only asked how it begins hasn't worked since. */
  get #worked(): EoActivityEngineState | null {
    const hasWorked = this.#state.Facts.some(({ Kind }) => Kind !== "asked");
    return hasWorked ? this.#state : this.#state.Left;
  }

  /** For so long his phone may still take to find out where he is, and with that what he did while the app was closed. */
  get locatingMs(): number {
    const isOpen = this.#state.Facts.some(isUnmeasured);
    const isLocated = this.engine.Session.Location.LastPosition !== null;
    return isOpen && !isLocated ? this.#begunAt + locatingMs - Date.now() : 0;
  }

  /** An earlier version has left only what he does, what he was asked, and not from where that is known. */
  adopt() {
    updateFacts(this.#state);
    const { CurrentActivityId, CurrentMoment, Facts, QueryPreviousActivity } = this.#state;
    if (Facts.length) return;
    this.note("begins", read<PreviousQuestion>(QueryPreviousActivity)?.[0] ?? CurrentMoment);
    const { ConsolidatedTasks } = this.engine.Session;
    const saying = ConsolidatedTasks.HaveCurrentStartedTask ? "works" : "says";
    const kind = CurrentActivityId === this.company.driveId ? "drives" : saying;
    if (CurrentActivityId >= 0) this.note(kind, CurrentMoment, { ActivityId: CurrentActivityId });
    // The office has heard it, and which entry began the shift.
    this.takeNews();
  }

  note(Kind: FactKind, moment: number, more: Partial<ShiftFact> = {}) {
    const now = Date.now();
    const TaskId = this.#taskId;
    const fact = make(ShiftFact, { Kind, Moment: Math.min(moment, now), TaskId, ...more });
    this.#write({ Facts: sinceRest(withFact(this.#state.Facts, fact, this.company, now), now) });
  }

  /** Nobody saw his vehicle between the two moments. Where that began before his rest, it begins with his shift. */
  noteSilence(from: number, until: number, wayMs: number) {
    const begin = Math.max(from, this.#state.Facts[0]?.Moment ?? 0);
    this.note("unseen", begin, { Until: until, DrivenMs: wayMs });
  }

  /** Whether his vehicle is known to drive off or to come to stand later than that. */
  movesAfter(moment: number): boolean {
    return this.#state.Facts.some((fact) => isMove(fact) && fact.Moment > moment);
  }

  /** What he does goes on, on another ride or on none. */
  changeRide() {
    this.#write({ Stretches: [...this.#state.Stretches, [Date.now(), this.#rideId]] });
  }

  /** What is left of it where the app has ended in its middle, or before he had said how it begins. */
  get unfinished(): Partial<EoActivityEngineState> | undefined {
    const { Facts, LastPlace, LastSeen, Left, NewMoment, ReceivingEvents, UserId } = this.#state;
    if (ReceivingEvents) return { Left: this.#state };
    return Left || Facts.length ? { Facts, LastPlace, LastSeen, Left, NewMoment, UserId } : undefined;
  }

  /** In an empty record: with that he may still go on. */
  keep(unfinished: Partial<EoActivityEngineState>) {
    this.#write(unfinished);
  }

  get #rideId(): number {
    return this.engine.Session.Rides.currentRideId ?? 0;
  }

  get #taskId(): number {
    return this.engine.Session.User.Item.StartedTaskId;
  }

  // What that makes of his shift

  get #periods(): readonly Period[] {
    const { Facts, Told } = this.#state;
    const periods = periodsOf(Facts, this.company, this.#isLasting);
    const end = Facts.find(({ Kind }) => Kind === "ends");
    if (!end) return periods;
    const told = Math.max(...Told.map(([moment]) => moment));
    return closedAt(end.Moment, periods, this.company.shortStopMs, told);
  }

  /** Whether the last move that is noted has lasted for long enough to count. */
  get #isLasting(): boolean {
    const { DriveMoment, DrivingDumb, DrivingSmartState, StopMoment } = this.engine.Session.Location;
    const noted = this.#state.Facts.findLast(isMove)?.Moment ?? 0;
    // What has begun after it may have yet to be noted, or only go on with what he did before a short stop.
    const isOver = noted < (DrivingDumb ? DriveMoment : StopMoment);
    return isOver || DrivingDumb === (DrivingSmartState === "DRIVING");
  }

  get running(): Period {
    const { CurrentActivityId, CurrentExplicit, CurrentMoment } = this.#state;
    return { activityId: CurrentActivityId, isExplicit: CurrentExplicit, moment: CurrentMoment };
  }

  /** When he has said how it begins, or goes on. */
  get #begunAt(): number {
    return this.#state.Facts.findLast(({ Kind }) => Kind === "begins")?.Moment ?? 0;
  }

  /** What he did before he said how his shift begins is asked on its own. */
  get gap(): Gap | undefined {
    const periods = this.#periods;
    const i = periods.findIndex(({ activityId }) => activityId === unknownActivity);
    const { moment: from, drivenMs } = periods[i] ?? {};
    if (from === undefined) return undefined;
    const ends = [periods[i + 1]?.moment ?? from, this.#begunAt];
    const until = ends.filter((moment) => moment - from >= this.company.shortStopMs);
    return { from, until: until.length ? Math.min(...until) : undefined, drivenMs };
  }

  /** A company that has another activity for driving by now isn't told its earlier drives again. */
  get #told(): readonly ToldEntry[] {
    const { Told, ToldDriveId } = this.#state;
    const { driveId } = this.company;
    return Told.map(([moment, id, ...rest]) => [moment, id === ToldDriveId ? driveId : id, ...rest]);
  }

  /** Brings the record up to date. */
  takeNews(): ShiftNews {
    const { Facts, Stretches } = this.#state;
    const told = this.#told;
    const periods = this.#periods;
    const running = periods.at(-1);
    if (!running) return { events: [], isPresent: false };
    // While nothing is known of his shift, or of how it goes on, there is nothing to tell.
    const isFirst = periods.length === 1 || running.moment === this.#begunAt;
    const hasYetToSay = running.activityId === unknownActivity && isFirst;
    const known = hasYetToSay ? periods.slice(0, -1) : periods;
    const news = newsFor(told, known, Stretches, this.#state.ShiftBeginNew);
    const earlier = periods.at(-2);
    const isOff = hasYetToSay || Facts.some(({ Kind }) => Kind === "ends");
    this.#write({
      Told: withNews(told, news),
      ToldDriveId: this.company.driveId,
      OldActivityId: earlier?.activityId ?? noActivity,
      OldExplicit: earlier?.isExplicit ?? false,
      OldMoment: earlier?.moment ?? 0,
      CurrentActivityId: isOff ? noActivity : running.activityId,
      CurrentExplicit: running.isExplicit,
      CurrentMoment: running.moment,
      CurrentRideId: this.#rideId,
    });
    return {
      events: news.map((entry) => this.toEvent(entry)),
      isPresent: (news.at(-1)?.moment ?? 0) >= running.moment,
    };
  }

  /** It stands behind all earlier ones. */
  toEvent(entry: Entry): EoActivityEvent {
    const { Session } = this.engine;
    const state = this.#state;
    const takesTime = quorvaSupportsLargeOrderedBy(Session.CompanySettings.Item.VersionKarvo);
    const { orderedBy, moments } = placeEvent(state.Moments, entry.moment, takesTime, Date.now());
    state.Moments = moments;
    return toActivityEvent(Session, entry, orderedBy, state.OperatorIdSecond);
  }

  // Whether he still works

  /** He has logged off before, or forgotten that: nobody has seen him for as long as a rest takes. */
  isOverAt(moment: number): boolean {
    return isOverAt(moment, this.#state);
  }

  /** Who has forgotten to end it has worked until he was last seen. */
  get end(): number {
    const { LastSeen, LogoffMoment } = this.#state;
    const now = Date.now();
    return LogoffMoment || (isRest(LastSeen, now) ? LastSeen : now);
  }

  /** It ends now, unless it has before, once his phone has told all that it has seen of it, or after a restart. */
  noteLogoff() {
    const now = Date.now();
    if (!this.isOverAt(now)) this.#write({ LogoffMoment: now });
  }

  noteSign(moment: number) {
    this.#write({ LastSeen: Math.max(this.#state.LastSeen, moment) });
  }

  // What he is asked

  get isWaitingForAnswer(): boolean {
    return this.#state.WaitingForQuery;
  }

  /** What he does since that moment; after a restart he is asked as before. Who has just begun his shift expects it. */
  currentQuestion(from: number): CurrentQuestion {
    const { FirstCurrentActivityQuestionAsked, QueryCurrentActivity } = this.#state;
    const asked = read<CurrentQuestion>(QueryCurrentActivity);
    const isFirst = !FirstCurrentActivityQuestionAsked;
    return asked?.[0] === from ? asked : [from, isFirst, isFirst && from <= this.#begunAt];
  }

  /** He is asked this now, and nothing else any more. */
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
    const state = this.#state;
    state.NewMoment = Date.now();
    state.LastPlace = this.engine.Session.Location.LastPosition ?? state.LastPlace;
  }
}

const write = (question?: readonly unknown[]) => (question ? JSON.stringify({ ...question }) : "");

function read<Question>(text: string): Question | undefined {
  return text.trim() ? (Object.values(JSON.parse(text)) as Question) : undefined;
}

/**
 * Since when he does what he did last: since the app closed, or since nobody knows what he does, unless something has
 * happened after that.
 */
function lastChange(left: EoActivityEngineState, since: readonly ShiftFact[]): number {
  const { CurrentActivityId, CurrentMoment, NewMoment } = left;
  const begin = CurrentActivityId === unknownActivity ? CurrentMoment : NewMoment;
  return Math.max(
    begin,
    ...since.filter(({ Kind }) => !["asked", "did", "unseen"].includes(Kind)).map(({ Moment }) => Moment),
  );
}

const isRest = (from: number, until: number) => until - from >= longAbsenceMs;

/**
 * He works since he has said how his shift begins, or has driven off before. Where he has left a question about it alone
 * for longer, he may have worked since that. `toldUntil`: he has said what he did until then.
 */
function beginOf(facts: readonly ShiftFact[], now: number, patienceMs: number, toldUntil?: number): number {
  const momentOf = (fact?: ShiftFact) => Math.min(fact?.Moment ?? now, now);
  const signs = facts.filter(({ Kind }) => Kind === "asked" || Kind === "drives");
  const isMeant = ({ Kind, Moment }: ShiftFact, i: number) =>
    Kind === "asked" && (signs[i + 1]?.Moment ?? now) - Moment < idleMs;
  const drive = momentOf(signs.find(({ Kind }) => Kind === "drives"));
  const asked = toldUntil ?? momentOf(signs.find(isMeant));
  return drive - asked < patienceMs ? drive : asked;
}

const isOverAt = (moment: number, { LastSeen, LogoffMoment }: EoActivityEngineState) =>
  isRest(LastSeen, moment) || moment > (LogoffMoment || moment);

/**
 * A private drive with the phone in his pocket is no part of the shift that he begins after a rest, also where his phone
 * tells of it only then.
 */
function sinceRest(facts: readonly ShiftFact[], now: number): ShiftFact[] {
  const begin = facts.findIndex(({ Kind }) => Kind === "begins");
  const early = begin < 0 ? facts : facts.slice(0, begin);
  const beforeRest = early.findLastIndex(({ Moment }, i) => isRest(Moment, facts[i + 1]?.Moment ?? now));
  return facts.slice(beforeRest + 1);
}
