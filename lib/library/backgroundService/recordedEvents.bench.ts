/*
 * Measures how long the app takes to work through position records that the phone's location
 * service has stored, from raising each one as an event to the end of the batch. One session on a
 * simulated phone, with a store in memory, is set up at load and serves all the rounds. A round
 * that doesn't end at the last record throws instead of giving a time.
 */
import { bench, describe } from "vitest";
import { MemoryStore } from "../../testing/memorySession";
import { sessionIn } from "../../testing/sessionIn";
import { SimulatedLocationService } from "../../testing/simulatedBackgroundGeolocation";
import { androidPhone, SimulatedPhone } from "../../testing/simulatedPhone";
import { kvoLibConstructor } from "../kvoLibConstructor";
import { persistRecordedEvent } from "./recordedEvents";

console.log = () => {};
new SimulatedPhone({ device: androidPhone() }).becomeReady();
new SimulatedLocationService().install();
const session = kvoLibConstructor("bench");
await session.initialize({ dataStoreInitializer: () => new MemoryStore() });
session.State = sessionIn("working");
const { BackgroundService, Location } = session;

/** One a second, of which the office wants one a minute. */
const recorded = (count: number) =>
  Array.from({ length: count }, (_, i) => ({
    eventType: "Position" as const,
    position: {
      coords: { latitude: 50 + (i % 1000) / 1000, longitude: 4, speed: 20, heading: 90 },
      timestamp: 1_700_000_000 + i,
    },
  }));

/** All that happens between the phone's service and the store. */
function takeOver(count: number) {
  const events = recorded(count);
  return async () => {
    // Every round replays the same times. A position left from the round before could also let the
    // check below pass.
    Location.PersistedState.LastPosition = Location.PersistedState.LastSentPosition = null;
    for (const event of events) persistRecordedEvent(BackgroundService, event, "Stored");
    await BackgroundService.OnRecordedEventBatchCompleted.triggerMultiEvent(false);
    // Records count in seconds and the app in milliseconds: of 10000 records the last is at
    // (1700000000 + 9999) * 1000 = 1700009999000.
    if (Location.LastPosition?.timestamp !== (1_700_000_000 + count - 1) * 1000)
      throw new Error("Some are missing");
  };
}

describe("what the phone recorded is worked through", () => {
  const events = recorded(10_000);
  bench("10000 positions, within a few frames of 16 ms", takeOver(10_000));
  bench("100000 positions, at most 10 times as long", takeOver(100_000));
  bench("the browser's own copy of 10000", () => void structuredClone(events));
});
