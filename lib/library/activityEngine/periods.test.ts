import { expect, test } from "vitest";
import {
  type KnownPeriods,
  noActivity,
  type Period,
  type Registration,
  registerLate,
  registerNext,
  unknownActivity,
} from "./periods";

const minute = 60_000;
const driving = 2;
const waiting = 4;
const unloading = 10;

/** What begins when, in minutes. */
type Entry = readonly [activityId: number, minutes: number];

const periodOf = ([activityId, minutes]: Entry): Period => ({
  activityId,
  isExplicit: false,
  moment: minutes * minute,
});
const entryOf = ({ activityId, moment }: Period): Entry => [activityId, moment / minute];
const rules = { now: 30 * minute, shortMs: 2 * minute, isStrict: false };

const shiftOf = (earlier: Entry, running: Entry): KnownPeriods => ({
  earlier: periodOf(earlier),
  running: periodOf(running),
});
const summary = ({ entries, gap }: Registration) => [entries.map(entryOf), gap?.map((ms) => ms / minute)];

test.each<[string, earlier: Entry, running: Entry, next: Entry, told: Entry[], gap?: number[]]>([
  ["begins then", [waiting, 0], [driving, 10], [unloading, 20], [[unloading, 20]]],
  [
    "takes in a short time of which nobody knew",
    [unloading, 0],
    [unknownActivity, 10],
    [driving, 11],
    [
      [driving, 10],
      [driving, 11],
    ],
  ],
  [
    "leaves a longer one to ask about",
    [unloading, 0],
    [unknownActivity, 10],
    [driving, 15],
    [[driving, 15]],
    [10, 15],
  ],
  [
    "ends what he did, when it ends his shift",
    [waiting, 0],
    [driving, 10],
    [noActivity, 20],
    [[driving, 20]],
  ],
  [
    "ends the last that is known of him",
    [unloading, 0],
    [unknownActivity, 10],
    [noActivity, 20],
    [[unloading, 10]],
    [10, 20],
  ],
  [
    "ends what he did before a short time of which nobody knew",
    [unloading, 0],
    [unknownActivity, 10],
    [noActivity, 11],
    [
      [unloading, 10],
      [unloading, 11],
    ],
  ],
  ["changes nothing of what is registered", [waiting, 0], [unloading, 10], [driving, 5], [[driving, 10]]],
  ["never begins in the future", [waiting, 0], [unloading, 10], [driving, 50], [[driving, 30]]],
])("what a driver turns to %s", (_, earlier, running, next, told, gap) => {
  expect(summary(registerNext(shiftOf(earlier, running), periodOf(next), rules))).toEqual([told, gap]);
});

test.each<[string, next: Entry, told: Entry[], gap?: number[]]>([
  ["soon", [driving, 11], [[driving, 10]]],
  [
    "later",
    [driving, 15],
    [
      [unknownActivity, 10],
      [driving, 15],
    ],
    [10, 15],
  ],
  ["never", [noActivity, 20], [[noActivity, 20]]],
])("a shift begins when he begins it, also where he turns to something %s", (_, next, told, gap) => {
  const shift = shiftOf([noActivity, 0], [noActivity, 10]);
  expect(summary(registerNext(shift, periodOf(next), rules))).toEqual([told, gap]);
});

test.each<[string, earlier: Entry, late: Entry, told: Entry, gap?: number[]]>([
  ["he drove", [waiting, 0], [driving, 10], [driving, 10]],
  ["he stood again", [driving, 0], [unknownActivity, 10], [unknownActivity, 10], [10, 20]],
  ["he stood again just before he unloaded", [driving, 0], [unknownActivity, 19], [unloading, 19]],
])("that %s before he unloaded may show late", (_, earlier, late, told, gap) => {
  const shift = shiftOf(earlier, [unloading, 20]);
  const found = registerLate(shift, periodOf(late), rules);
  expect(summary(found)).toEqual([[told], gap]);
  expect([found.running, found.earlier]).toEqual([shift.running, periodOf(told)]);
});
