/**
 * Parts of the driver's work that are NOT BUILT YET, each with just what the rest asks of it, so that the session
 * can already drive all its controllers. They store nothing, find nothing and stand in nobody's way. Whoever
 * builds one takes it out of here.
 */
import { KVOError } from "../base/KVOError";
import type { Session } from "../base/Session";
import { testRunState } from "../base/testRunState";
import type { EoTask } from "./tasks/EoTask";

/** What a driver practises on in tutorial mode. */
export const tutorialData = {
  getTasks: (): EoTask[] => [],
};

export type ContinuationState =
  "NoContinuation" | "UnitTestContinuation" | "SessionContinuation" | "SessionAndUnitTestContinuation";

/** The runner of the in-app tests. */
export const Tests = {
  ContinuationState: "SessionContinuation" as ContinuationState,
  /** Of the run that executes or is to be continued. */
  currentTestRunOptions: undefined as { UnitTestIdentifier?: string } | undefined,

  async runAllTests(_session: Session, _options?: object): Promise<void> {
    throw new KVOError("The in-app tests are not built yet");
  },
};

/** The in-app tests run, or go on after a restart. */
export const isUnderTest = () => testRunState.IsRunning || Tests.ContinuationState !== "SessionContinuation";
