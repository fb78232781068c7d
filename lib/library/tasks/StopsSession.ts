/*
 * Narrows the general session to the parts that code dealing with stops relies on, so that such
 * code can be handed anything that has this shape. It holds no logic: values are read from the
 * readonly Item objects, changes go through methods, and events announce stops, rides and
 * activities.
 */
import type { IDelegate } from "../../base/events";
import type { KVOPosition } from "../../base/KVOPosition";
import type { CompanySettingsRecord, Session } from "../../base/Session";
import type { SessionOperationMode } from "../session/SessionOperationMode";
import type { ConsolidationSettings } from "./consolidateTasks";
import type { TasksController } from "./TasksController";

/** The session as the stops see it. */
export interface StopsSession extends Session {
  readonly OperationMode: SessionOperationMode;
  readonly OnStopRequested: IDelegate;
  readonly User: Session["User"] & {
    /** Ids of any task of the stop; 0 for none. */
    readonly Item: { readonly CurrentTaskId: number; readonly StartedTaskId: number };
    /**
     * Item's ids are readonly here, so through this interface they change only by these two
     * setters.
     */
    setCurrentTaskId(taskId: number): void;
    setStartedTaskId(taskId: number): void;
    persistSessionData(): Promise<void>;
  };
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: CompanySettingsRecord &
      ConsolidationSettings & {
        readonly HideTasksInMinutes: number;
        readonly MandatoryTaskOrder: boolean;
        readonly EnableTraceTypeDepotLoad: boolean;
        readonly PositionOfCompletion: number;
      };
  };
  readonly Tasks: TasksController;
  /**
   * Accepts null for a task without an extended type, and still answers with a number.
   */
  readonly TaskTypes: { LookupActivityIdByTaskTypeIdEx(taskTypeIdEx: number | null): number };
  readonly Packing: {
    /** The number is missing until the company's list is here. */
    readonly Item: { readonly Sequence: number };
    HasPackagingInPackingList(id: number): boolean;
  };
  /**
   * There may be no position, as null or as undefined, so a caller has to cope with both.
   */
  readonly Location: { getRecentPosition(): Promise<KVOPosition | null | undefined> };
  readonly Rides: {
    readonly OnStopped: IDelegate;
    setDepotLoadScanningFinishedForRideId(rideId: number): Promise<void>;
  };
  readonly ActivityEngine: {
    readonly OnCurrentActivityChanged: IDelegate<[activityId: number, ...unknown[]]>;
  };
}
