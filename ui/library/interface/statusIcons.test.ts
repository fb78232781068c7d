/*
 * Checks the limits at which the header's icons change.
 */
import { expect, test } from "vitest";
import { hasLostServer, signalClass, withIcon } from "./statusIcons";

// The limit itself isn't lost yet: 100,000 - 80,000 is exactly 20,000. Without any frame the
// silence counts from 0.
test.each([
  [true, 0, false],
  [false, 80_000, false],
  [false, 79_999, true],
  [false, undefined, true],
])("connected: %s, last frame at %s of 100 s: lost is %s", (isConnected, lastFrame, isLost) => {
  expect(hasLostServer(isConnected, lastFrame, 100_000)).toBe(isLost);
});

// Bars are satellites minus two: 6 gives `fa-signal-4`, 7 the full icon. `fa` and `dim` stay.
test.each([
  [2, "fa fa-times dim"],
  [3, "fa fa-signal-1 dim"],
  [6, "fa fa-signal-4 dim"],
  [7, "fa fa-signal dim"],
])("%i satellites show as %s", (fixes, classes) => {
  expect(withIcon("fa fa-signal-2 dim", signalClass(fixes))).toBe(classes);
});
