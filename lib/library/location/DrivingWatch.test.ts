/*
 * Lets a simulated vehicle drive, stand and vanish, and checks which changes the watch reports,
 * when, and since when. Vehicle turns speeds into positions on a faked clock and feeds them to the
 * watch, which triggers events on a small controller; these end up as lines in changes. The lines
 * count in seconds from start: first when a change became known, last when it began. The state
 * belongs to the controller and not to the watch, so it outlasts a stop and start of the watch.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { LibControllerBase } from "../../base/LibControllerBase";
import { cancelTimers } from "../../helpers/timers";
import { FakeSession } from "../../testing/fakeSession";
import { DrivingWatch } from "./DrivingWatch";
import { EoLocationState } from "./EoLocationState";
import * as events from "./EventTypes";
import { VehicleMotion } from "./VehicleMotion";

const start = new Date(2027, 2, 1, 8).getTime();
const second = 1000;
const minute = 60 * second;
/**
 * The length of a degree of latitude on a globe with a radius of 6,371 km: 2π × 6,371,000 / 360.
 * It holds here because the vehicle moves only north or south, with its longitude fixed.
 */
const metresPerDegree = 111_195;

beforeEach(() => {
  vi.useFakeTimers({ now: start });
});
afterEach(() => {
  cancelTimers("");
  vi.useRealTimers();
});

/**
 * Just what the watch is given to work with: a state and the events. Storing does nothing, so the
 * state lives as long as the object.
 */
class LocationController extends LibControllerBase {
  declare readonly Session: FakeSession;
  readonly PersistedState = new EoLocationState();
  readonly OnNewRealtimePosition = new events.OnNewRealtimePositionEvent(this);
  readonly OnNewStoredPosition = new events.OnNewStoredPositionEvent(this);
  readonly OnNewStoredDrivingDumbStateChange = new events.OnNewStoredDrivingDumbStateChangeEvent(this);
  readonly OnNewStoredDrivingSmartStateChange = new events.OnNewStoredDrivingSmartStateChangeEvent(this);
  readonly OnNewRealtimeDrivingDumbStateChange = new events.OnNewRealtimeDrivingDumbStateChangeEvent(this);
  readonly OnNewRealtimeDrivingSmartStateChange = new events.OnNewRealtimeDrivingSmartStateChangeEvent(this);
  readonly OnUnseen = new events.OnUnseenEvent(this);
  async persistState() {}
}

/** A vehicle whose positions come every five seconds, and what becomes known of it. */
class Vehicle {
  readonly session = new FakeSession();
  readonly location = new LocationController(this.session);
  readonly watch = new DrivingWatch(this.location, new VehicleMotion(this.location));
  /** Each change with the second at which it is known, and the one at which it began. */
  readonly changes: string[] = [];
  #metres = 0;
  /** Set it for a device that doesn't say how fast it is: by how many metres its positions are off, to and fro. */
  accuracy?: number;
  #side = 1;

  constructor() {
    const note = (name: string, since: number) => {
      // Both moments become whole seconds since start, so a drive that began at 8:01:05 and is
      // confirmed a minute later reads "125: DRIVING since 65".
      const [known, begun] = [Date.now() - start, since - start].map((ms) => Math.round(ms / second));
      this.changes.push(`${known}: ${name} since ${begun}`);
    };
    const { OnNewRealtimeDrivingDumbStateChange, OnNewRealtimeDrivingSmartStateChange } = this.location;
    OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(null, (isDriving, since) =>
      note(isDriving ? "moves" : "stands", since),
    );
    OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(null, note);
    this.location.OnUnseen.subscribeToEvent(null, (from, until, wayMs) =>
      note(`was unseen until ${(until - start) / second}, ${Math.round(wayMs / minute)} minutes away,`, from),
    );
    this.watch.start();
  }

  get state() {
    return this.location.PersistedState;
  }

  async go(seconds: number, speedInKmh: number) {
    const speed = speedInKmh / 3.6;
    // The clock moves before the position comes: go(60, 50) gives twelve positions, the first
    // after five seconds, about 69 metres apart.
    for (let passed = 0; passed < seconds; passed += 5) {
      await vi.advanceTimersByTimeAsync(5 * second);
      this.appear(this.#metres + 5 * speed, speed);
    }
  }

  appear(metres: number, speed: number) {
    this.#metres = metres;
    const { accuracy } = this;
    // The error changes sides with each position. With an accuracy of 40 a standing vehicle
    // appears 20 metres ahead and then 20 metres behind, a jump of 40.
    this.#side = -this.#side;
    const latitude = 50 + (metres + (this.#side * (accuracy ?? 0)) / 2) / metresPerDegree;
    // An accuracy of 0 also means a device without speeds, so the check is for undefined and not
    // for a falsy value.
    const coords = { latitude, longitude: 4, speed: accuracy === undefined ? speed : null, accuracy };
    const position = KVOPosition.new({ coords, timestamp: Date.now() });
    this.watch.process(position);
    // Only now: while the watch works on a position, the state still holds the one before.
    this.state.LastPosition = position;
  }
}

test("what lasts counts from its beginning; traffic lights end no drive, and crawling begins none", async () => {
  const vehicle = new Vehicle();
  await vehicle.go(60, 5);
  await vehicle.go(180, 50);
  await vehicle.go(100, 0);
  await vehicle.go(60, 50);
  await vehicle.go(300, 0);
  // Crawling at 5 km/h leaves no line. The drive is confirmed 60 seconds after it began at 65. A
  // stop takes 120: the one at 255 ends after 90 and is never confirmed, the one at 415 is at 535.
  expect(vehicle.changes).toEqual([
    "65: moves since 65",
    "125: DRIVING since 65",
    "255: stands since 255",
    "345: moves since 345",
    "415: stands since 415",
    "535: STOPPED since 415",
  ]);
});

describe("a vehicle that isn't seen any more", () => {
  test("stands since it was last seen, also where the watch begins anew meanwhile", async () => {
    const vehicle = new Vehicle();
    await vehicle.go(100, 50);
    await vi.advanceTimersByTimeAsync(60 * second);
    vehicle.watch.stop();
    vehicle.watch.start();
    await vi.advanceTimersByTimeAsync(120 * second);
    // The 120 seconds without a position count from the new start at 160, hence 280, but the
    // vehicle stands since its last position at 100. The first two lines, about the drive, are cut
    // off.
    expect(vehicle.changes.slice(2)).toEqual(["280: stands since 100"]);
  });

  test("counts as standing, so that its driver can say what he does, and for good after ten minutes", async () => {
    const vehicle = new Vehicle();
    await vehicle.go(100, 50);
    await vi.advanceTimersByTimeAsync(300 * second);
    vehicle.watch.stop();
    vehicle.watch.start();
    // The restart at 400 comes between the two changes. goOn takes up the open confirmation, which
    // still falls at 700, ten minutes after the last position and not after the restart.
    vehicle.watch.goOn();
    await vi.advanceTimersByTimeAsync(600 * second);
    expect(vehicle.changes.slice(2)).toEqual(["220: stands since 100", "700: STOPPED since 100"]);
    expect(vi.getTimerCount()).toBe(0);
  });

  const unseen = "3700: was unseen until 3700, 30 minutes away, since 100";

  test.each([
    ["again", ["220: stands since 100", "700: STOPPED since 100"]],
    ["by a phone that has slept", ["3700: stands since 100", "3700: STOPPED since 100"]],
  ])("has been unseen for a while once it is found elsewhere %s", async (how, changes) => {
    const vehicle = new Vehicle();
    await vehicle.go(100, 50);
    const begin = 1000 * (50 / 3600) * 95;
    if (how === "again") await vi.advanceTimersByTimeAsync(3600 * second);
    else vi.setSystemTime(start + 3700 * second);
    vehicle.appear(begin + 35_000, 0);
    expect(vehicle.changes.slice(2)).toEqual([...changes, unseen]);
  });

  test.each([
    ["hasn't moved where its phone takes itself for kilometres away", 1500, 0],
    ["has made the whole way that its phone doesn't know exactly", 36_000, 30],
  ])("%s", async (_, metres, minutes) => {
    const vehicle = new Vehicle();
    await vehicle.go(100, 0);
    vi.setSystemTime(start + 3700 * second);
    vehicle.accuracy = 2000;
    // The error is now 1,000 metres backwards, since this is the 21st position. 1,500 metres thus
    // look like 500, less than the phone can be sure of, while 36,000 look like 35,000, which is
    // the 30 minutes of the tests above.
    vehicle.appear(metres, 0);
    expect(vehicle.changes).toEqual([`3700: was unseen until 3700, ${minutes} minutes away, since 100`]);
  });

  test("stands for good as soon as it is found again where it was", async () => {
    const vehicle = new Vehicle();
    await vehicle.go(100, 50);
    await vi.advanceTimersByTimeAsync(300 * second);
    await vehicle.go(5, 0);
    // The confirmation doesn't wait for the ten minutes, which would be over at 700: the first
    // position at the old place settles it at 405.
    expect(vehicle.changes.slice(2, 4)).toEqual(["220: stands since 100", "405: STOPPED since 100"]);
  });

  test("was seen to drive off, by a service that then failed", async () => {
    const vehicle = new Vehicle();
    await vehicle.go(100, 0);
    // The state as it would be after a departure noticed at 400 with no position to go with it.
    // The time unseen then counts from that moment and not from the last position at 100.
    Object.assign(vehicle.state, { DrivingDumb: true, DriveMoment: start + 400 * second });
    vi.setSystemTime(start + 3700 * second);
    vehicle.appear(35_000, 0);
    expect(vehicle.changes).toContain(unseen.replace("100", "400"));
  });
});

test("a company for which each stop counts at once has drives all the same", async () => {
  const vehicle = new Vehicle();
  vehicle.session.CompanySettings.Item.ActivitiesDriveTimeout = 0;
  await vehicle.go(100, 50);
  await vehicle.go(5, 0);
  // The timeout of 0 doesn't touch the beginning of a drive, which is still confirmed after 60
  // seconds.
  expect(vehicle.changes).toContain("65: DRIVING since 5");
});

test.each([0, 40])(
  "a device that doesn't say how fast it is drives by the way it makes (%i m off)",
  async (off) => {
    const vehicle = new Vehicle();
    vehicle.accuracy = off;
    await vehicle.go(60, 0);
    await vehicle.go(300, 50);
    await vehicle.go(300, 0);
    // Only the second word of a line is compared, as in "65: DRIVING since 5": the moments may
    // shift with the error. At 40 metres off, a standing vehicle jumps 40 metres in five seconds,
    // nearly 29 km/h, and still must not drive.
    const names = vehicle.changes.map((change) => change.split(" ")[1]);
    expect(names).toEqual(["moves", "DRIVING", "stands", "STOPPED"]);
  },
);

test("a drive and a stop count also when the watch begins anew in their first minute", async () => {
  const vehicle = new Vehicle();
  // goOn has to follow start: it takes up what the watch had yet to confirm when it was stopped.
  const beginAnew = () => {
    vehicle.watch.stop();
    vehicle.watch.start();
    vehicle.watch.goOn();
  };
  beginAnew();
  await vehicle.go(30, 50);
  beginAnew();
  await vehicle.go(70, 50);
  await vehicle.go(30, 0);
  beginAnew();
  await vehicle.go(200, 0);
  // The restarts at 30 and 130 move nothing. The drive is confirmed at 65, a minute after 5 and
  // not after 30, and the stop at 235, two minutes after 115.
  expect(vehicle.changes).toEqual([
    "5: moves since 5",
    "65: DRIVING since 5",
    "115: stands since 115",
    "235: STOPPED since 115",
  ]);
});

test("a standing phone that reports speeds doesn't drive until it has moved", async () => {
  const vehicle = new Vehicle();
  await vehicle.go(60, 50);
  await vehicle.go(200, 0);
  vehicle.changes.length = 0;
  const { latitude = 0 } = vehicle.state.PositionOfLastDrivingStateChange ?? {};
  // Turns the latitude back into metres along the road, the reverse of what appear does, to place
  // the next positions around the spot where it stands.
  const stop = (latitude - 50) * metresPerDegree;
  // The speed given to appear is in metres per second, so 30 is well above any threshold used
  // here. Still, 29 metres from the stop are not enough, and 31 are.
  for (const metres of [10, -20, 29]) vehicle.appear(stop + metres, 30);
  expect(vehicle.changes).toEqual([]);
  vehicle.appear(stop + 31, 30);
  expect(vehicle.changes).toEqual(["260: moves since 260"]);
});

test("it has moved only from where it stands, however far away it was seen before", async () => {
  const vehicle = new Vehicle();
  await vehicle.go(60, 50);
  await vi.advanceTimersByTimeAsync(20 * second);
  vehicle.changes.length = 0;
  vehicle.appear(1000, 0);
  // Ten metres from where it now stands, though some 177 from its last position in the drive, at
  // about 833 metres. Measured from there it would count as moving.
  vehicle.appear(1010, 30);
  expect(vehicle.changes).toEqual(["80: stands since 80"]);
});

test("in debug mode the company's own thresholds hold", async () => {
  const vehicle = new Vehicle();
  vehicle.session.InDebugMode = true;
  Object.assign(vehicle.session.CompanySettings.Item, {
    ActivitiesMinDrivingSpeed: 3,
    ActivitiesStopTimeout: 10,
  });
  await vehicle.go(30, 5);
  // At 5 km/h the vehicle now moves, and 10 seconds replace the usual 60: begun at 5, confirmed at
  // 15.
  expect(vehicle.changes).toEqual(["5: moves since 5", "15: DRIVING since 5"]);
});

test("who says at a change how it is, is not corrected later", async () => {
  const vehicle = new Vehicle();
  vehicle.location.OnNewRealtimeDrivingDumbStateChange.subscribeToEvent(null, () => {
    Object.assign(vehicle.state, { DrivingDumb: false, DrivingSmartState: "STOPPED" });
    // Drops the confirmation that would turn this into a drive at 65. The 100 seconds that follow
    // reach beyond that moment, so a confirmation left over would show.
    vehicle.watch.forgetConfirmation();
  });
  await vehicle.go(5, 50);
  await vi.advanceTimersByTimeAsync(100 * second);
  expect(vehicle.changes).toEqual(["5: moves since 5"]);
});
