import { vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";

/** When the last key was pressed, for those who tell a scanner by its speed. */
let pressedAt = 0;

/** Types as `userEvent.keyboard` does. The keys tell this time between them, however busy the machine is. */
async function type(keys: string, msPerKey: number, atOnce = "") {
  const timeStamp = vi.spyOn(Event.prototype, "timeStamp", "get").mockImplementation(() => pressedAt);
  // Whoever begins to type has paused before.
  pressedAt += 1000;
  if (atOnce) {
    await cdp().send("Input.insertText", { text: atOnce });
    pressedAt += msPerKey;
  }
  for (const key of keys.match(/\{[^}]+\}|./gs) ?? []) {
    await userEvent.keyboard(key);
    pressedAt += msPerKey;
  }
  timeStamp.mockRestore();
}

/** At a driver's pace. */
export const typeByHand = (keys: string) => type(keys, 150);

/** As a barcode scanner does that is a keyboard. */
export const typeByScanner = (keys: string) => type(keys, 5);

/** As a reader does that has the whole barcode ready, and a keyboard that corrects a word when it is ended. */
export const typeAtOnce = (text: string, end: string) => type(end, 5, text);
