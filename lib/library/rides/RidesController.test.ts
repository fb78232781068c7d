import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setKvoUILib } from "../../base/kvouiProxy";
import { unixTimestampToISODate } from "../../helpers/dates";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { OdometerDialog } from "../../testing/odometer";
import { seededRandom } from "../../testing/seededRandom";
import { RidesAskForMileageModeOption } from "../session/companySettings/options";
import { type EoQVChangeOfRide, RideEventType } from "./EoQVChangeOfRide";
import { EoRideEvent } from "./EoRideEvent";
import { EoRidesState, MileageQuestionState } from "./EoRidesState";

const { Always, Never } = RidesAskForMileageModeOption;

// A day for each test: the throttles remember their last run.
let day = 0;
beforeEach(() => {
  day += 1;
  vi.useFakeTimers({ now: new Date(2027, 6, day, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

async function startDay(RidesAskForMileageMode = Always) {
  const odometer = new OdometerDialog();
  const driver = new DriverOnTheRoad(
    ({ CompanySettings }) => CompanySettings.assign({ RidesAskForMileageMode }),
    odometer.prepare,
  );
  await driver.startApp();
  return { driver, odometer };
}

test.each([
  ["started", 2],
  ["is asked", 3],
  ["answered", 2],
  ["ended", 3],
  ["is asked again", 3],
  ["answered again", 2],
])("a driver whose app dies offline when he has %s a ride is asked %i times", async (lastStep, asked) => {
  const { driver, odometer } = await startDay();
  driver.network.isOnline = false;
  driver.network.cut();
  const steps: Record<string, () => unknown> = {
    started: () => driver.session.Rides.startup(1),
    "is asked": () => settle(3000),
    answered: () => odometer.answer(1000),
    ended: () => void driver.session.Rides.stopRide(),
    "is asked again": () => settle(3000),
    "answered again": () => odometer.answer(1100),
  };
  for (const [step, take] of Object.entries(steps)) {
    await take();
    await settle(10);
    if (step === lastStep) await driver.restartApp();
  }
  driver.network.isOnline = true;
  await settle(60_000);
  expect(driver.company.ChangeOfRides).toMatchObject([
    { OperatorId: 1, RideId: 1, EventType: 100, MileageKms: 1000 },
    { OperatorId: 1, RideId: 1, EventType: 200, MileageKms: 1100 },
  ]);
  expect(driver.store.rows(EoRideEvent)).toEqual([]);
  expect(odometer.asked).toBe(asked);
});

test("a ride is over when the driver ends it; the office and the end of his shift wait for the odometer", async () => {
  const { driver, odometer } = await startDay();
  const { Rides, Questionnaires } = driver.session;
  const heard: unknown[] = [];
  Rides.OnStopped.subscribeToEvent(null, () => void heard.push("stopped", Rides.currentRideId));
  setKvoUILib({ Task: { checkForUncompletedTasksAndEndShift: () => heard.push("shift") } } as never);
  Rides.startup(1);
  await settle(3000);
  odometer.answer(1000);
  await settle(10);
  vi.spyOn(Questionnaires, "triggerHook").mockResolvedValueOnce(false);
  await Rides.stopRide();
  expect(Rides.currentRideId).toBe(1);

  const ended = Rides.stopRide();
  await settle(3000);
  expect(heard).toEqual(["stopped", null]);
  odometer.answer(0);
  await settle(3000);
  await ended;
  expect(heard).toEqual(["stopped", null, "shift"]);
  await settle(20_000);
  expect(driver.company.ChangeOfRides.map(({ MileageKms }) => MileageKms)).toEqual([1000, 0]);
});

test("a ride outlasts a logoff by force, and the next driver doesn't find it", async () => {
  const { driver } = await startDay(Never);
  const [first] = driver.company.Operators;
  if (first) driver.company.Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
  const rideAfterLogin = async (name?: string) => {
    void driver.session.stop();
    await settle(10_000);
    await driver.logIn(name);
    return driver.session.Rides.currentRideId;
  };
  driver.session.Rides.startup(1);
  expect([await rideAfterLogin("second"), await rideAfterLogin()]).toEqual([null, 1]);
});

test("whoever completes a stop is led to the next one of his ride", async () => {
  const { driver } = await startDay(Never);
  const { ConsolidatedTasks: stops, Rides } = driver.session;
  const next: number[] = [];
  Rides.OnOpenNextRideTask.subscribeToEvent(null, (stop) => void next.push(stop.TaskId));
  const complete = async (taskId: number) => {
    await stops.acceptConsolidatedTask(taskId);
    await stops.startCurrentConsolidatedTask(true);
    await Promise.all([stops.completeCurrentConsolidatedTask(), settle(5000)]);
  };
  await complete(2);
  Rides.startup(1);
  await complete(1);
  expect(next).toEqual([3]);
});

test("a ride that begins with scanning at the depot begins after a restart too, and stays scanned until it ends", async () => {
  const { driver } = await startDay(Never);
  driver.session.Rides.setStartingRideId(1);
  await driver.session.Rides.setDepotLoadScanningFinishedForRideId(1);
  await driver.restartApp();
  const { Rides } = driver.session;
  const isScanned = () => Rides.isDepotLoadScanningFinished(1);
  const before = [Rides.startingRideId, isScanned()];
  Rides.startup(1);
  const during = [Rides.startingRideId, isScanned()];
  await Promise.all([Rides.stopRide(), settle(5000)]);
  expect([before, during, isScanned()]).toEqual([[1, true], [null, true], false]);
});

test("a question that an earlier version has stored is asked, and its event made", async () => {
  const { driver, odometer } = await startDay();
  const state = { UserId: driver.session.User.Item.Id, Started: true, CurrentRideId: 7 };
  const { BeforeStartOfRide: CurrentMileageQuestion } = MileageQuestionState;
  await driver.store.persistObject(Object.assign(new EoRidesState(), state, { CurrentMileageQuestion }));
  await driver.restartApp();
  odometer.answer(1000);
  await settle(20_000);
  expect(driver.company.ChangeOfRides).toMatchObject([{ RideId: 7, EventType: 100, MileageKms: 1000 }]);
});

/** A driver who is asked at each start and end, and an office that now and then doesn't want to know. */
class RandomRides {
  /** Each start and end, in the order in which they happened. */
  readonly done: [rideId: number, eventType: RideEventType][] = [];
  /** What he read on the odometer, and when. */
  readonly readings: [kilometers: number, moment: string][] = [];
  /** The office wanted to know each reading. */
  areAllWanted = true;
  readonly #random: () => number;
  #driver!: DriverOnTheRoad;
  #odometer!: OdometerDialog;
  #running: number | null = null;

  constructor(seed: number) {
    this.#random = seededRandom(seed);
    vi.spyOn(Math, "random").mockImplementation(this.#random);
  }

  async begin() {
    const { driver, odometer } = await startDay();
    this.#driver = driver;
    this.#odometer = odometer;
    return this;
  }

  readonly #steps: Record<string, () => unknown> = {
    "he starts a ride": () => this.#start(),
    "he ends the ride and starts the next": async () => {
      void this.#rides.stopRide();
      await settle(this.#pick([1, 1000]));
      this.#look();
      this.#start();
    },
    "he taps twice on the end of the ride": () => {
      void this.#rides.stopRide();
      void this.#rides.stopRide();
    },
    "he answers": () => this.#answer(),
    "he reads the odometer": () => this.#answer(),
    "he logs off": () => this.#session.requestStop(),
    "he logs off at once": () => void this.#session.stop(),
    "the app is killed": () => this.#session.hasUnstoredWork || this.#driver.restartApp(),
    "the line comes or goes": () => {
      const { network } = this.#driver;
      network.isOnline = !network.isOnline;
      network.cut();
    },
    "answers get lost": () => {
      const lost = this.#pick([0, 0.3]);
      this.#driver.network.passFrame = (frame) => (this.#random() < lost ? "" : frame);
    },
    "the phone is full or has room": () => {
      this.#driver.store.isFull = !this.#driver.store.isFull;
    },
    "the office changes its mind": () => {
      const { CompanySettings } = this.#driver.company;
      const mode = this.#pick([Never, Always, Always]);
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

  #pick<T>(items: readonly T[]): T {
    return items[Math.floor(this.#random() * items.length)] as T;
  }

  /** Also a logoff ends a ride. */
  #look() {
    const { SessionDataLoaded, State } = this.#session;
    if (!SessionDataLoaded || State.IsOver || this.#running === this.#rides.currentRideId) return;
    if (this.#running) this.done.push([this.#running, RideEventType.EndOfRide]);
    this.#running = this.#rides.currentRideId;
    if (this.#running) this.done.push([this.#running, RideEventType.StartOfRide]);
  }

  #start() {
    if (!this.#session.LogoffPending) this.#rides.startup(this.done.length + 1);
  }

  #answer() {
    if (!this.#odometer.isOpen) return;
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
    for (let waited = 0; waited < 60 && received.size < this.done.length; waited++) {
      if (!this.#session.Started) await this.#driver.logIn();
      this.#look();
      this.#answer();
      await settle(60_000);
      for (const event of company.ChangeOfRides) received.set(`${event.RideId} ${event.EventType}`, event);
    }
    return [...received.values()];
  }
}

/** For a longer walk: `SEEDS=1000 npx vitest run lib/library/rides` */
const walks = Number(process.env.SEEDS ?? 10);

test(
  "whatever happens, the office hears of each start and end once, in order, with its reading and its time",
  async () => {
    for (let seed = 1; seed <= walks; seed++) {
      const rides = await new RandomRides(seed).begin();
      const story = [`Walk ${seed}`];
      for (let step = 0; step < 40; step++) story.push(await rides.takeStep());
      const received = await rides.finish();
      const told = received.map(({ RideId, EventType }) => [RideId, EventType]);
      expect(told, story.join("\n")).toEqual(rides.done);

      const moments = received.map(({ Moment }) => Date.parse(Moment));
      expect(moments, story.join("\n")).toEqual(moments.toSorted((a, b) => a - b));
      // One that was made for several events bears the time of the last.
      const readings = new Map(received.map(({ MileageKms, Moment }) => [MileageKms, Moment]));
      if (readings.delete(0)) expect(rides.areAllWanted, story.join("\n")).toBe(false);
      expect([...readings], story.join("\n")).toEqual(rides.readings);
    }
  },
  walks * 5000,
);
