import type { TasksController } from "./TasksController";

type TaskEvent = Extract<keyof TasksController, `OnTask${string}`>;

/** The driver's single tasks, in the order of his list. What he does with them goes through the stops. */
export interface HasTasks {
  readonly Tasks: Pick<
    TasksController,
    | TaskEvent
    | "byIndex"
    | "byTaskId"
    | "Count"
    | "getTaskOperatorId"
    | "indexByTaskId"
    | "Items"
    | "OnPersistCalled"
    | "otherUsersIndexByTaskId"
    | "whenOthersLoaded"
  >;
}
