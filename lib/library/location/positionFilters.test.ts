/*
 * Checks `judgePosition` at its limits for an interval of 60 seconds: the tolerance of 500 ms, the
 * 40 metres of movement, a clock set back and a logoff. The position's own timestamp serves as the
 * current time, so a last position after it lies in the future.
 */
import { expect, test } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { make } from "../../helpers/make";
import { judgePosition, type Verdict } from "./positionFilters";

const metresPerDegree = 111_195;
const noon = new Date(2027, 2, 1, 12).getTime();
/**
 * Metres become degrees of latitude on one meridian, so 39 and 41 fall on either side of the
 * limit. `ignition` 0 marks a logoff.
 */
const at = (seconds: number, metres = 0, ignition = 1) => {
  const place = { latitude: metres / metresPerDegree, longitude: 0 };
  return make(KVOPosition, { timestamp: noon + seconds * 1000, ignition, ...place });
};

test.each<[string, KVOPosition, KVOPosition | null, boolean, Verdict]>([
  ["the first", at(0), null, true, "send"],
  ["one that comes in time", at(59.5), at(0), false, "send"],
  ["one that comes a moment earlier", at(59.499), at(0), false, "too early"],
  ["one of a vehicle that stands", at(60, 39), at(0), true, "not moved"],
  ["one of a vehicle that has moved", at(60, 41), at(0), true, "send"],
  ["the next after the clock was set back", at(0), at(3600), false, "send"],
  ["what was recorded before the logoff", at(0), at(10, 0, 0), false, "send"],
  ["what came after the logoff", at(600, 5000), at(10, 0, 0), false, "too early"],
])("an office that wants one position a minute: %s", (_case, position, lastSent, onlyWhenMoved, verdict) => {
  const tracking = { PositionIntervalMdaInSeconds: 60, OnlyLocationUpdatesWhenMoved: onlyWhenMoved };
  expect(judgePosition(position, lastSent, tracking, position.timestamp)).toBe(verdict);
});
