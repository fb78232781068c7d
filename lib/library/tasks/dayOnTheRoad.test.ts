/** Random days with everything at once: the office, the line, a full phone, restarts and a colleague. */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cancelTimers } from "../../helpers/timers";
import { type DayStep, RandomDay, stepsOfDay } from "../../testing/randomDay";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { shrink } from "../../testing/shrinkingWalk";

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ["log", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** Why the day fails; nothing when all is well. */
async function walk(
  seed: number,
  steps: readonly DayStep[],
  story: string[] = [],
): Promise<string | undefined> {
  cancelTimers("");
  vi.setSystemTime(new Date(2027, 0, 4, 6));
  vi.spyOn(Math, "random").mockImplementation(seededRandom(seed));
  try {
    await new RandomDay(seed, story).run(steps);
  } catch (error) {
    return error instanceof Error ? error.message : String(error);
  }
}

/** One that fails is walked some hundred times, until only the steps are left that it needs for that. */
const timeoutMs = 600_000;
const withoutNumbers = (text = "") => text.replace(/\d+(,\d+)*/g, "#");

test.each(seedsUpTo(10))(
  "whatever happens on day %i, nothing that the driver enters is lost or reaches the wrong order",
  async (seed) => {
    const steps = stepsOfDay(seed);
    const failure = await walk(seed, steps);
    if (!failure) return;
    const isSame = async (fewer: readonly DayStep[]) =>
      withoutNumbers(await walk(seed, fewer)) === withoutNumbers(failure);
    const story: string[] = [];
    const shrunk = await walk(seed, await shrink(steps, isSame), story);
    expect.fail(`Day ${seed}: ${shrunk}\n${story.join("\n")}`);
  },
  timeoutMs,
);
