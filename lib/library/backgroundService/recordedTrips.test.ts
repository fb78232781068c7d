/*
 * Plays whole working days of two drivers who share one phone, and compares what the company
 * received with what each of them drove. The vehicle below numbers its moves, and a move is
 * expected in the name of whoever was logged in while the location service ran. The tests then
 * disturb the network, the service, the app or the logoff, put things right again, and demand that
 * each move has arrived under the right driver. The clock is simulated, so time passes where a
 * test lets it settle.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { testRunState } from "../../base/testRunState";
import { settings } from "../../settings";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { MemoryStore, settle } from "../../testing/memorySession";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import {
  after,
  atOnce,
  never,
  SimulatedLocationService,
  twice,
} from "../../testing/simulatedBackgroundGeolocation";
import { EoStorePosition } from "../location/EoStorePosition";
import { PositionAtCompletionOption } from "../session/companySettings/options";
// Otherwise it is fetched in the middle of a test, whose clock knows nothing of that.
import "../session/tutorialData/tutorialData";

const minute = 60_000;
const anna = settings.testDriver.userName;
const bert = "bert";

beforeEach(() => {
  // With a simulated clock, ten hours of waiting cost next to no real time, and each test begins
  // at the same moment.
  vi.useFakeTimers({ now: new Date(2027, 3, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** Two drivers share a vehicle whose moves have numbers, so that the company's positions can be compared with them. */
class Vehicle {
  readonly service = new SimulatedLocationService();
  /**
   * The second driver is a copy of the first with a name and numbers of his own; the company's
   * positions are told apart by the operator's number.
   */
  readonly app = new DriverOnTheRoad(({ Operators }) => {
    Operators.push({ ...Operators[0]!, LoginName: bert, OperatorId: 2, UserId: 2 });
  });
  #isOpen = false;
  #driver = "";
  /**
   * What the company should have in the end: the numbers of the moves made while the service ran,
   * by driver.
   */
  readonly driven: Record<string, number[]> = { [anna]: [], [bert]: [] };
  #moves = 0;

  async openApp() {
    // Each start of the app gets the same service, so what it has recorded outlives a closed app,
    // as on a real phone.
    this.app.locationService = this.service;
    await this.app.startApp();
    // Where he was logging off, the app goes on with that, and his trip ends now.
    await settle(500);
    if (this.app.session.LogoffPending) await settle(minute);
    // A session that was taken up again is already started; only without one does he have to log
    // in.
    if (!this.app.session.Started) await this.app.logIn();
    this.#isOpen = true;
    return this;
  }

  closeApp() {
    // Has to come before the flag changes, since the getter would then answer with the old name.
    this.#driver = this.driver;
    this.#isOpen = false;
    this.app.closeApp();
  }

  /** Who drives; also while the app is closed. */
  get driver(): string {
    if (!this.#isOpen) return this.#driver;
    const { LogoffPending, SessionDataLoaded, UserName } = this.app.session;
    // From the request to log off until the next driver's data is there, the name is empty. No
    // list belongs to it, so moves made in that time are expected of nobody.
    return SessionDataLoaded && !LogoffPending ? UserName : "";
  }

  /** An earlier one may have waited for the network and ended by now. */
  requestLogoff() {
    if (this.app.session.Started) this.app.session.requestStop();
  }

  /** He waits for a while, and then leaves whatever the app still has to do. */
  async logOff() {
    this.requestLogoff();
    await settle(minute);
    // Not awaited: it may wait for something that needs the clock, and the clock moves on only in
    // the next line.
    void this.app.session.stop();
    await settle(minute);
  }

  /** A move each minute. */
  async drive(minutes: number) {
    for (let i = 0; i < minutes; i++) {
      // Counts on even when the service doesn't run, so no number comes twice and a gap shows when
      // nobody was followed.
      this.#moves += 1;
      // Move 7 is at latitude 50.007, from which the number can be read again.
      this.service.moveTo(50 + this.#moves / 1000, 4, 20);
      if (this.service.runs) this.driven[this.driver]?.push(this.#moves);
      await settle(minute);
    }
  }

  /** What the company has of each driver, apart from the ends of their trips. */
  get received() {
    // Latitude 50.007 gives 7 again; the rounding removes what floating-point arithmetic leaves
    // over. Positions with speed 0 are passed over, so a test that cares about those must look at
    // the company's list itself.
    const movesOf = (operatorId: number) =>
      this.app.company.Positions.filter(({ OpId, Spd }) => OpId === operatorId && Spd).map(({ Lat = 0 }) =>
        Math.round((Lat - 50) * 1000),
      );
    return { [anna]: movesOf(1), [bert]: movesOf(2) };
  }
}

test("what was recorded while the app was closed reaches the company once and in order", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(5);
  app.network.isOnline = false;
  vehicle.closeApp();
  await vehicle.drive(60);
  await vehicle.openApp();
  expect(app.session.IsRestoredSession).toBe(true);
  await vehicle.drive(5);
  // Without a network the company still has just the five moves from before, though the app is
  // open again.
  expect(vehicle.received[anna]).toHaveLength(5);
  app.network.isOnline = true;
  await vehicle.drive(5);
  expect(vehicle.received).toEqual(vehicle.driven);
  // Nothing may be left in the app's store or in the service, or it could go out a second time
  // later.
  expect([app.store.rows(EoStorePosition), service.stored]).toEqual([[], []]);
});

test.each<[string, (service: SimulatedLocationService) => unknown]>([
  ["refuses", ({ refused }) => refused.add("configure")],
  ["doesn't answer", (service) => Object.assign(service, { hangs: true })],
])(
  "a driver whose service %s after a restart goes on, and what it has recorded isn't lost",
  async (_, fail) => {
    const vehicle = await new Vehicle().openApp();
    const { app, service } = vehicle;
    await vehicle.drive(3);
    vehicle.closeApp();
    await vehicle.drive(10);
    fail(service);
    await vehicle.openApp();
    expect(app.session.IsRestoredSession).toBe(true);
    service.hangs = false;
    service.refused.clear();
    // Longer than the minute for which the Watchdog is patient, so that the app can recover from
    // the failed start.
    await settle(2 * minute);
    await vehicle.drive(3);
    expect(vehicle.received).toEqual(vehicle.driven);
  },
);

test("what a service has recorded while it didn't answer reaches the company once, though the web view went on", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  service.hangs = true;
  for (let i = 0; i < 10; i++) {
    await vehicle.drive(1);
    // The web view sees another place than the service does. Latitude 52 would arrive as move
    // 2000, and the comparison at the end allows no such move.
    app.vehicle.moveTo(52, 4, 20);
  }
  service.hangs = false;
  await vehicle.drive(3);
  expect(vehicle.received).toEqual(vehicle.driven);
});

test("what a service has recorded while it didn't answer reaches the company, though the app has started anew meanwhile", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  service.hangs = true;
  await vehicle.drive(10);
  vehicle.closeApp();
  await vehicle.openApp();
  await vehicle.drive(1);
  // The web view tells where he is.
  app.vehicle.moveTo(52, 4, 20);
  await vehicle.drive(1);
  // Moves 4 to 14 are still in the silent service. The 2000 is the web view's position: (52 - 50)
  // * 1000.
  expect(vehicle.received[anna]).toEqual([1, 2, 3, 2000]);
  service.hangs = false;
  await vehicle.drive(3);
  // The moves from 4 on arrive after the 2000, although most of them were driven before it: what
  // comes late is added, not dropped as too old.
  expect(vehicle.received[anna]).toEqual([1, 2, 3, 2000, ...vehicle.driven[anna]!.slice(3)]);
});

test("positions that the service hands over only after a logoff go out in the name of their driver", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  service.hangs = true;
  await vehicle.drive(3);
  await vehicle.logOff();
  expect(app.session.Started).toBe(false);
  // Nobody is logged in, so these moves belong in neither list, even if the service still records
  // them.
  await vehicle.drive(10);
  service.hangs = false;
  await app.logIn(bert);
  await vehicle.drive(5);
  // Moves 4 to 6 were handed over while Bert was logged in, and must still be found under Anna.
  expect(vehicle.received).toEqual(vehicle.driven);
});

test("a full phone follows the next driver at once, and has the rest of the last one's way for when there is room", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  // Without room a phone takes only those whom it knows.
  for (const name of [bert, anna]) {
    await vehicle.logOff();
    await app.logIn(name);
  }
  // These three moves stay in the service until Bert has logged in, when the app has no room to
  // store them.
  service.hangs = true;
  await vehicle.drive(3);
  await vehicle.logOff();
  service.hangs = false;
  app.store.isFull = true;
  const changed = vi.fn();
  app.session.BackgroundService.OnStateChanged.subscribeToEvent(null, changed);
  await app.logIn(bert);
  // Exactly one change: the full store must not make the service look as if it had failed or
  // started anew.
  expect(changed.mock.calls).toEqual([["STARTED"]]);
  await vehicle.drive(3);
  expect(vehicle.received[bert]).toEqual(vehicle.driven[bert]);
  app.store.isFull = false;
  await vehicle.drive(3);
  // Another login, now that there is room, gives the app a new occasion to fetch what the service
  // has kept of Anna's.
  await vehicle.logOff();
  await app.logIn(bert);
  await settle(minute);
  expect([vehicle.received, service.stored]).toEqual([vehicle.driven, []]);
});

test("nobody is followed until the server knows him, and what was recorded before is never his", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  service.hangs = true;
  await vehicle.logOff();
  await vehicle.drive(3);
  app.network.isOnline = false;
  await app.logIn(bert);
  service.hangs = false;
  await vehicle.drive(3);
  // The service answers again by now, but without a network Bert's data can't be loaded, so it
  // must not run.
  expect([app.session.SessionDataLoaded, service.runs]).toEqual([false, false]);
  app.network.isOnline = true;
  await vehicle.drive(5);
  // Without this, the comparison below would also pass if Bert had never been followed: two empty
  // lists are equal.
  expect(vehicle.driven[bert]).not.toEqual([]);
  expect(vehicle.received).toEqual(vehicle.driven);
});

test("what a service couldn't send by itself goes out in the name of its driver, before it sends for the next one", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  const { CompanySettings } = app.session;
  Object.assign(CompanySettings.Item, { CanUseBackgroundSession: true, VersionKarvo: "2022.1.1.#0" });
  // Assigning the values tells nobody, so the event is raised by hand for the app to take notice
  // of them.
  CompanySettings.OnCompanySettingChanged.triggerEvent(
    CompanySettings.Item,
    "CanUseBackgroundSession",
    false,
    true,
  );
  await settle(10_000);
  expect(app.session.BackgroundService.isSendingRealtimePositionsInBackground()).toBe(true);
  app.network.isOnline = false;
  // Being offline isn't enough here: a connection that is already open is cut as well.
  app.network.cut();
  await vehicle.drive(10);
  await vehicle.logOff();
  // Makes sure that the ten moves really are waiting, or the rest of the test would prove nothing.
  expect(vehicle.received[anna]).toEqual([]);
  app.network.isOnline = true;
  await app.logIn(bert);
  await settle(minute);
  expect(vehicle.received[anna]).toEqual(vehicle.driven[anna]);
  // The service must not be logged in as Bert at this point; having no connection at all is fine
  // too.
  expect(service.connection?.username ?? "").not.toBe(bert);
});

test("an office that follows nobody for a while doesn't get that time later", async () => {
  const vehicle = await new Vehicle().openApp();
  const { session } = vehicle.app;
  const { Item, OnCompanySettingChanged } = session.CompanySettings;
  // Left as they are, this and the next setting might give the service another reason to run while
  // the interval is 0.
  vi.spyOn(session.ActivityEngine, "shouldActivitiesBeEnabledForCurrentUser").mockReturnValue(false);
  Item.PositionOfCompletion = PositionAtCompletionOption.DontAddPositionToPOD;
  const follow = async (interval: number) => {
    const before = Item.PositionIntervalMdaInSeconds;
    Item.PositionIntervalMdaInSeconds = interval;
    OnCompanySettingChanged.triggerEvent(Item, "PositionIntervalMdaInSeconds", before, interval);
    await settle(10_000);
  };
  await vehicle.drive(3);
  // A service that refuses to stop goes on recording although the office wants nothing, which
  // makes moves 4 and 5 the ones that could slip through.
  vehicle.service.refused.add("stop");
  await follow(0);
  await vehicle.drive(2);
  vehicle.service.refused.clear();
  await vehicle.drive(2);
  await follow(60);
  await vehicle.drive(2);
  // The interval was 0 during moves 4 to 7, and was 60 again from move 8 on. The list is written
  // out because the vehicle's own one also counts moves that the service recorded against the
  // office's wish.
  expect(vehicle.received[anna]).toEqual([1, 2, 3, 8, 9]);
});

test.each([
  ["a store of its own", () => new MemoryStore()],
  ["what the app knows of him", (store: MemoryStore) => store.copy()],
])(
  "a run of the in-app tests with %s leaves alone what the phone has recorded of a driver",
  async (_, storeOfRun) => {
    const vehicle = await new Vehicle().openApp();
    const { app, service } = vehicle;
    service.hangs = true;
    await vehicle.drive(5);
    await vehicle.logOff();
    service.hangs = false;
    const { store } = app;
    vehicle.closeApp();
    app.store = storeOfRun(store);
    testRunState.IsRunning = true;
    // The flag is shared by the whole module, so it has to be reset even when a check fails
    // halfway.
    onTestFinished(() => {
      testRunState.IsRunning = false;
    });
    await vehicle.openApp();
    await settle(minute);
    // Anna's five moves must still be there; the service may have recorded more since, so the
    // number is only a lower bound.
    expect(service.stored.length).toBeGreaterThanOrEqual(5);
    await vehicle.logOff();
    vehicle.closeApp();
    // Back to the store that the run of the tests never had, as if the driver now opened his app
    // again.
    app.store = store;
    testRunState.IsRunning = false;
    await vehicle.openApp();
    await vehicle.drive(3);
    expect(vehicle.received).toEqual(vehicle.driven);
  },
);

test("what a service that can't be stopped records while somebody practises is nobody's", async () => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  service.hangs = true;
  await vehicle.logOff();
  // The app sends the positions itself.
  const FeatureFlags = { disableSendLiveLocationUpdatesFromBackgroundService: true };
  vi.spyOn(app.session, "FeatureFlags", "get").mockReturnValue(FeatureFlags);
  // Not awaited, since the clock has to move on before the start can finish.
  void app.session.start("practice", "anybody", "secret", true);
  // Modules that are loaded on demand don't follow the simulated clock, so they are waited for
  // separately.
  await vi.dynamicImportSettled();
  await settle(minute);
  expect(app.session).toMatchObject({ SessionDataLoaded: true, InTutorialMode: true });
  // Whoever practises has no list of his own, so these moves are expected of nobody.
  await vehicle.drive(3);
  await vehicle.logOff();
  service.hangs = false;
  await app.logIn(bert);
  await vehicle.drive(3);
  expect(vehicle.received).toEqual(vehicle.driven);
  // Positions from the practice may not even be waiting to be sent.
  expect(app.store.rows(EoStorePosition)).toEqual([]);
});

test.each([
  ["", false],
  [", nor is what a phone that doesn't answer records then his", true],
])("who opens the app again while his logoff waits for the network isn't followed%s", async (_, hangs) => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  app.network.isOnline = false;
  app.session.requestStop();
  await settle(minute);
  vehicle.closeApp();
  await settle(600 * minute);
  // At home, where his phone finds him as soon as it is asked.
  const home = setInterval(() => service.moveTo(51, 4, 0), 100);
  // Here the phone records all the time and doesn't answer, so the app can't stop it. What counts
  // then is that the records aren't taken for his.
  if (hangs) Object.assign(service, { hangs, runs: true });
  await vehicle.openApp();
  expect(app.session).toMatchObject({ IsRestoredSession: true, LogoffPending: true });
  await vehicle.drive(3);
  expect(service.runs).toBe(hangs);
  service.hangs = false;
  app.network.isOnline = true;
  await vehicle.drive(3);
  expect(app.session.Started).toBe(false);
  // Otherwise the timer would keep moving the vehicle back home between Bert's moves.
  clearInterval(home);
  await app.logIn(bert);
  await vehicle.drive(3);
  expect(vehicle.received).toEqual(vehicle.driven);
  // He stands still at home, and the lists above leave out speed 0, so the latitudes are checked
  // directly.
  expect(app.company.Positions.map(({ Lat }) => Lat)).not.toContain(51);
});

test.each<[string, (vehicle: Vehicle) => unknown]>([
  ["whose logoff waits for the network", ({ app }) => app.network.cut()],
  ["whose phone refuses to stop at first", ({ service }) => service.refused.add("stop")],
  ["whose phone doesn't answer at first", ({ service }) => Object.assign(service, { hangs: true })],
  [
    "whose phone hasn't answered since his app started anew",
    (vehicle) => {
      vehicle.service.hangs = true;
      vehicle.closeApp();
      // Returned so that the test waits until the app is open before it asks for the logoff.
      return vehicle.openApp();
    },
  ],
])("nobody follows a driver %s", async (_, disturb) => {
  const vehicle = await new Vehicle().openApp();
  const { app, service } = vehicle;
  await vehicle.drive(3);
  app.network.isOnline = false;
  await disturb(vehicle);
  app.session.requestStop();
  // The logoff has been asked for, so these three moves are already nobody's, whatever the phone
  // does.
  await vehicle.drive(3);
  service.hangs = false;
  service.refused.clear();
  await vehicle.drive(2);
  // Two minutes after the phone has begun to answer again, the service must have been stopped,
  // though there is still no network.
  expect(service.runs).toBe(false);
  vehicle.closeApp();
  app.network.isOnline = true;
  // Ten hours with the app closed: a service that still ran would fill its store with moves that
  // neither list expects.
  await vehicle.drive(600);
  await vehicle.openApp();
  await vehicle.drive(3);
  expect(vehicle.received).toEqual(vehicle.driven);
});

test.each(seedsUpTo(6))(
  "whatever goes wrong on a day, the company has each position once, in order and of its driver (%i)",
  async (seed) => {
    // The same seed gives the same choices, so a day that fails can be played again.
    const random = seededRandom(seed);
    const pick = <T>(...choices: T[]) => choices[Math.floor(random() * choices.length)] as T;
    const vehicle = await new Vehicle().openApp();
    const { app, service } = vehicle;
    const log: string[] = [];
    const events = {
      async network() {
        app.network.isOnline = !app.network.isOnline;
        app.network.cut();
      },
      async badAnswers() {
        const share = random() / 4;
        // The share is drawn once and then holds for the answers that follow. With 0.2, about one
        // in five is lost, comes twice or is 30 seconds late.
        service.route = (answer) => (random() < share ? pick(never, twice, after(30_000)) : atOnce)(answer);
      },
      async hangs() {
        service.hangs = !service.hangs;
      },
      async restart() {
        vehicle.closeApp();
        await vehicle.drive(pick(0, 1, 20));
        await vehicle.openApp();
      },
      async restartAtLogoff() {
        vehicle.requestLogoff();
        // After 100 ms the app closes in the middle of the logoff; after a minute the logoff may
        // already be through.
        await settle(pick(100, minute));
        vehicle.closeApp();
        await vehicle.openApp();
      },
      async nextDriver() {
        await vehicle.logOff();
        await vehicle.drive(pick(0, 3));
        // May also be the one who has just logged off, so that two shifts of the same driver
        // follow each other.
        await app.logIn(pick(anna, bert));
      },
    };
    for (let i = 0; i < 12; i++) {
      const name = pick(...Object.keys(events)) as keyof typeof events;
      log.push(name);
      await events[name]();
      await vehicle.drive(pick(1, 3, 10));
    }
    // From here on nothing is disturbed any more, so whatever is still missing at the end is
    // really lost.
    app.network.isOnline = true;
    service.route = atOnce;
    service.hangs = false;
    // Each driver logs in once more and drives, which gives everything left in the phone or the
    // app an occasion to go out.
    for (const name of [anna, bert]) {
      await settle(2 * minute);
      await vehicle.logOff();
      await app.logIn(name);
      await vehicle.drive(5);
    }
    // The list of events is the message of a failure, and shows what the day went through.
    expect(vehicle.received, log.join()).toEqual(vehicle.driven);
  },
);
