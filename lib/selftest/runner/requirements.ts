import { KVOError } from "../../base/KVOError";
import { type TestRunOptions, testRunSubstitutes } from "../../base/testRunState";
import { getExceptionMessage } from "../../library/session/logging/exceptionText";
import type { SessionController } from "../../library/session/SessionController";
import { sessionStore } from "../../platform/storage";
import type { TestRegistration } from "./registration";
import { reloadForTests } from "./reload";
import { unlessStopped } from "./stop";
import { storedRun, type TestState } from "./storedRun";
import type { Preparation, TestRequirementBase } from "./TestRequirementBase";
import { withinLimit } from "./timeLimit";

/** The device can't provide what the test needs. */
export const notSupported = "NotSupported";

const defaultLimitMs = 60_000;

/**
 * The app's modules are exchanged when the page starts, so that a test that needs others than the one before begins
 * with a reload.
 */
export async function provideModules(requirements: readonly TestRequirementBase[]) {
  const exchanged: Record<string, string> = {};
  for (const [one, other] of requirements.flatMap(({ MockMap }) => MockMap)) {
    Object.assign(exchanged, { [one]: other, [other]: one });
  }
  const map = JSON.stringify(exchanged);
  const store = sessionStore();
  if (map === (store?.getItem(testRunSubstitutes.modules) ?? "{}")) return;
  store?.setItem(testRunSubstitutes.modules, map);
  console.log(`reloading for test requirements: ${map}`);
  await reloadForTests();
}

/** The requirements of one test, each with a time of its own. */
export class Requirements {
  constructor(
    private readonly session: SessionController,
    private readonly test: TestRegistration,
    private readonly options: TestRunOptions,
  ) {}

  /** Answers whether the test is allowed to fail on this device. */
  async prepare(): Promise<boolean> {
    const answers: Preparation[] = [];
    for (const requirement of this.test.Requirements) {
      const limitMs = requirement.MaxPrepareDurationMs;
      const answer = await this.#handle(requirement, "prepare", limitMs, () => requirement.prepare());
      if (answer === notSupported) throw notSupported;
      answers.push(answer);
    }
    return answers.includes("AllowedToFail");
  }

  /** All of them, also those that were never prepared. */
  async cleanUp(onFailure: boolean) {
    for (const requirement of this.test.Requirements) {
      const limitMs = requirement.MaxCleanupDurationMs;
      await this.#handle(requirement, "cleanup", limitMs, () => requirement.cleanup(onFailure));
    }
  }

  async #handle<T>(
    requirement: TestRequirementBase,
    phase: "prepare" | "cleanup",
    limitMs: number | undefined,
    work: () => Promise<T>,
  ): Promise<T> {
    requirement._Session = this.session;
    storedRun.currentTestState = { phase, requirement: requirement.Name };
    try {
      // What was begun is always cleaned up.
      const running = phase === "prepare" ? unlessStopped(work()) : work();
      return await withinLimit(running, this.#limit(requirement, phase, limitMs || defaultLimitMs));
    } catch (error) {
      const reason = getExceptionMessage(error);
      throw new KVOError(`Could not ${phase} requirement "${requirement.Name}", reason: ${reason}`);
    } finally {
      requirement._Session = null;
      storedRun.currentTestState = undefined;
    }
  }

  #limit({ Name }: TestRequirementBase, phase: string, limitMs: number) {
    if (this.options.NoTimeouts || this.test.NoTimeouts) return undefined;
    const message = `Test requirement "${Name} " did not complete within configured ${limitMs} ms on ${phase}!`;
    return { limitMs, message };
  }
}

/** Why a test has failed that a reload of the page has cut off. */
export const interruption = ({ phase, requirement }: TestState) =>
  phase === "step"
    ? "Test caused an unscheduled page reload!"
    : `Test requirement "${requirement} " caused a page reload on ${phase}!`;
