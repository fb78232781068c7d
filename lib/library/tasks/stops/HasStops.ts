/*
 * Narrows the controller of the stops, by types alone, to the events and members that a holder of
 * this interface offers. Nothing of it exists at run time.
 */
import type { ConsolidatedTasksController } from "./ConsolidatedTasksController";

/**
 * Takes event names by their beginning: OnNrChanged would fit, OnStopping would not.
 */
type StopEvent = Extract<
  keyof ConsolidatedTasksController,
  `On${"Task" | "Current" | "Nr" | "Consolidated"}${string}`
>;

/** The driver's stops: tasks that he handles as one. All that he does with a task he does with its stop. */
export interface HasStops {
  /**
   * A listed name that the controller lacks is a compile error, so renaming a member there means
   * renaming it here.
   */
  readonly ConsolidatedTasks: Pick<
    ConsolidatedTasksController,
    | StopEvent
    | "acceptConsolidatedTask"
    | "byIndex"
    | "byTaskId"
    | "canStartConsolidatedTask"
    | "completeCurrentConsolidatedTask"
    | "Count"
    | "CountActive"
    | "Current"
    | "CurrentClone"
    | "CurrentStarted"
    | "CurrentTaskId"
    | "CurrentTaskIsCurrentStartedTask"
    | "declineCurrentStartedTask"
    | "declineStartedTaskWithId"
    | "dueRideId"
    | "endBreaks"
    | "getFirstUncompleted"
    | "getNextUncompletedTask"
    | "getPreviousUncompletedTask"
    | "hasUnfinishedDepotLoadScanning"
    | "HasUncompletedTask"
    | "HaveCurrentStartedTask"
    | "HaveCurrentTask"
    | "leaveStops"
    | "leaveStopToCompany"
    | "indexByTaskId"
    | "isCurrentTask"
    | "isFirstUncompletedTask"
    | "Items"
    | "startCurrentConsolidatedTask"
    | "successorOf"
    | "taskIsCompleted"
  >;
}
