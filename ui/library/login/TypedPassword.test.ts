/*
 * Checks when a password counts as typed by hand a moment ago.
 */
import { afterEach, expect, test, vi } from "vitest";
import { TypedPassword } from "./TypedPassword";

afterEach(() => {
  vi.useRealTimers();
});

// Backspace takes one press back: 3 - 1 + 4 leaves 6 for the six letters, whereas pasting gives
// only 2. Exactly 30,000 ms is already too late.
test.each([
  ["typed", [..."secret"], 0, true],
  ["typed with a mistake", [..."sek", "Backspace", ..."cret"], 0, true],
  ["typed half a minute ago", [..."secret"], 30_000, false],
  ["pasted", ["Control", "v"], 0, false],
])("a password that was %s may be used again: %o, %d ms later: %s", (_, keys, laterMs, expected) => {
  vi.useFakeTimers();
  const password = new TypedPassword();
  for (const key of keys) password.noteKey({ key });
  password.text = "secret";
  vi.advanceTimersByTime(laterMs);
  expect(password.isPasswordRecentlyEnteredByHand()).toBe(expected);
});
