import { Delegate, PromiseDelegate } from "../../base/events";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";

export class OnStartedEvent extends Delegate {}
/** A ride has started or ended, or one that runs was found on the device. */
export class OnUpdatedEvent extends Delegate {}
export class OnStoppedEvent extends Delegate {}
/** Nobody wants to know the odometer reading any more that the driver was last asked for. */
export class OnCancelCurrentRidesQueryEvent extends Delegate<[onlyIfStillInvisible: boolean]> {}
/** The odometer reading in km; while the driver doesn't answer, its promise stays open or yields nothing. */
export class OnQueryMilleageEvent extends PromiseDelegate<[], number | undefined> {}
export class OnOpenNextRideTaskEvent extends Delegate<[nextTask: EoConsolidatedTask]> {}
