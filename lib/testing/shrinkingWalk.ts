import { Chance } from "./randomPlan";
import { seededRandom } from "./seededRandom";

/** Of a random walk. What it does follows from its own seed, so that others can be left out. */
export interface Step<Name extends string> {
  readonly name: Name;
  readonly seed: number;
  /** Until the next one. */
  readonly pauseMs: number;
}

const pausesMs = [0, 20, 400, 2000, 2000, 15_000, 60_000];

/** What stands there several times comes up more often. */
export function randomSteps<Name extends string>(seed: number, names: readonly Name[]): Step<Name>[] {
  const chance = new Chance(seededRandom(seed));
  return Array.from({ length: 40 }, () => ({
    name: chance.pick(names),
    seed: chance.below(1e9),
    pauseMs: chance.pick(pausesMs),
  }));
}

/** Leaves out whatever a walk doesn't need to fail: first half of its steps, in the end single ones. */
export async function shrink<T>(
  steps: readonly T[],
  fails: (steps: readonly T[]) => Promise<boolean>,
): Promise<readonly T[]> {
  let left = steps;
  for (let size = Math.ceil(steps.length / 2); ; size = Math.ceil(size / 2)) {
    for (let at = 0; at < left.length; ) {
      const fewer = left.toSpliced(at, size);
      if (await fails(fewer)) left = fewer;
      else at += size;
    }
    if (size === 1) return left;
  }
}
