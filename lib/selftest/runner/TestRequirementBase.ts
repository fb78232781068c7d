import { KVOError } from "../../base/KVOError";
import { delayMilliseconds } from "../../helpers/timers";
import type { SessionController } from "../../library/session/SessionController";

/** A module of the app, and the one that takes its place while the test runs. */
export type MockPair = readonly [module: string, replacement: string];

/**
 * - nothing: the test can run
 * - "NotSupported": this device can't provide it; the test and the rest of its group are left out
 * - "AllowedToFail": the test only finds out how far the device supports it, and doesn't count as failed
 */
export type Preparation = "NotSupported" | "AllowedToFail" | undefined;

/** What a test needs before it can run. One object serves every run of its test. */
export abstract class TestRequirementBase {
  /** Set by the runner while it prepares or cleans up this requirement. */
  _Session: SessionController | null = null;

  /** Either time limit is a minute when missing or 0. */
  constructor(
    readonly Name: string,
    readonly Description: string,
    readonly MockMap: readonly MockPair[] = [],
    readonly MaxPrepareDurationMs?: number,
    readonly MaxCleanupDurationMs?: number,
  ) {}

  /** Runs again after each reload of the page within the test. */
  async prepare(): Promise<Preparation> {
    return undefined;
  }

  /** Also called where `prepare` never ran or failed, and a second time after a failure. */
  async cleanup(_onFailure: boolean): Promise<void> {}

  /** Whoever goes on after his time is over finds none. */
  protected get Session(): SessionController {
    if (!this._Session) throw new KVOError(`The time of the test requirement "${this.Name}" is over`);
    return this._Session;
  }

  protected delayMilliseconds(miliseconds: number): Promise<void> {
    return delayMilliseconds(miliseconds);
  }
}
