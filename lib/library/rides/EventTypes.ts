import { Delegate, PromiseDelegate } from "../../base/events";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";

export class OnStartedEvent extends Delegate {}
/** A ride has started or ended, or one that runs was found on the device. */
export class OnUpdatedEvent extends Delegate {}
export class OnStoppedEvent extends Delegate {}
/** The question for the odometer reading that is open, if any, is withdrawn: nobody waits for its answer. */
export class OnCancelCurrentRidesQueryEvent extends Delegate<[onlyIfStillInvisible: boolean]> {}
/**
 * The driver is asked for the odometer reading, in kilometres. When the question is withdrawn, whoever asks him ends with
 * an `EndedError`, and the event yields nothing.
 */
export class OnQueryMilleageEvent extends PromiseDelegate<[], number | undefined> {}
export class OnOpenNextRideTaskEvent extends Delegate<[nextTask: EoConsolidatedTask]> {}
