import { Delegate } from "../../base/events";
import type { EoPackageBalancesList } from "../lookupTables/EoPackageBalances";
import type { EoTask } from "./records/EoTask";
import type { EoConsolidatedTask } from "./stops/EoConsolidatedTask";

/** The names of changed fields are those of which the driver is told. */
export class OnTaskChangedEvent extends Delegate<
  [task: EoTask, userInitiated: boolean, visibleChanges: string[]]
> {}
export class OnTaskAddedEvent extends Delegate<[task: EoTask]> {}
/** The office withdrew the task. */
export class OnTaskDeletedEvent extends Delegate<[task: EoTask]> {}
/** Others have completed the tasks while the driver worked there. Where he goes on with it, they are still started. */
export class OnTasksCompletedByOthersEvent extends Delegate<[tasks: readonly EoTask[]]> {}
export class OnTasksChangedEvent extends Delegate<[tasks: EoTask[], receivedByQuorva: boolean]> {}

/** Which stop the driver looks at. */
export class OnCurrentTaskAssignmentChangedEvent extends Delegate<
  [userInitiated: boolean, hasVisibleChanges: boolean]
> {
  override triggerEvent(userInitiated: boolean, hasVisibleChanges = true) {
    super.triggerEvent(userInitiated, hasVisibleChanges);
  }
}
export class OnConsolidatedTaskAcceptedEvent extends Delegate<
  [consolidatedTask: EoConsolidatedTask, wasStarted: boolean]
> {}
export class OnConsolidatedTaskStartedEvent extends Delegate<[consolidatedTask: EoConsolidatedTask]> {}
export class OnConsolidatedTaskChangedEvent extends Delegate<[consolidatedTask: EoConsolidatedTask]> {}
export class OnConsolidatedTaskDeletedEvent extends Delegate<[consolidatedTask: EoConsolidatedTask]> {}
/** The driver took back the start of a stop. */
export class OnConsolidatedTaskCancelledEvent extends Delegate<[consolidatedTask: EoConsolidatedTask]> {}
export class OnConsolidatedTaskCompletedEvent extends Delegate<[consolidatedTask: EoConsolidatedTask]> {}
/** Somebody else changed the stop that the driver looks at. */
export class OnCurrentTaskChangedEvent extends Delegate<
  [consolidatedTask: EoConsolidatedTask, visibleChanges: string[]]
> {}
export class OnNrOfActiveTasksChangedEvent extends Delegate<
  [activeTaskCount: number, userInitiated: boolean]
> {}
export class OnConsolidatedTasksChangedEvent extends Delegate<
  [consolidatedTasks: EoConsolidatedTask[], receivedByQuorva: boolean]
> {}
export class OnConsolidatedTaskPersistCalledEvent extends Delegate<[consolidatedTask: EoConsolidatedTask]> {}
export class OnPackageBalancesChangedEvent extends Delegate<[balances: EoPackageBalancesList]> {}
