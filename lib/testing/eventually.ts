import { vi } from "vitest";

const patienceMs = 20_000;

/** Waits until the check passes, also on a busy machine: left alone, a test gives up after a second. */
export const eventually = <Result>(check: () => Result | Promise<Result>): Promise<Result> =>
  vi.waitFor(check, patienceMs);
