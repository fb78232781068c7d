import { userEvent } from "vitest/browser";

/** A scanner types faster. Takes real time, also while a test holds its clock. */
const msPerKey = 60;

/** Types as `userEvent.keyboard` does, at a driver's pace. */
export async function typeByHand(keys: string) {
  for (const key of keys.match(/\{\w+\}|./gs) ?? []) {
    const end = performance.now() + msPerKey;
    await userEvent.keyboard(key);
    while (performance.now() < end) await new Promise(requestAnimationFrame);
  }
}
