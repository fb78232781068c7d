import { type TestRunOptions, testRunKeys } from "../../base/testRunState";
import { sessionStore } from "../../platform/storage";
import type { TestRunReport } from "./report";

/** What is under way, and would be cut off if the page reloaded now. */
export interface TestState {
  phase: "step" | "prepare" | "cleanup";
  requirement?: string;
}

interface StoredRun {
  currentTestRunOptions?: TestRunOptions;
  currentTestrunReport?: TestRunReport;
  currentTestGroupIndex?: number;
  currentTestIndex?: number;
  /** Of the step that runs or ran last. */
  currentTestStepIndex?: number;
  /** 1 when the driver's session is to be taken up after the reload. */
  currentTestRestoreSession?: 1;
  currentTestState?: TestState;
  /** Somebody follows the run over the remote log hub. */
  isWatched?: 1;
  isStopped?: 1;
  /** Who watches the run has its report. */
  isPublished?: 1;
}

/** The run's place, which outlives a reload of the page. What is read is a copy; `undefined` removes a value. */
export const storedRun: StoredRun = {};

for (const [name, key] of Object.entries(testRunKeys)) {
  Object.defineProperty(storedRun, name, {
    get: () => JSON.parse(sessionStore()?.getItem(key) ?? "null") ?? undefined,
    set(value: unknown) {
      if (value === undefined) sessionStore()?.removeItem(key);
      else sessionStore()?.setItem(key, JSON.stringify(value));
    },
  });
}
