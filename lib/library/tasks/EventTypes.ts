import { Delegate } from "../../base/events";
import type { EoTask } from "./EoTask";

/** The names of changed fields are those of which the driver is told. */
export class OnTaskChangedEvent extends Delegate<
  [task: EoTask, userInitiated: boolean, visibleChanges: string[]]
> {}
export class OnTaskAddedEvent extends Delegate<[task: EoTask]> {}
/** The office withdrew the task. */
export class OnTaskDeletedEvent extends Delegate<[task: EoTask]> {}
export class OnTasksChangedEvent extends Delegate<[tasks: EoTask[], receivedByQuorva: boolean]> {}
