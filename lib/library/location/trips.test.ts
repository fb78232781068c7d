/*
 * Drives a simulated driver through lost connections, restarts and logoffs under fake timers, and
 * compares what the company received with what the vehicle did. `Trip` numbers its positions and
 * hides the number in the latitude, so a loss, a repetition or a wrong order shows up as a
 * difference between two lists. `settle` lets the fake time pass, and without it nothing that
 * waits for a timer would happen.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { SimulatedLocationService } from "../../testing/simulatedBackgroundGeolocation";
import { EoStorePosition } from "./EoStorePosition";

const minute = 60_000;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 2, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A trip on which each position has a number, so that the company's can be compared with those of the vehicle. */
class Trip {
  driver!: DriverOnTheRoad;
  readonly numbers: number[] = [];

  async begin(...company: ConstructorParameters<typeof DriverOnTheRoad>) {
    this.driver = await new DriverOnTheRoad(...company).startApp();
    return this;
  }

  /** One position each minute. */
  async go(minutes: number) {
    for (let i = 0; i < minutes; i++) {
      // After days without a connection he has to log in again, which may fail.
      if (!this.driver.session.Started) await this.driver.logIn();
      if (!this.driver.session.SessionDataLoaded || !this.driver.vehicle.isWatched) return;
      // The first position gets number 0 and latitude 50.001, as the list is already one longer
      // when the vehicle moves. A minute in which he isn't logged in or watched gets no number, so
      // it isn't expected at the company either.
      this.numbers.push(this.numbers.length);
      this.driver.vehicle.moveTo(50 + this.numbers.length / 1000, 4, 20);
      await settle(minute);
    }
  }

  get received() {
    // Reverses the numbering: 50.001 gives 1 - 1 = 0. Rounding removes the error of the
    // floating-point subtraction. The order is that of the company's list.
    return this.driver.company.Positions.map(({ Lat = 0 }) => Math.round((Lat - 50) * 1000) - 1);
  }

  /** What may happen to a driver, each time something else. */
  async meet(random: () => number) {
    const { driver } = this;
    const { network, session, store } = driver;
    const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;
    // Some events are switches that stay as they are until drawn again, such as the network, the
    // lost answers and the full phone, so troubles can overlap. The app is killed only when no
    // work is unstored; otherwise that event passes without effect, as the test doesn't ask for
    // such work to survive.
    const events: Record<string, () => unknown> = {
      "the line breaks": () => network.cut(),
      "the network comes or goes": () => {
        network.isOnline = !network.isOnline;
        // A line that was open all the time would have lost nothing.
        if (network.isOnline) network.cut();
      },
      "answers get lost": () => {
        // 0 ends the losses, since no random number lies below it; 0.3 loses about three frames in
        // ten.
        const lost = pick([0, 0.3]);
        network.passFrame = (frame) => (random() < lost ? "" : frame);
      },
      "the app is killed": () => session.hasUnstoredWork || driver.restartApp(),
      "the clock is changed": () => void vi.setSystemTime(Date.now() + pick([-60, -5, 5, 60, 1440]) * minute),
      "the phone is full or has room": () => {
        store.isFull = !store.isFull;
      },
      "the company changes a setting": () => {
        const { Item, OnCompanySettingChanged } = session.CompanySettings;
        OnCompanySettingChanged.triggerEvent(Item, "ChatEnabled", true, false);
      },
      "he logs off and on": async () => {
        void session.stop();
        await settle();
        await driver.logIn();
      },
      "he drives on": () => {},
    };
    const name = pick(Object.keys(events));
    await events[name]?.();
    await settle(pick([0, 1000, minute]));
    return name;
  }
}

// Of 70 positions 5 arrive before the line is cut, and 60 wait on the phone, half of them recorded
// before the restart. The empty store at the end shows that what has arrived is also cleared away.
test("after an hour offline, in which the app was killed, the company has each position once and in order", async () => {
  const trip = await new Trip().begin();
  const { driver } = trip;
  await trip.go(5);
  driver.network.isOnline = false;
  driver.network.cut();
  await trip.go(30);
  await driver.restartApp();
  await trip.go(30);
  expect(trip.received).toHaveLength(5);
  driver.network.isOnline = true;
  await trip.go(5);
  expect(trip.received).toEqual(trip.numbers);
  expect(driver.store.rows(EoStorePosition)).toEqual([]);
});

test("a position that comes late, or again, is no news", async () => {
  const { driver } = await new Trip().begin();
  const { vehicle, company, session } = driver;
  const begin = Date.now();
  vehicle.moveTo(51, 4, 20);
  await settle(2 * minute);
  vehicle.moveTo(52, 4, 20);
  await settle(2 * minute);
  // This fix bears the moment of the first one and the next that of the second, so one is older
  // than the last known position and the other exactly as old.
  vehicle.moveTo(51, 4, 20, begin);
  await settle(2 * minute);
  vehicle.moveTo(52, 4, 20, begin + 2 * minute);
  await settle(2 * minute);
  expect(company.Positions.map(({ Lat }) => Lat)).toEqual([51, 52]);
  expect(session.Location.LastPosition?.latitude).toBe(52);
});

test("a traffic light ends no drive, though the phone's clock is minutes ahead of the satellites", async () => {
  const { driver } = await new Trip().begin();
  const { session, vehicle } = driver;
  const go = async (speed: number) => {
    // 18 steps of 5 seconds make 90 seconds. At speed 20 each step adds 0.001 degrees of latitude,
    // about 111 metres; at 0 the place stays the same while fixes keep coming.
    for (let seconds = 0; seconds < 90; seconds += 5) {
      const { latitude } = vehicle.fix?.coords ?? { latitude: 50 };
      vehicle.moveTo(latitude + speed / 20_000, 4, speed, Date.now() - 5 * minute);
      await settle(5000);
    }
  };
  await go(0);
  await go(20);
  expect(session.Location.DrivingSmartState).toBe("DRIVING");
  await go(0);
  expect(session.Location.DrivingSmartState).toBe("DRIVING");
});

test("a driver who logs off after an hour offline waits for his last position, with which he switches off", async () => {
  const trip = await new Trip().begin();
  const { driver } = trip;
  driver.network.isOnline = false;
  driver.network.cut();
  await trip.go(60);
  // Runs when the session stops and records which numbers the company lacks at that moment. The
  // single empty list expected below proves both that it ran once and that nothing was missing by
  // then.
  const missing = vi.fn(() => trip.numbers.filter((number) => !trip.received.includes(number)));
  driver.session.OnStopped.once(null, missing);
  driver.session.requestStop();
  await settle(minute);
  // He drives home meanwhile.
  expect(driver.vehicle.isWatched).toBe(false);
  expect(missing).not.toHaveBeenCalled();
  driver.network.isOnline = true;
  await settle(5 * minute);
  expect(missing.mock.results.map(({ value }) => value)).toEqual([[]]);
  // The first 60 are the positions of the trip. Behind them come one with the ignition on and,
  // 2000 ms later, one with it off, and nothing more.
  const [last, off, ...later] = driver.company.Positions.slice(60);
  expect([last, off]).toMatchObject([
    { Spd: 0, Ignition: 1 },
    { Spd: 0, Ignition: 0 },
  ]);
  expect(Date.parse(off?.Mom ?? "") - Date.parse(last?.Mom ?? "")).toBe(2000);
  expect(later).toEqual([]);
});

test("a vehicle that hasn't moved switches off as well, where the phone's service knows its place", async () => {
  const driver = new DriverOnTheRoad();
  const service = new SimulatedLocationService();
  driver.locationService = service;
  await driver.startApp();
  await settle(minute);
  // Too near to be recorded.
  service.runs = false;
  // The service doesn't run during this move, so the company has no position before the logoff.
  // Both expected ones depend on the place being asked for then.
  service.moveTo(52, 4);
  service.runs = true;
  driver.session.requestStop();
  await settle(minute);
  expect(driver.company.Positions).toMatchObject([
    { Lat: 52, Ignition: 1 },
    { Lat: 52, Ignition: 0 },
  ]);
});

test("a phone that says where it is only after his logoff leaves no position behind", async () => {
  const trip = await new Trip().begin();
  const { driver } = trip;
  await trip.go(1);
  // By then his last position is too old.
  await settle(3 * minute);
  const fix = { coords: { latitude: 52, longitude: 4 }, timestamp: Date.now() };
  // The answer takes 1900 ms, while the session is stopped after about 100 ms. It thus arrives
  // when nobody is logged in, and storing it would leave a row behind.
  const late = new Promise<typeof fix>((resolve) => setTimeout(resolve, 1900, fix));
  const locate = vi.spyOn(driver.vehicle, "locate").mockReturnValue(late);
  driver.session.requestStop();
  await settle(100);
  expect(locate).toHaveBeenCalled();
  void driver.session.stop();
  await settle(minute);
  expect([driver.session.Started, driver.store.rows(EoStorePosition)]).toEqual([false, []]);
});

test.each(seedsUpTo(5))("on random trip %i no position is lost, and none overtakes another", async (seed) => {
  const random = seededRandom(seed);
  // Code that draws from `Math.random` uses the same seeded sequence as the trip, so a failing
  // seed can be repeated.
  vi.spyOn(Math, "random").mockImplementation(random);
  const trip = await new Trip().begin();
  const story = [`Trip ${seed}`];
  for (let step = 0; step < 30; step++) {
    story.push(await trip.meet(random));
    await trip.go(Math.floor(random() * 4));
    story.push(`  ${trip.numbers.length} ${trip.received.length}`);
  }
  // Undoes the lasting troubles, since a line that stays cut or a full phone could hold positions
  // back for good.
  Object.assign(trip.driver.network, { isOnline: true, passFrame: (frame: string) => frame });
  trip.driver.store.isFull = false;
  if (!trip.driver.session.Started) await trip.driver.logIn();
  // A position may arrive twice when its answer was lost. The set keeps the place of the first
  // arrival, so repetitions are allowed but a wrong order still fails.
  const arrived = () => [...new Set(trip.received)];
  // Waits up to 180 minutes of fake time and stops as soon as the count is right.
  for (let waited = 0; waited < 180 && arrived().length < trip.numbers.length; waited++) await settle(minute);
  expect(arrived(), story.join("\n")).toEqual(trip.numbers);
});
