/*
 * Walks a simulated driver through random steps and checks that the office ends up with exactly
 * the rides he made. One seeded generator makes all choices, so a failing walk can be repeated
 * from its seed. RandomRides keeps its own account next to the app: done for starts and ends,
 * readings for the odometer. begin must come first, then takeStep any number of times, then
 * finish, which repairs the surroundings and collects what arrived. The test compares that with
 * the account.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { unixTimestampToISODate } from "../../helpers/dates";
import { settle } from "../../testing/memorySession";
import { type RidingDriver, ridingDriver } from "../../testing/ridingDriver";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { RidesAskForMileageModeOption } from "../session/companySettings/options";
import { SessionOperationMode } from "../session/SessionOperationMode";
import { type EoQVChangeOfRide, RideEventType } from "./EoQVChangeOfRide";

const { Always, Never } = RidesAskForMileageModeOption;

beforeEach(() => {
  // With a fake clock the walk can let minutes pass at once, and the moments of the events are the
  // same on each run.
  vi.useFakeTimers({ now: new Date(2027, 7, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A driver who is asked at each start and end, and an office that now and then doesn't want to know. */
class RandomRides {
  /** Each start and end, in the order in which they happened. */
  readonly done: [rideId: number, eventType: RideEventType][] = [];
  /** What he read on the odometer, and when. */
  readonly readings: [kilometers: number, moment: string][] = [];
  /** The office wanted to know each reading, and he has stayed for each question. */
  areAllWanted = true;
  readonly #random: () => number;
  #driver!: RidingDriver["driver"];
  #odometer!: RidingDriver["odometer"];
  /**
   * The ride seen at the last look; #look compares it with the current one to notice starts and
   * ends.
   */
  #running: number | null = null;

  constructor(seed: number) {
    this.#random = seededRandom(seed);
    // Code that calls Math.random draws from the same generator, so its choices repeat with the
    // seed too. One extra draw anywhere shifts the rest of the walk.
    vi.spyOn(Math, "random").mockImplementation(this.#random);
  }

  async begin() {
    const { driver, odometer } = await ridingDriver();
    this.#driver = driver;
    this.#odometer = odometer;
    return this;
  }

  /**
   * The names go into the story shown on failure, and each has the same chance. Answering is
   * listed under two names, which doubles its chance. The app is killed only when no work waits to
   * be stored, since such work would be lost.
   */
  readonly #steps: Record<string, () => unknown> = {
    "he starts a ride": () => this.#start(),
    "he ends the ride and starts the next": async () => {
      this.#end();
      await settle(this.#pick([1, 1000]));
      // Records the end before the next start takes its id from the length of done. After one
      // start and one end the next ride is 3.
      this.#look();
      this.#start();
    },
    "he taps twice on the end of the ride": () => {
      this.#end();
      this.#end();
    },
    "he answers": () => this.#answer(),
    "he reads the odometer": () => this.#answer(),
    "he logs off": () => this.#session.requestStop(),
    "he logs off at once": () => {
      // Leaving at once cuts off an open question, so a missing reading is allowed from then on if
      // some event's record is not dirty yet.
      this.areAllWanted &&= !this.#rides.Items.some((event) => !event.RM_ChangeOfRide.IsDirty);
      void this.#session.stop();
    },
    "the app is killed": () => this.#session.hasUnstoredWork || this.#driver.restartApp(),
    "the line comes or goes": () => {
      const { network } = this.#driver;
      network.isOnline = !network.isOnline;
      network.cut();
    },
    "answers get lost": () => {
      // Either no frame is lost or about three in ten; a lost one arrives as an empty string.
      const lost = this.#pick([0, 0.3]);
      this.#driver.network.passFrame = (frame) => (this.#random() < lost ? "" : frame);
    },
    "the phone is full or has room": () => {
      this.#driver.store.isFull = !this.#driver.store.isFull;
    },
    "the office changes its mind": () => {
      const { CompanySettings } = this.#driver.company;
      // Always is listed twice, so Never comes up about once in three times.
      const mode = this.#pick([Never, Always, Always]);
      // Once false, the flag stays false: one event without a reading is enough to excuse a zero
      // at the end.
      this.areAllWanted &&= mode === Always;
      CompanySettings.assign({ RidesAskForMileageMode: mode });
      this.#driver.network.cut();
    },
  };

  async takeStep(): Promise<string> {
    if (!this.#session.Started) await this.#driver.logIn();
    this.#look();
    const name = this.#pick(Object.keys(this.#steps));
    await this.#steps[name]?.();
    // The wait varies from none to a minute, so the next step can fall into the middle of an
    // unfinished one.
    await settle(this.#pick([0, 1000, 3000, 60_000]));
    this.#look();
    return `${name}, then ${this.#rides.currentRideId}`;
  }

  get #session() {
    return this.#driver.session;
  }
  get #rides() {
    return this.#session.Rides;
  }

  /**
   * Scales the draw to an index: 0.7 with three items gives 2.1, so the item at index 2.
   */
  #pick<T>(items: readonly T[]): T {
    return items[Math.floor(this.#random() * items.length)] as T;
  }

  /** Also a logoff ends a ride. */
  #look() {
    const { SessionDataLoaded, State } = this.#session;
    // While the data aren't loaded or the session is over, the ride id says nothing about the
    // driver's ride and would be noted as a false end.
    if (!SessionDataLoaded || State.IsOver || this.#running === this.#rides.currentRideId) return;
    // A change from ride 1 to ride 3 between two looks is noted as the end of 1 and then the start
    // of 3. Ids begin at 1, so the truth test misses none.
    if (this.#running) this.done.push([this.#running, RideEventType.EndOfRide]);
    this.#running = this.#rides.currentRideId;
    if (this.#running) this.done.push([this.#running, RideEventType.StartOfRide]);
  }

  #start() {
    // done grows with each start, so a ride never gets the id of an earlier one.
    if (!this.#session.LogoffPending) this.#rides.startup(this.done.length + 1);
  }

  #end() {
    const { LogoffPending, OperationMode } = this.#session;
    if (LogoffPending) return;
    // Nobody asks while the app doesn't know where he is.
    this.areAllWanted &&= OperationMode === SessionOperationMode.Normal;
    // Not awaited, because it can wait for the questions and the network while the walk goes on.
    void this.#rides.stopRide();
  }

  #answer() {
    if (!this.#odometer.isOpen) return;
    // Each reading is one higher than the last, 1000, 1001 and so on, so it identifies the answer
    // it came from.
    const reading = 1000 + this.readings.length;
    this.readings.push([reading, unixTimestampToISODate(Date.now())]);
    this.#odometer.answer(reading);
  }

  /** What the company has in the end, each event once. */
  async finish() {
    const { network, store, company } = this.#driver;
    Object.assign(network, { isOnline: true, passFrame: (frame: string) => frame });
    store.isFull = false;
    const received = new Map<string, EoQVChangeOfRide>();
    let isLoggedIn = false;
    // Each round lets a minute pass and answers one open question. It stops early once the driver
    // is logged in and all his events have arrived; after 60 rounds the comparison in the test
    // reports what is missing.
    for (let waited = 0; waited < 60 && !(isLoggedIn && received.size === this.done.length); waited++) {
      if (!this.#session.Started) await this.#driver.logIn();
      this.#answer();
      await settle(60_000);
      this.#look();
      isLoggedIn = this.#session.Started && !this.#session.LogoffPending;
      // An event that arrives again replaces its earlier copy but keeps its place in the map, so
      // repeats don't disturb the order.
      for (const event of company.ChangeOfRides) received.set(`${event.RideId} ${event.EventType}`, event);
    }
    return [...received.values()];
  }
}

test.each(seedsUpTo(5))(
  "whatever happens on walk %i, the office hears of each start and end once, in order, with its reading and its time",
  async (seed) => {
    const rides = await new RandomRides(seed).begin();
    const story = [`Walk ${seed}`];
    for (let step = 0; step < 40; step++) story.push(await rides.takeStep());
    const received = await rides.finish();
    const told = received.map(({ RideId, EventType }) => [RideId, EventType]);
    expect(told, story.join("\n")).toEqual(rides.done);

    const moments = received.map(({ Moment }) => Date.parse(Moment));
    // Compares with a sorted copy, so equal moments pass and a step back in time fails.
    expect(moments, story.join("\n")).toEqual(moments.toSorted((a, b) => a - b));
    // One that was made for several events bears the time of the last.
    const readings = new Map(received.map(({ MileageKms, Moment }) => [MileageKms, Moment]));
    // Zero stands for an event without a reading. Removing it leaves the real readings for the
    // next check.
    if (readings.delete(0)) expect(rides.areAllWanted, story.join("\n")).toBe(false);
    expect([...readings], story.join("\n")).toEqual(rides.readings);
  },
);
