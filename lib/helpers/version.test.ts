/*
 * Checks how server versions are ordered and which abilities are derived from them.
 */
import { expect, test } from "vitest";
import {
  quorvaHasSequenceFix,
  quorvaSupportsLargeOrderedBy,
  quorvaSupportsRides,
} from "./serverCapabilities";
import { compareVersions } from "./version";

// Parts compare as numbers, so 4 comes before 10. "#-1" and "#0" are no numbers and leave the
// versions equal.
test.each([
  ["2020.2.28.#0", "2020.2.27.#0", 1],
  ["2015.4.0.#0", "2015.10.0.#0", -1],
  ["2017.3.0.#-1", "2017.3.0.#0", 0],
  ["1.2.3.4", "1.2.3.5", -1],
  ["", "2014.1.0.#0", 0],
  ["2055.4.99.#0 (DEVELOPMENT)", "2022.1.52.#0", 1],
])("compares version %s with %s", (a, b, order) => expect(compareVersions(a, b)).toBe(order));

test("a server that has not told its version can do nothing yet", () => {
  expect([quorvaSupportsRides("0.0.0.0"), quorvaHasSequenceFix("0.0.0.0")]).toEqual([false, false]);
  expect([quorvaSupportsRides("2017.3.0.#0"), quorvaHasSequenceFix(null)]).toEqual([true, true]);
});

// Each release line has its own threshold: 2019.4.0 is newer than 2019.3.151 and still lacks the
// ability, so one comparison wouldn't do.
test.each([
  ["2019.3.150.#0", false],
  ["2019.3.151.#0", true],
  ["2019.4.0.#0", false],
  ["2019.4.129.#0", true],
  ["2020.1.0.#0", false],
  ["2020.1.57.#0", true],
  ["2021.1.0.#0", true],
])("version %s takes large order values: %s", (version, supported) =>
  expect(quorvaSupportsLargeOrderedBy(version)).toBe(supported),
);
