/*
 * Runs a LocationController against a simulated phone, vehicle and session, and checks when
 * positions are gathered, what is told about driving and what reaches the office. atWork builds
 * that scene; a test then moves the vehicle or raises events of the session or of the phone's
 * service, lets time pass, and compares what was heard and sent. The clock is a fake one, so
 * nothing that waits for a timer happens until a test calls pass. Two helpers prepare longer
 * scenes: in reporting the phone's service tells of the vehicle, and in restarted a second session
 * takes up the store of the first.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { unixTimestampToISODate } from "../../helpers/dates";
import { cancelTimers } from "../../helpers/timers";
import { fakeLocationSession } from "../../testing/fakeLocationSession";
import { SimulatedVehicle } from "../../testing/simulatedGeolocation";
import { iPhone, SimulatedPhone } from "../../testing/simulatedPhone";
import { LocationController } from "./LocationController";
import { PositionSender } from "./PositionSender";

/**
 * The async variant also lets promises settle between the timers, so that work which awaits
 * something in a timer's callback gets on as well.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const second = 1000;

beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) }));
// The app's timers were set on the fake clock, so they are cancelled before the real one returns.
afterEach(() => {
  cancelTimers("");
  vi.useRealTimers();
});

/**
 * Coordinates, time and provider go through KVOPosition.new; other fields, such as speed and
 * heading, are laid over the finished object. The age counts from the fake clock, so position(10)
 * is ten seconds old only until the next pass.
 */
function position(secondsAgo: number, more: Partial<KVOPosition> = {}) {
  const { latitude = 52, longitude = 4, provider, ...fields } = more;
  const timestamp = Date.now() - secondsAgo * second;
  return Object.assign(KVOPosition.new({ coords: { latitude, longitude }, timestamp, provider }), fields);
}

/** A driver is logged in. His phone has no location service of its own, unless the test changes that. */
async function atWork(session = fakeLocationSession()) {
  Object.assign(session.BackgroundService, { PluginAvailable: false, Started: false });
  const vehicle = new SimulatedVehicle();
  const phone = new SimulatedPhone({ device: iPhone(), geolocation: vehicle });
  // Belongs to the test that is running, so atWork can only be called from within a test. The
  // phone is removed even if the test fails.
  onTestFinished(() => phone.remove());
  const location = new LocationController(session);
  await location.initialize();
  // One list for all three events, so their order is checked too: capitals are states, small
  // letters are the events of starting and stopping. Tests read it with splice(0), which empties
  // it, so that the next comparison sees only what is new.
  const heard: unknown[] = [];
  location.OnStarted.subscribeToEvent(null, () => void heard.push("started"));
  location.OnStopped.subscribeToEvent(null, () => void heard.push("stopped"));
  location.OnStateChanged.subscribeToEvent(null, (state) => void heard.push(state));
  /** Positions that the office will get, as it will read them. */
  const sent = () => session.Quorva.sent.map(({ message }) => JSON.parse(message.toJSON()));
  return { sent, session, location, vehicle, phone, heard, state: location.PersistedState };
}

describe("positions are gathered", () => {
  test("from the login to the logoff, and only while somebody needs them", async () => {
    const { session, location, vehicle, heard, state } = await atWork();
    session.OnStarted.triggerEvent();
    await pass(2 * second);
    expect(heard.splice(0)).toEqual(["STARTED", "started"]);
    // The start happens at the end of the two seconds, not at the login: StopMoment equals the
    // clock after the pass. A vehicle counts as standing from there.
    const beginning = state.StopMoment;
    expect(beginning).toBe(Date.now());

    vehicle.moveTo(52, 4);
    // One position and then 61 seconds of silence turn OK into TIMEOUT; the next position brings
    // OK back at once.
    await pass(61 * second);
    vehicle.moveTo(52, 5);
    await pass(1);
    expect(heard.splice(0)).toEqual(["OK", "TIMEOUT", "OK"]);

    // Nothing here depends on this setting. The running watch must go on without an event, and
    // StopMoment must stay, or a standing vehicle would seem to have stopped only now.
    session.changeSetting("ChatEnabled", false);
    await pass(2 * second);
    expect([heard, vehicle.isWatched, state.StopMoment]).toEqual([[], true, beginning]);

    // With all three of these gone nobody needs positions. Only DISABLED is heard then, without
    // the "stopped" that stop() brings below. Setting the interval back to 60 is enough to start
    // again, though the other two stay off.
    session.changeSetting("PositionOfCompletion", 0);
    session.changeSetting("PositionIntervalMdaInSeconds", 0);
    session.ActivityEngine.isEnabled = false;
    await pass(2 * second);
    expect([heard.splice(0), vehicle.isWatched, location.Started]).toEqual([["DISABLED"], false, false]);
    session.changeSetting("PositionIntervalMdaInSeconds", 60);
    await pass(2 * second);
    expect(heard.splice(0)).toEqual(["STARTED", "started"]);

    await location.stop();
    expect([heard, vehicle.isWatched, vi.getTimerCount()]).toEqual([["STOPPED", "stopped"], false, 0]);
  });

  test("not for somebody who has logged off within two seconds", async () => {
    const { session, vehicle, heard } = await atWork();
    session.OnStarted.triggerEvent();
    // The session ends before the delay is over, so whether it still runs has to be looked at when
    // the delay ends, not when the event comes.
    session.Started = false;
    await pass(2 * second);
    expect([heard, vehicle.isWatched]).toEqual([[], false]);
  });

  test("again after a failure, and as soon as the phone can", async () => {
    const { session, vehicle, phone, heard } = await atWork();
    phone.shell.geolocation = undefined;
    session.OnStarted.triggerEvent();
    await pass(2 * second);
    phone.shell.geolocation = vehicle;
    // The phone has its geolocation back, but raises no event for it here; the change of a setting
    // is what makes the controller try again.
    session.changeSetting("ChatEnabled", false);
    await pass(2 * second);
    vehicle.getLost();
    // Spied on only after the first watch was lost, so the one call that is expected is the retry.
    const watch = vi.spyOn(vehicle, "watch");
    await pass(10 * second);
    expect(watch).toHaveBeenCalledOnce();
    // A position that comes before the next retry makes it needless, so the count stays at one.
    // The second loss isn't heard, because the state is ERROR already.
    vehicle.getLost();
    vehicle.moveTo(52, 4);
    await pass(10 * second);
    expect(watch).toHaveBeenCalledOnce();
    expect(heard).toEqual(["UNSUPPORTED", "STARTED", "started", "ERROR", "OK"]);
    expect(session.LoggingTransportHandler.exceptions).toEqual([]);
  });

  test("by the web view while the phone's own service can't work", async () => {
    const { session, location, vehicle, heard } = await atWork();
    const { BackgroundService } = session;
    Object.assign(BackgroundService, { PluginAvailable: true, Started: true });
    await location.start();
    expect(vehicle.isWatched).toBe(false);
    BackgroundService.isBroken = true;
    BackgroundService.OnUnavailable.triggerEvent();
    await pass(2 * second);
    // The third argument is the speed in metres per second, and 20 makes 72 km/h. Driving also
    // takes a way, so the next position lies a tenth of a degree, about 11 km, further north.
    vehicle.moveTo(52, 4, 20);
    await pass(2 * second);
    vehicle.moveTo(52.1, 4, 20);
    await pass(2 * second);
    expect([location.DrivingDumb, heard.at(-1)]).toEqual([true, "OK"]);
    BackgroundService.isBroken = false;
    BackgroundService.OnStarted.triggerEvent();
    await pass(2 * second);
    expect(vehicle.isWatched).toBe(false);
  });

  test("where the driver allows it; otherwise he is told once", async () => {
    const { session, location, vehicle } = await atWork();
    const told: boolean[] = [];
    location.OnDeviceGPSEnabledChanged.subscribeToEvent(null, (isEnabled) => void told.push(isEnabled));
    await location.start();
    for (let i = 0; i < 3; i++) {
      // Code 1 is the geolocation standard's "permission denied". Three refusals, each with time
      // for a retry, may tell the driver only once; the first fix then tells that it works again.
      vehicle.getLost({ code: 1 });
      await pass(10 * second);
    }
    expect(told).toEqual([false]);
    vehicle.moveTo(52, 4);
    await pass(2 * second);
    expect(told).toEqual([false, true]);
    expect(session.LoggingTransportHandler.exceptions).toEqual([]);
  });

  test("and wake nobody while the vehicle stands and nothing changes", async () => {
    const { session, vehicle } = await atWork();
    session.OnStarted.triggerEvent();
    await pass(2 * second);
    vehicle.moveTo(52, 4, 0);
    // Long enough for the timer that waits for the next position to run out. Its callback finds
    // DrivingDumb false already, changes nothing and sets no new timer, so the count falls to
    // zero.
    await pass(180 * second);
    expect(vi.getTimerCount()).toBe(0);
  });
});

describe("the phone's location service reports", () => {
  async function reporting() {
    const work = await atWork();
    const { BackgroundService } = work.session;
    BackgroundService.Started = BackgroundService.PluginAvailable = true;
    await work.location.start();
    const { location } = work;
    const start = Date.now();
    // Dumb and smart changes share one list, which shows in which order they come. Moments are
    // written as seconds since the start.
    const changes: string[] = [];
    for (const kind of ["Realtime", "Stored"] as const) {
      const note = (name: string | boolean, since: number) =>
        void changes.push(`${kind}: ${name} since ${(since - start) / second}`);
      location[`OnNew${kind}DrivingDumbStateChange`].subscribeToEvent(null, note);
      location[`OnNew${kind}DrivingSmartStateChange`].subscribeToEvent(null, note);
    }
    // An hour goes by, so that moments such as 300 or 3000 seconds after the start lie in the past
    // when they are reported.
    await pass(3600 * second);
    const dumb = (isDriving: boolean, at: number, kind: "Realtime" | "Stored" = "Realtime") =>
      BackgroundService[`OnNew${kind}DrivingDumbStateChange`].triggerEvent(isDriving, start + at * second);
    const smart = (isDriving: boolean, at: number, kind: "Realtime" | "Stored" = "Realtime") => {
      const state = isDriving ? "DRIVING" : "STOPPED";
      BackgroundService[`OnNew${kind}DrivingSmartStateChange`].triggerEvent(state, start + at * second);
    };
    return { ...work, BackgroundService, changes, dumb, smart };
  }

  test("whether he drives: old news changes nothing, and what lasts counts from its beginning", async () => {
    const { changes, dumb, smart } = await reporting();
    dumb(true, 100, "Stored");
    smart(true, 160, "Stored");
    // Neither ends the drive: 160 is no newer than the smart report before it, and 90 is older.
    // That smart report itself was passed on with 100, the beginning of the drive.
    dumb(false, 160);
    dumb(false, 90);
    expect(changes.splice(0)).toEqual(["Stored: true since 100", "Stored: DRIVING since 100"]);
    // No dumb stop came before, so this one report brings both events, the dumb one first. The
    // repetition and the older 299 bring nothing.
    smart(false, 300);
    smart(false, 300);
    smart(true, 299);
    expect(changes.splice(0)).toEqual(["Realtime: false since 300", "Realtime: STOPPED since 300"]);
    // An equal moment isn't always old news: the smart report of 400 confirms the dumb one of 400
    // and is passed on, while the stop of 160 above contradicted what was known.
    dumb(true, 400);
    smart(true, 400);
    expect(changes).toEqual(["Realtime: true since 400", "Realtime: DRIVING since 400"]);
  });

  test("news also after the clock was set back", async () => {
    const { changes, dumb, location, BackgroundService } = await reporting();
    dumb(true, 3000);
    BackgroundService.OnNewRealtimePosition.triggerEvent(position(0));
    // The clock goes from second 3600 back to 1800. The stop at 1800 and the position after it
    // bear lower numbers than the drive at 3000 and the position at 3600, and must be accepted all
    // the same.
    vi.setSystemTime(Date.now() - 1800 * second);
    dumb(false, 1800);
    const now = position(0);
    BackgroundService.OnNewRealtimePosition.triggerEvent(now);
    expect(changes).toEqual(["Realtime: true since 3000", "Realtime: false since 1800"]);
    expect(location.LastPosition).toBe(now);
  });

  test("where he is: each position once, and rough ones only where there is nothing better", async () => {
    const { BackgroundService, location, session, sent } = await reporting();
    session.changeSetting("PositionIntervalMdaInSeconds", 60);
    const accepted: unknown[] = [];
    location.OnNewStoredPosition.subscribeToEvent(null, ({ latitude }) => void accepted.push(latitude));
    const report = (latitude: number, secondsAgo: number, provider = "gps") =>
      BackgroundService.OnNewStoredPosition.triggerEvent(position(secondsAgo, { latitude, provider }));
    // The latitude serves as a name. 2 has the same time as 1, and 3 is a second older, so both
    // are dropped. The rough 4 comes 119.4 seconds after the good 1 and is dropped too; 5 comes
    // after 119.5 and counts.
    report(1, 1000);
    report(2, 1000);
    report(3, 1001);
    report(4, 1000 - 119.4, "network");
    report(5, 1000 - 119.5, "network");
    report(6, 850);
    expect(accepted).toEqual([1, 5, 6]);
    expect(await BackgroundService.OnRecordedEventBatchCompleted.triggerEvent(false)).toBe(true);
    await pass(1);
    // 6 was accepted but not sent: it is 30.5 seconds younger than 5, and the interval is 60.
    expect(sent().map(({ Lat }) => Lat)).toEqual([1, 5]);

    // From here on the service sends for itself: 7 is still passed on to the listeners, but the
    // app sends nothing more.
    BackgroundService.sendsItself = true;
    report(7, 700);
    await pass(second);
    expect([accepted.length, sent().length]).toEqual([4, 2]);
  });

  test("again what the device could not keep", async () => {
    const { BackgroundService, location, session } = await reporting();
    session.DataStore.isFull = true;
    BackgroundService.OnNewStoredPosition.triggerEvent(position(10));
    const isKept = () => BackgroundService.OnRecordedEventBatchCompleted.triggerEvent(false);
    expect(await isKept()).toBe(false);
    session.DataStore.isFull = false;
    // Whatever else is still on its way to the store.
    vi.spyOn(session.DataStore, "deleteCollection").mockReturnValue(new Promise(() => {}));
    // The position is stored by a retry in these ten seconds. The deletion that never ends still
    // counts as unstored work, but must not keep the service from hearing that its batch is kept.
    await pass(10 * second);
    expect([location.hasUnstoredWork, await isKept()]).toEqual([true, true]);
  });

  test("and hears it when the driver says that he drives, which no old news contradicts", async () => {
    const { BackgroundService, location, changes, smart } = await reporting();
    smart(false, 300);
    // Emptied in place, because the listeners go on writing into this same array.
    changes.length = 0;
    await location.forceSmartDrivingState(true);
    expect([BackgroundService.forced, location.DrivingDumb, location.DrivingSmartState]).toEqual([
      [true],
      true,
      "DRIVING",
    ]);
    // The service has kept it, since it never heard that the app has it.
    smart(false, 300);
    expect(changes).toEqual([]);
  });
});

// Each case gives the fields of the position, those of the rides and what the message must hold.
// 20.1 m/s are 72.36 km/h, sent as 72, while the heading isn't rounded. A speed of -1 becomes 0,
// and the direction is then left out, although the heading is 0.
test.each([
  ["a ride runs", {}, { currentRideId: 5 }, { RideId: 5, Spd: 0 }],
  [
    "he drives",
    { speed: 20.1, heading: 271.5 },
    {},
    { RideId: 0, Spd: 72, Dir: 271.5, OpId: 70, Ignition: 1 },
  ],
  ["the phone doesn't know how", { speed: -1, heading: 0 }, {}, { Spd: 0, Dir: undefined }],
])("the office hears where the vehicle is while %s", async (_case, fields, ride, expected) => {
  const { session, location, sent } = await atWork();
  Object.assign(session.Rides, ride);
  new PositionSender(location).send(position(0, { ...fields, latitude: 52.1, longitude: 4.3 }));
  await pass(second);
  const [message] = sent();
  expect(message).toMatchObject({ type: "Pos", Lat: 52.1, Lon: 4.3 });
  // JSON knows no undefined, so an expected undefined means that the message lacks the field.
  for (const [name, value] of Object.entries(expected)) expect(message[name], name).toBe(value);
});

test("an old server gets single positions, and no driver", async () => {
  const { session, location, vehicle, sent } = await atWork();
  session.CompanySettings.Item.VersionKarvo = "2016.2.0.#0";
  new PositionSender(location).send(position(0));
  await pass(second);
  expect(sent()).toHaveLength(1);
  expect(sent()[0]).not.toHaveProperty("OpId");

  session.CompanySettings.Item.VersionKarvo = "2015.1.7.#0";
  const single = vi.spyOn(session.Quorva, "sendStorePositionNoFix");
  await location.start();
  for (let minute = 0; minute < 3; minute++) {
    await pass(61 * second);
    vehicle.moveTo(52, 4);
  }
  await pass(second);
  // All three positions went out by the single call, and the one message is still that of the
  // first half.
  expect([single.mock.calls.length, sent().length]).toEqual([3, 1]);
});

describe("a recent position", () => {
  const known = (secondsAgo: number) => position(secondsAgo, { latitude: 1 });
  // The service gives its time in seconds, not in milliseconds as KVOPosition does. Latitude 2
  // marks its answer, 1 the last known position and 3 the browser's.
  const ofService = (secondsAgo: number) => ({
    coords: { latitude: 2, longitude: 4 },
    timestamp: Date.now() / second - secondsAgo,
  });

  // The numbers are the ages in seconds of the last position and of the service's. At 10 the last
  // one is taken although the service has one of 5; at 30 the younger of the two wins. 150 and 130
  // are both beyond two minutes, so the browser is asked.
  test.each<[string, number | undefined, number | undefined, boolean, number | undefined]>([
    ["is the last one when it is young", 10, 5, true, 1],
    ["is that of the phone's service when it is younger", 30, 5, true, 2],
    ["is the last one when the service has nothing younger", 30, 40, true, 1],
    ["is asked of the browser when all others are old", 150, 130, true, 3],
    ["doesn't exist where nobody answers", 150, undefined, false, undefined],
    ["is asked of the browser when there was none yet", undefined, undefined, true, 3],
  ])("%s", async (_case, lastAge, serviceAge, browserKnows, expected) => {
    const { location, session, vehicle } = await atWork();
    if (lastAge !== undefined) location.moveTo(known(lastAge));
    if (serviceAge !== undefined) session.BackgroundService.lastKnownLocation = ofService(serviceAge);
    if (browserKnows) vehicle.moveTo(3, 4);
    const found = vi.fn();
    // Not awaited, since the answer may need the clock to move, which only the pass after it does.
    void location.getRecentPosition().then(found);
    await pass(4 * second);
    expect(found).toHaveBeenCalledOnce();
    expect(found.mock.calls[0]?.[0]?.latitude).toBe(expected);
  });

  test("belongs to whoever asked, and carries the time of the fix to the server", async () => {
    const { location } = await atWork();
    location.moveTo(known(10));
    // Spoils the object that was handed out; LastPosition must not notice.
    Object.assign((await location.getRecentPosition()) ?? {}, { latitude: 0 });
    expect(location.LastPosition?.latitude).toBe(1);
    const fix = Date.now() - 10 * second;
    expect(await location.getRecentEoQvPosition()).toMatchObject({
      DateTimeUTC: unixTimestampToISODate(fix),
      Latitude: 1,
      Longitude: 4,
      Source: 2,
    });
    expect((await location.getRecentRidePosition())?.DateTimeUTC).toBe(new Date(fix).toUTCString());
  });
});

describe("after a restart in the middle of a drive", () => {
  async function restarted(engineRuns: boolean) {
    const before = await atWork();
    await before.location.start();
    // The drive is written straight into the state, without any event. Object.assign returns that
    // same state, so DriveMoment is the value that gets stored.
    const { DriveMoment } = Object.assign(before.state, { DrivingDumb: true, DrivingSmartState: "DRIVING" });
    await before.location.persistState();
    await pass(60 * second);
    // Only the store is handed over, so whatever the second session knows of the drive comes from
    // there.
    const session = fakeLocationSession(before.session.DataStore);
    session.ActivityEngine.Started = engineRuns;
    const after = await atWork(session);
    const told = vi.fn();
    after.location.OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(null, told);
    after.location.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(null, told);
    Object.assign(after.session, { RestoringSession: true });
    expect(await after.session.OnSessionRestoring.triggerEvent()).toBe(true);
    return {
      ...after,
      told: () => told.mock.calls,
      expected: [
        [true, DriveMoment],
        ["DRIVING", DriveMoment],
      ],
    };
  }

  test("whoever registers his hours hears again that he drives, and since when", async () => {
    const { told, expected, vehicle } = await restarted(true);
    expect(told()).toEqual(expected);
    expect(vehicle.isWatched).toBe(true);
  });

  test("or as soon as they are registered, but not in the next driver's session", async () => {
    const first = await restarted(false);
    expect(first.told()).toEqual([]);
    first.session.ActivityEngine.OnStarted.triggerEvent();
    // The second start of the engine must not tell the drive again.
    first.session.ActivityEngine.OnStarted.triggerEvent();
    expect(first.told()).toEqual(first.expected);

    // Hides the outer constant of a thousand milliseconds in this test, so no time can be reckoned
    // with it here. The helper restarted still sees the outer one.
    const second = await restarted(false);
    await second.location.stop();
    second.session.ActivityEngine.OnStarted.triggerEvent();
    expect(second.told()).toEqual([]);
  });

  test("no position goes out again, also where he was logging off", async () => {
    const before = await atWork();
    before.session.changeSetting("PositionIntervalMdaInSeconds", 60);
    await before.location.start();
    before.vehicle.moveTo(52, 4, 20);
    await pass(second);
    // Three positions go out within two seconds, in spite of the interval of 60: the drive at 20
    // m/s, which is 72 km/h, one with speed 0, and the last one with Ignition 0.
    before.session.OnStopRequested.triggerEvent();
    await pass(second);
    expect(before.sent().map(({ Spd, Ignition }) => [Spd, Ignition])).toEqual([
      [72, 1],
      [0, 1],
      [0, 0],
    ]);

    const session = fakeLocationSession(before.session.DataStore);
    // The new session gets the interval too, so that an empty list at the end doesn't merely come
    // from positions not being wanted.
    session.changeSetting("PositionIntervalMdaInSeconds", 60);
    const after = await atWork(Object.assign(session, { IsRestoredSession: true }));
    session.OnSessionDataLoaded.triggerEvent();
    await pass(second);
    expect(after.sent()).toEqual([]);
  });
});
