/*
 * Checks how raw fixes from the browser and from the location service become stored positions. The
 * clock is frozen, because a new position starts with the current time and keeps it unless the fix
 * brings a usable earlier one.
 */
import { expect, test, vi } from "vitest";
import { KVOPosition } from "./KVOPosition";

vi.useFakeTimers({ now: 1_700_000_000_000 });

test("a fix of the browser becomes a position", () => {
  const coords = { accuracy: 12, heading: 90, latitude: 52.1, longitude: 4.3, speed: 0 };
  expect(KVOPosition.new({ coords, timestamp: 1_699_999_999_000 }).toJSON()).toBe(
    '{"Id":0,"accuracy":12,"heading":90,"ignition":1,"latitude":52.1,"longitude":4.3,"provider":"gps","speed":0,"timestamp":1699999999000}',
  );
});

// Stamps here are in seconds: 1,699,999,990 becomes milliseconds by a factor of 1000, while one 60
// seconds ahead falls back to the frozen clock.
test.each([
  ["nothing known", {}, { heading: null, speed: null, latitude: 0, provider: "gps" }],
  ["a heading beyond the circle", { coords: { heading: 400 } }, { heading: 360 }],
  ["a negative heading", { coords: { heading: -1 } }, { heading: 0 }],
  ["a heading that is no number", { coords: { heading: Number.NaN } }, { heading: null }],
  ["seconds", { timestamp: 1_699_999_990 }, { timestamp: 1_699_999_990_000 }],
  ["a time in the future", { timestamp: 1_700_000_060 }, { timestamp: 1_700_000_000_000 }],
  ["no time", { timestamp: undefined }, { timestamp: 1_700_000_000_000 }],
  ["another source", { provider: "network" }, { provider: "network" }],
])("a fix of the location service with %s", (_, position, expected) => {
  expect(KVOPosition.new(position, true)).toMatchObject(expected);
});
