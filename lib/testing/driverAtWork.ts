import { vi } from "vitest";
import { delayMilliseconds } from "../helpers/timers";
import type { EoQVActivityChanged } from "../library/activityEngine/EoQVActivityChanged";
import type { ContinueShiftAnswer } from "../library/activityEngine/EventTypes";
import type { SessionController } from "../library/session/SessionController";
import type { ZQDataSet } from "../selftest/backEnd/ZQDataSet";
import { settle } from "./memorySession";
import { Photographer } from "./photographer";
import { SimulatedLocationService } from "./simulatedBackgroundGeolocation";
import { iPhone } from "./simulatedPhone";

const stepMs = 30_000;

/** Those of the virtual company. */
const activities = { driving: 2, waiting: 4, pause: 8, loading: 9, unloading: 10 };
export type Activity = keyof typeof activities;

/** What is done from a moment on. */
interface Entry {
  readonly moment: number;
  readonly activityId: number;
  readonly rideId?: number;
}

/**
 * A driver whose hours are registered. He knows what he does, and says so when the app asks him; his phone notices
 * when he drives. What he did stands in his diary, to be compared with what the company has:
 *
 *     const driver = await new DriverAtWork().startApp();
 *     await driver.does("waiting", 10);
 *     await driver.does("driving", 30);
 *     expect(driver.hours).toEqual(["08:00 waiting", "08:10 driving"]);
 */
export class DriverAtWork extends Photographer {
  protected override readonly device = iPhone();
  readonly phone = new SimulatedLocationService();
  /** Without it he has an iPhone, on which the app finds out by itself whether he drives. */
  override locationService? = this.phone;
  readonly diary: Entry[] = [];
  shiftAnswer: ContinueShiftAnswer = "NewShift";
  /** With whom he drives, and what he types as the other's password, one after the other. */
  companion?: { operatorId: number; passwords: string[] };
  /** How long he leaves a question alone; `Infinity` for one that he never answers. */
  answersAfterMs = 0;
  /** Questions to which he never says anything: "now". */
  readonly ignored = new Set<string>();
  /** Time passes without the app: nothing of it runs until it wakes up. */
  isAppAsleep = false;
  /** What he was asked, newest last. */
  readonly questions: string[] = [];
  #place = 0;
  /** Since when the vehicle moves or stands. */
  #trip = { isDriving: false, since: 0 };
  /** The last that the phone has noticed to last: it tells only of changes. */
  #isNoticedDriving = false;

  constructor(changeCompany?: (data: ZQDataSet) => void) {
    super(changeCompany, (session) => this.sitDown(session));
  }

  /** The app starts, with whatever it finds on the device. */
  protected sitDown(session: SessionController) {
    const { ActivityEngine: engine } = session;
    engine.OnQuerySecondOperator.subscribeToEvent(null, () =>
      this.#answer("second", () => ({
        operatorId: this.companion?.operatorId ?? 0,
        password: this.companion?.passwords.shift() ?? "",
      })),
    );
    engine.OnQueryContinueShift.subscribeToEvent(null, () => this.#answer("shift", () => this.shiftAnswer));
    engine.OnQueryContinueShiftLastActivity.subscribeToEvent(null, (until) =>
      this.#answer("last", () => this.#activityAt(until)),
    );
    engine.OnQueryCurrentActivity.subscribeToEvent(null, (from) =>
      this.#answer("now", () => [this.#activityAt(Date.now()), from]),
    );
    engine.OnQueryPreviousActivity.subscribeToEvent(null, (from, until) =>
      this.#answer("then", () => this.#mainActivity(from, until)),
    );
  }

  async #answer<Answer>(question: string, find: () => Answer): Promise<Answer> {
    this.questions.push(`${timeOf(Date.now())} ${question}`);
    const isIgnored = this.ignored.has(question) || this.answersAfterMs === Number.POSITIVE_INFINITY;
    if (isIgnored) return new Promise(() => {});
    await delayMilliseconds(this.answersAfterMs);
    // Who drives looks at the road.
    while (question === "now" && this.isDriving) await delayMilliseconds(stepMs);
    return find();
  }

  #activityAt(moment: number): number {
    return this.diary.findLast((entry) => entry.moment <= moment)?.activityId ?? activities.waiting;
  }

  /** What he did for the longest time between the two moments. */
  #mainActivity(from: number, until: number): number {
    const lasted = ({ moment }: Entry, i: number) =>
      Math.min(until, this.diary[i + 1]?.moment ?? until) - Math.max(from, moment);
    const times = this.diary.map(lasted);
    return this.diary[times.indexOf(Math.max(...times))]?.activityId ?? activities.waiting;
  }

  /** Goes on for some minutes, also while the app is closed. */
  async does(activity: Activity, minutes: number) {
    this.diary.push({ moment: Date.now(), activityId: activities[activity] });
    await this.goesOn(minutes, activity === "driving");
  }

  async goesOn(minutes: number, isDriving = this.#trip.isDriving) {
    if (isDriving !== this.isDriving) this.#report(isDriving);
    for (let ms = 0; ms < minutes * 60_000; ms += stepMs) {
      this.#place += isDriving ? 1 : 0;
      const place = [50 + this.#place / 100, 4, isDriving ? 20 : 0] as const;
      if (this.locationService) this.phone.moveTo(...place);
      this.vehicle.moveTo(...place);
      if (this.isAppAsleep) vi.setSystemTime(Date.now() + stepMs);
      else await settle(stepMs);
      this.#notice();
    }
  }

  /** He says in the app that he does something else now. */
  async turnsTo(activity: Activity, minutes: number) {
    this.session.ActivityEngine.setManualChosenActivity(activities[activity], Date.now());
    await this.does(activity, minutes);
  }

  /** The phone's service tells a drive from a traffic light, and a stop too; what the app says holds until it sees more. */
  #notice() {
    const { forcedDriving } = this.phone;
    this.phone.forcedDriving = undefined;
    this.#isNoticedDriving = forcedDriving ?? this.#isNoticedDriving;
    if (forcedDriving === !this.isDriving) this.#report(this.isDriving);
    const { isDriving, since } = this.#trip;
    const hasLasted = Date.now() - since >= (isDriving ? 60_000 : 120_000);
    if (isDriving === this.#isNoticedDriving || !hasLasted) return;
    this.#isNoticedDriving = isDriving;
    this.phone.driveForLong(isDriving, since);
  }

  #report(isDriving: boolean) {
    this.#trip = { isDriving, since: Date.now() };
    this.phone.drive(isDriving);
  }

  nextStop(activity: "loading" | "unloading") {
    const kind = activity === "loading" ? "IsLoadTask" : "IsUnloadTask";
    const { Items } = this.session.ConsolidatedTasks;
    return Items.find(({ IsCompleted, FirstTask }) => !IsCompleted && FirstTask[kind]);
  }

  /** At his next stop of that kind, from its start to its completion. */
  async worksAtStop(activity: "loading" | "unloading", minutes: number) {
    const stops = this.session.ConsolidatedTasks;
    const stop = this.nextStop(activity);
    if (!stop) throw new Error(`There is no stop left for ${activity}`);
    await stops.acceptConsolidatedTask(stop.TaskId);
    await stops.startCurrentConsolidatedTask(true);
    await this.does(activity, minutes);
    await inTime(this.session.ConsolidatedTasks.completeCurrentConsolidatedTask());
  }

  /** For a driver who has logged in the phone's service begins anew, and finds out again that he drives. */
  override async logIn(...names: Parameters<Photographer["logIn"]>) {
    await super.logIn(...names);
    this.#isNoticedDriving = false;
    if (this.isDriving) this.#report(true);
  }

  async logOff() {
    void this.session.requestStop();
    await settle(60_000);
  }

  /** What the company has of his hours, one line for each change: "08:10 driving". */
  get hours(): string[] {
    const entries = entriesOf(this.company.ActivityChanges);
    return entries.filter(({ activityId }, i) => entries[i - 1]?.activityId !== activityId).map(lineOf);
  }

  get isDriving(): boolean {
    return this.#trip.isDriving;
  }

  /** What he really did, to be compared with it. */
  get ownHours(): string[] {
    return this.diary.map(lineOf);
  }
}

/** Lets as much time pass as it takes. */
async function inTime<T>(work: Promise<T>): Promise<T> {
  let isDone = false;
  const done = () => {
    isDone = true;
  };
  work.then(done, done);
  while (!isDone) await settle(10);
  return work;
}

const nameOf = (activityId: number) =>
  Object.entries(activities).find(([, id]) => id === activityId)?.[0] ?? String(activityId);

const lineOf = ({ moment, activityId }: Entry) => `${timeOf(moment)} ${nameOf(activityId)}`;

const timeOf = (moment: number) => new Date(moment).toTimeString().slice(0, 5);

/** In order, without what he did before his shift went on. Of what was said of the same second the last counts. */
export function entriesOf(changes: readonly EoQVActivityChanged[]): Entry[] {
  const inOrder = changes
    .filter(({ FloatingBeforeMoment }) => !FloatingBeforeMoment)
    .map(({ ActivityId, Moment, OrderedBy, RideId }) => ({
      moment: Date.parse(Moment),
      activityId: ActivityId,
      rideId: RideId,
      order: OrderedBy,
    }))
    .sort((a, b) => a.moment - b.moment || a.order - b.order);
  return inOrder.filter(({ moment }, i) => inOrder[i + 1]?.moment !== moment);
}
