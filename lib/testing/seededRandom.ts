import { inject } from "vitest";

declare module "vitest" {
  interface ProvidedContext {
    /** Which random walks are taken: "17" or "1-500"; empty for the usual ones. */
    seeds: string;
  }
}

/**
 * One for each random walk of a test: from 1 to this number, unless `SEEDS` says otherwise. A single one is walked twice:
 * the first walk of a run also fills the app's caches, which draws more random numbers and may lead elsewhere.
 */
export function seedsUpTo(usual: number): number[] {
  const [first = 1, last] = (inject("seeds") || `1-${usual}`).split("-").map(Number);
  if (last === undefined) return [first, first];
  return Array.from({ length: last - first + 1 }, (_, i) => first + i);
}

/** The same numbers for the same seed, from 0 up to but not including 1: a walk that failed can be walked again. */
export function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
