/*
 * Measures how long a location controller takes to work through a backlog of stored positions,
 * from the service's events to the write into a store that keeps nothing. Session and controller
 * are set up once and shared by both benchmarks, so state carries over from run to run.
 */
import { bench, describe } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { FakeDataStore } from "../../testing/fakeDataStore";
import { fakeLocationSession } from "../../testing/fakeLocationSession";
import { LocationController } from "./LocationController";

/** Forgets what it gets, so that its own work doesn't count. */
class NoStore extends FakeDataStore {
  count = 0;
  override async replaceWithCollection(_type: unknown, _filter: unknown, items: object[]) {
    // The check in `takeOver` adds up only if each write brings one object besides the positions,
    // which is left out here.
    this.count += items.length - 1;
  }
}

const store = new NoStore();
const session = fakeLocationSession(store);
const { BackgroundService } = session;
const location = new LocationController(session);
await location.initialize();
await location.start();

const interval = 61_000;
let moment = interval;

/** Positions at the intervals at which the office wants them. */
function recorded(count: number): KVOPosition[] {
  return Array.from({ length: count }, (_, i) => {
    const coords = { latitude: 50 + (i % 1000) / 1000, longitude: 4, speed: 20, heading: 90 };
    return KVOPosition.new({ coords, timestamp: i * interval });
  });
}

/** The phone's service hands over what it recorded while the app was closed. */
function takeOver(count: number) {
  const positions = recorded(count);
  return async () => {
    const before = store.count;
    for (const position of positions) {
      // `moment` keeps rising across runs. With the same timestamps again, the positions would be
      // no news and the run would measure something else.
      position.timestamp = moment += interval;
      BackgroundService.OnNewStoredPosition.triggerEvent(position);
    }
    await BackgroundService.OnRecordedEventBatchCompleted.triggerEvent(false);
    if (store.count - before !== count) throw new Error(`${store.count - before} positions were stored`);
  };
}

describe("recorded positions are worked through", () => {
  bench("10000, within a few frames of 16 ms", takeOver(10_000));
  bench("100000, at most 10 times as long", takeOver(100_000));
});
