/** Random shifts on which the app is killed, the network fails and the driver leaves questions alone. */
import { afterEach, expect, test, vi } from "vitest";
import { onAny } from "../../base/events";
import { settings } from "../../settings";
import { type Activity, DriverAtWork, entriesOf } from "../../testing/driverAtWork";
import { settle } from "../../testing/memorySession";
import { Chance } from "../../testing/randomPlan";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { after, atOnce, never } from "../../testing/simulatedBackgroundGeolocation";
import type { SessionController } from "../session/SessionController";
import { unknownActivity } from "./Period";

const minute = 60_000;
/** So long it takes until it counts that he drives or stands. */
const marginMs = 2.5 * minute;

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const colleague = "mia";

const clockOf = (moment: number) => new Date(moment).toTimeString().slice(0, 8);

/** So long he may take to say how his shift begins, without having worked meanwhile. */
const answeringMs = 2 * minute;

/** Begins with the answers at the start of his shift, or with the question where he has left that alone. */
interface Shift {
  readonly from: number;
  until: number;
  /** He has gone on with one in whose middle the app had ended. */
  readonly goesOn: boolean;
}

class RandomDriver extends DriverAtWork {
  readonly story: string[] = [];
  readonly #shifts: Shift[] = [];
  /** On which ride he was since when; 0 for none. */
  readonly #rides: { readonly moment: number; readonly rideId: number }[] = [];
  #closedAt = 0;
  /** Since when he has been asked how his shift begins. */
  #askedAt = 0;

  constructor(
    private readonly chance: Chance,
    /** He answers each question at once, so that nothing stays unknown. */
    private readonly isDiligent: boolean,
    private readonly hasIPhone: boolean,
  ) {
    super(({ Operators }) => {
      const [driver] = Operators;
      if (driver) Operators.push({ ...driver, LoginName: colleague, OperatorId: 2, UserId: 2 });
    });
    if (hasIPhone) this.locationService = undefined;
  }

  protected override sitDown(session: SessionController) {
    super.sitDown(session);
    const { OnActivityEngineIsReceivingEvents, OnStarted, OnStopped } = session.ActivityEngine;
    const { Rides } = session;
    const noteRide = () => void this.#rides.push({ moment: Date.now(), rideId: Rides.currentRideId ?? 0 });
    onAny([Rides.OnStarted, Rides.OnStopped, OnStarted], null, noteRide);
    OnStarted.subscribeToEvent(null, () => {
      this.#askedAt ||= Date.now();
    });
    OnActivityEngineIsReceivingEvents.subscribeToEvent(null, () => {
      const askedAt = this.#askedAt;
      this.#askedAt = 0;
      if (session.RestoringSession) return;
      // An app that was closed and didn't take up his session has left the shift open.
      const isLeft = this.#shifts.at(-1)?.until === Number.POSITIVE_INFINITY;
      this.#endShift(this.#closedAt);
      const isNew = this.shiftAnswer === "NewShift";
      // Who goes on with his shift says what he did until then in one word.
      const from = isNew && Date.now() - askedAt >= answeringMs ? askedAt : Date.now();
      this.#shifts.push({ from, until: Number.POSITIVE_INFINITY, goesOn: isLeft && !isNew });
    });
    OnStopped.subscribeToEvent(null, () => {
      this.#askedAt = 0;
      this.#endShift(Date.now());
    });
  }

  #endShift(moment: number) {
    const shift = this.#shifts.at(-1);
    if (shift) shift.until = Math.min(shift.until, moment);
  }

  override closeApp() {
    super.closeApp();
    this.#closedAt = Date.now();
  }

  async work() {
    await this.startApp();
    await this.does("waiting", 3);
    for (let i = 0; i < 25; i++) {
      const steps = [this.drive, this.drive, this.drive, this.stand, this.stand, this.stand, this.workAtStop];
      const events = [this.changeRide, this.changeNetwork, this.changePhone, this.changeMind];
      const ends = [
        this.restart,
        this.closeForAWhile,
        this.sleep,
        this.endShift,
        this.changeDriver,
        this.onlyLook,
      ];
      const step: () => Promise<unknown> = this.chance.pick([
        ...steps,
        ...steps,
        ...events,
        ...events,
        ...ends,
      ]);
      const time = clockOf(Date.now());
      this.story.push(`${time} ${step.name} ${(await step.call(this)) ?? ""}`);
    }
    await this.#comeToRest();
  }

  get #minutes() {
    return 3 + this.chance.below(10);
  }

  async drive() {
    await this.does("driving", this.#minutes);
    // A traffic light.
    if (this.chance.below(3)) return "";
    await this.goesOn(1, false);
    await this.goesOn(this.#minutes, true);
    return "with a traffic light";
  }

  async stand() {
    const activity = this.chance.pick<Activity>(["pause", "waiting"]);
    // After a drive and a task he is asked. Otherwise he says it himself, where he can.
    if (this.isDriving || this.#hasFinished) await this.does(activity, this.#minutes);
    else if (this.#canUseApp && this.session.ActivityEngine.SelectActivityEnabled)
      await this.turnsTo(activity, this.#minutes);
    else await this.goesOn(this.#minutes);
    if (this.chance.below(3)) return activity;
    await this.#moveTruck();
    return `${activity}, and moves the truck`;
  }

  get #lastEntry() {
    return this.diary.at(-1) as (typeof this.diary)[number];
  }

  get #hasFinished(): boolean {
    const { CurrentActivityId, CurrentMoment } = this.session.ActivityEngine.ActivityInfo;
    return CurrentActivityId === unknownActivity && CurrentMoment > this.#lastEntry.moment;
  }

  /** It was in the way. He goes on with the same. */
  async #moveTruck() {
    const { activityId } = this.#lastEntry;
    await this.does("driving", 0.5);
    this.diary.push({ moment: Date.now(), activityId });
    await this.goesOn(this.#minutes, false);
  }

  get #canUseApp(): boolean {
    const { ActivityEngine } = this.session;
    return ActivityEngine.isOperational && !ActivityEngine.WaitingForQuery;
  }

  async workAtStop() {
    const activity = this.chance.pick(["loading", "unloading"] as const);
    if (this.isDriving || !this.#canUseApp || !this.nextStop(activity)) return "not now";
    await this.worksAtStop(activity, this.#minutes);
    return activity;
  }

  async changeRide() {
    if (!this.#canUseApp) return "not now";
    const { Rides } = this.session;
    if (Rides.Started) await Rides.stopRide();
    else Rides.startup(1 + this.chance.below(5));
    return Rides.currentRideId;
  }

  async changeNetwork() {
    const { network } = this;
    const isLossy = this.chance.below(3) === 0;
    network.isOnline = !network.isOnline || isLossy;
    network.passFrame = isLossy ? (frame) => (Math.random() < 0.5 ? frame : "") : (frame) => frame;
    if (!network.isOnline) network.cut();
    return network.isOnline ? (isLossy ? "loses answers" : "is there") : "is gone";
  }

  /** Its service answers late, or not at all for a while. */
  async changePhone() {
    if (!this.session.BackgroundService.Started) return;
    this.phone.route = this.chance.pick([atOnce, after(3000), never]);
    if (this.phone.route !== never) return;
    await this.goesOn(2);
    this.phone.route = atOnce;
  }

  async changeMind() {
    if (this.isDiligent) return "";
    this.answersAfterMs = this.chance.pick([0, 0, 4 * minute, Number.POSITIVE_INFINITY]);
    return `answers after ${this.answersAfterMs / minute} minutes`;
  }

  async restart() {
    this.phone.route = atOnce;
    // Nobody is logged in again within a second.
    await settle(1000);
    await this.restartApp();
  }

  async closeForAWhile() {
    // Nobody would know what he did.
    if (!this.phone.runs) return "not now";
    this.closeApp();
    await this.does("driving", this.#minutes);
    if (this.chance.below(2)) await this.does("pause", this.#minutes);
    this.phone.route = atOnce;
    await this.startApp();
    return this.#hurry();
  }

  /** He may be faster than his phone, which has yet to say where he was. */
  async #hurry() {
    const wait = () => this.goesOn(1);
    const steps: (() => Promise<unknown>)[] = [this.workAtStop, this.changeRide, this.changeRide, wait];
    const done: unknown[] = [];
    for (let i = 0; i < 2; i++) {
      await settle(1000 + this.chance.below(3) * 5000);
      done.push(await this.chance.pick(steps).call(this));
    }
    return `and then ${done}`;
  }

  /** The app does, and the phone's service tells it everything at once when it wakes up. */
  async sleep() {
    if (this.hasIPhone) return this.#sleepWithIPhone();
    if (!this.phone.runs) return "not now";
    this.isAppAsleep = true;
    await this.does("driving", this.#minutes);
    if (this.chance.below(2)) await this.does("pause", this.#minutes);
    this.#wakeUp();
    return this.#hurry();
  }

  #wakeUp() {
    this.isAppAsleep = false;
    this.session.OnReturnToFront.triggerEvent(3 * minute);
  }

  /** Where he is when he wakes it up tells whether he drove meanwhile, but nothing of several things. */
  async #sleepWithIPhone() {
    // Asked later about the time since a stop, he says what he does by then.
    if (this.#hasFinished) return "not now";
    this.isAppAsleep = true;
    await this.goesOn(this.#minutes);
    this.#wakeUp();
    await this.goesOn(1);
    return this.isDriving ? "on the road" : "at rest";
  }

  /** He hands over the truck and the phone, where there is a line: the phone may not know the other one. */
  async changeDriver() {
    await this.endShift(this.session.UserName === colleague ? settings.testDriver.userName : colleague);
    return this.session.UserName;
  }

  /** He wants to see what is planned, and goes on with what he does. His shift ends with that, and another one begins. */
  async onlyLook() {
    // Who drives looks at the road.
    if (this.isDriving) return "not now";
    for (const isOnlyLooking of [true, false]) {
      void this.session.setNewOperationMode(isOnlyLooking);
      await this.goesOn(2);
    }
    return "";
  }

  async endShift(next = this.session.UserName) {
    const isOther = next !== this.session.UserName;
    if (this.isDriving) await this.does("waiting", 1);
    await this.logOff();
    if (this.session.Started) void this.session.stop();
    await settle(2 * minute);
    this.shiftAnswer = this.chance.pick(["NewShift", "ContinueShift"] as const);
    if (isOther) this.#findNetwork();
    await this.logIn(next);
  }

  #findNetwork() {
    Object.assign(this.network, { isOnline: true, passFrame: (frame: string) => frame });
  }

  async #comeToRest() {
    this.#findNetwork();
    this.phone.route = atOnce;
    await this.goesOn(10);
    if (this.phone.runs) await this.#driveHome();
    await this.logOff();
    await settle(10 * minute);
  }

  /** Then he only opens the app to log off. */
  async #driveHome() {
    this.closeApp();
    await this.does("driving", this.#minutes);
    await this.does("waiting", this.#minutes);
    await this.startApp();
    await settle(this.chance.below(10) * 1000);
  }

  // What must hold

  /** Minutes in which the company has something else than he did. */
  get wrongMinutes(): string[] {
    const entries = entriesOf(this.company.ActivityChanges);
    const told = this.company.ActivityChanges.map(({ Moment }) => Date.parse(Moment));
    const wrong: string[] = [];
    for (const { from, until, goesOn } of this.#shifts) {
      // The last entry says until when he worked.
      const end = Math.max(...told.filter((moment) => moment <= until));
      for (let moment = from + marginMs; moment < Math.min(until - marginMs, end); moment += minute) {
        const [truth, ...others] = new Set(this.#didAround(moment));
        const entry = entries.findLast((other) => other.moment <= moment);
        const found = entry && (goesOn || entry.moment >= from - 1000) ? entry.activityId : unknownActivity;
        const isMissing = found === unknownActivity && !this.isDiligent;
        if (others.length || isMissing) continue;
        if (found !== truth) wrong.push(`${clockOf(moment)} ${found} instead of ${truth}`);
        // Entries have whole seconds.
        const [ride, ...more] = new Set([-1000, 1000].map((ms) => this.#rideAt(moment + ms)));
        if (!more.length && entry?.rideId !== ride) {
          wrong.push(`${clockOf(moment)} ride ${entry?.rideId} instead of ${ride}`);
        }
      }
    }
    return wrong;
  }

  /** What the company has twice, but not the same. */
  get contradictions(): string[] {
    const told = new Map<string, string>();
    return this.company.ActivityChanges.flatMap((change) => {
      const place = `${change.Moment} ${change.OrderedBy}`;
      // Each message has an id of its own.
      const text = JSON.stringify({ ...change, Id: 0 });
      const other = told.get(place) ?? text;
      told.set(place, text);
      return other === text ? [] : [other, text];
    });
  }

  #rideAt(moment: number): number | undefined {
    return this.#rides.findLast((ride) => ride.moment <= moment)?.rideId;
  }

  #didAround(moment: number): number[] {
    const before = this.diary.findLast((entry) => entry.moment <= moment - marginMs);
    const later = this.diary.filter(
      (entry) => entry.moment > moment - marginMs && entry.moment <= moment + marginMs,
    );
    return [...(before ? [before] : []), ...later].map(({ activityId }) => activityId);
  }
}

test.each(seedsUpTo(3))(
  "whatever happens in shift %i, the company has no hours that the driver didn't work, and none twice",
  async (seed) => {
    vi.useFakeTimers({ now: new Date(2027, 0, seed, 6) });
    vi.spyOn(console, "warn").mockReturnValue();
    // Apart from the steps, so that these don't depend on how often the app asks for one.
    vi.spyOn(Math, "random").mockImplementation(seededRandom(-seed));
    const driver = new RandomDriver(new Chance(seededRandom(seed)), seed % 2 === 0, seed % 3 === 0);
    await driver.work();
    expect(driver.contradictions).toEqual([]);
    expect(driver.wrongMinutes, [...driver.story, ...driver.hours].join("\n")).toEqual([]);
  },
  60_000,
);
