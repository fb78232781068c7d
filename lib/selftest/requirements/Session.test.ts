import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { memorySession, settle } from "../../testing/memorySession";
import { NewTutorialModeSession } from "./Session";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The practice company is fetched first. */
async function done(work: Promise<unknown>) {
  let isDone = false;
  void work.finally(() => {
    isDone = true;
  });
  while (!isDone) await settle(500);
}

test.each([true, false])(
  "a test can begin with a driver who practises; he stays for the next one: %s",
  async (stays) => {
    const session = await memorySession();
    const practising = Object.assign(new NewTutorialModeSession(stays), { _Session: session });
    await done(practising.prepare());
    expect([session.InTutorialMode, session.Tasks.Count > 0]).toEqual([true, true]);
    await done(practising.cleanup());
    expect(session.Started).toBe(stays);
  },
);
