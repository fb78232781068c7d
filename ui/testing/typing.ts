import { vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";

/** The clock goes on, and no timer ends. */
const pause = (ms: number) => vi.setSystemTime(Date.now() + ms);

/** Types as `userEvent.keyboard` does, with this time between the keys. Needs `useFakeTime`. */
async function type(keys: string, msPerKey: number, atOnce = "") {
  // Whoever begins to type has paused before.
  pause(1000);
  if (atOnce) {
    await cdp().send("Input.insertText", { text: atOnce });
    pause(msPerKey);
  }
  for (const key of keys.match(/\{[^}]+\}|./gs) ?? []) {
    await userEvent.keyboard(key);
    pause(msPerKey);
  }
}

/** At a driver's pace. */
export const typeByHand = (keys: string) => type(keys, 150);

/** As a barcode scanner does that is a keyboard. */
export const typeByScanner = (keys: string) => type(keys, 5);

/** As a reader does that has the whole barcode ready, and a keyboard that corrects a word when it is ended. */
export const typeAtOnce = (text: string, end: string) => type(end, 5, text);
