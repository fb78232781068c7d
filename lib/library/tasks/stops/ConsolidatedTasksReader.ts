import type { IDelegate } from "../../../base/events";
import type { HasCompanySettings, Session } from "../../../base/Session";
import { SessionMultipleEntity } from "../../../base/SessionMultipleEntity";
import { stripTimePartOfUnixTimestamp } from "../../../helpers/dates";
import type { HasActivityEngine } from "../../activityEngine/HasActivityEngine";
import type { HasLocation } from "../../location/HasLocation";
import type { HasTables } from "../../lookupTables/HasTables";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import type { HasRides } from "../../rides/HasRides";
import type { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import type { SessionOperationMode } from "../../session/SessionOperationMode";
import type { HasUsers } from "../../session/user/HasUsers";
import type { TasksController } from "../TasksController";
import { EoConsolidatedTask } from "./EoConsolidatedTask";
import { EoConsolidatedTasksState } from "./EoConsolidatedTasksState";

const minute = 60_000;

type StopsSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasUsers &
  Pick<HasTables, "Packing" | "TaskTypes"> & {
    readonly OperationMode: SessionOperationMode;
    readonly OnStopRequested: IDelegate;
    readonly Tasks: TasksController;
    readonly Location: Pick<HasLocation["Location"], "getRecentPosition">;
    readonly Rides: Pick<
      HasRides["Rides"],
      "currentRideId" | "OnStopped" | "isDepotLoadScanningFinished" | "setDepotLoadScanningFinishedForRideId"
    >;
    readonly ActivityEngine: Pick<HasActivityEngine["ActivityEngine"], "OnCurrentActivityChanged">;
  };

/** The driver's stops, and how to find one among them. */
export abstract class ConsolidatedTasksReader extends SessionMultipleEntity<
  EoConsolidatedTask,
  EoConsolidatedTasksState
> {
  declare readonly Session: StopsSession;

  constructor(session: StopsSession) {
    super(EoConsolidatedTasksState, session, EoConsolidatedTask);
  }

  byIndex(index: number): EoConsolidatedTask | null {
    return this.Items[index] ?? null;
  }

  indexByTaskId(taskId: number): number {
    return this.Items.findIndex((stop) => stop.containsTaskById(taskId));
  }

  /** The stop that has the task, whichever of its tasks that is. */
  byTaskId(taskId: number): EoConsolidatedTask | null {
    return this.byIndex(this.indexByTaskId(taskId));
  }

  /** What a stop has become since: the office may have withdrawn some of its tasks or put them elsewhere. */
  successorOf(former: EoConsolidatedTask): EoConsolidatedTask | null {
    const goesOn = ({ Tasks }: EoConsolidatedTask) =>
      Tasks.some(({ TaskId }) => former.containsTaskById(TaskId));
    const { Current } = this;
    return Current && goesOn(Current) ? Current : (this.Items.find(goesOn) ?? null);
  }

  // The stop at which the driver looks and the one on which he works. His record holds the id that the first task
  // had when he chose the stop; the office may have put another one in front since.

  get Current(): EoConsolidatedTask | null {
    const { SessionDataLoaded, User } = this.Session;
    return SessionDataLoaded ? this.byTaskId(User.Item.CurrentTaskId) : null;
  }

  get CurrentClone(): EoConsolidatedTask | null {
    return this.Current?.clone() ?? null;
  }

  get CurrentStarted(): EoConsolidatedTask | null {
    return this.byTaskId(this.Session.User.Item.StartedTaskId);
  }

  get CurrentTaskId(): number {
    return this.Current?.TaskId ?? 0;
  }

  get HaveCurrentTask(): boolean {
    return this.CurrentTaskId !== 0;
  }

  get HaveCurrentStartedTask(): boolean {
    return this.Session.User.Item.StartedTaskId !== 0;
  }

  get CurrentTaskIsCurrentStartedTask(): boolean {
    return this.Current !== null && this.Current === this.CurrentStarted;
  }

  isCurrentTask(taskId: number): boolean {
    return taskId === this.Session.User.Item.CurrentTaskId;
  }

  // What the driver still has to do

  /** The ride that runs, or else the one that starts next today. */
  get dueRideId(): number | undefined {
    const today = stripTimePartOfUnixTimestamp(Date.now());
    const isTimely = (stop: EoConsolidatedTask) => {
      const ends = [stop.RequestedUntilUnixTimestampUTC, stop.PlannedUntilUnixTimestampUTC];
      // The server's unset date lies far before 1970.
      const until = ends.find((end) => end > 0);
      return until === undefined || until >= today;
    };
    const isNext = (stop: EoConsolidatedTask) => stop.RideId && !stop.IsCompleted && isTimely(stop);
    return this.Session.Rides.currentRideId ?? this.Items.find(isNext)?.RideId;
  }

  /**
   * Its requested time has passed for longer than the company wants to see it. What is late has to be done all the same
   * where the driver has begun with it, or is on his way.
   */
  taskIsOld({ RequestedUntilUnixTimestampUTC: until, IsStarted, RideId }: EoConsolidatedTask): boolean {
    const { HideTasksInMinutes } = this.Session.CompanySettings.Item;
    const isLate = until > 0 && Date.now() - until >= HideTasksInMinutes * minute;
    return isLate && !IsStarted && (!RideId || RideId !== this.dueRideId);
  }

  taskIsCompleted(stop: EoConsolidatedTask, skipOld: boolean): boolean {
    return stop.IsCompleted || (skipOld && this.taskIsOld(stop));
  }

  /** Without a ride it looks at all stops. */
  getFirstUncompleted(rideId: number | null | undefined, skipOld: boolean): EoConsolidatedTask | null {
    const ofRide = rideId ? this.Items.filter((stop) => stop.RideId === rideId) : this.Items;
    const isNext = (stop: EoConsolidatedTask) =>
      !this.taskIsCompleted(stop, skipOld) && !this.#isLateScanning(stop);
    return ofRide.find(isNext) ?? null;
  }

  isFirstUncompletedTask(stop: EoConsolidatedTask, skipOld: boolean): boolean {
    return (
      this.#isLateScanning(stop) || this.getFirstUncompleted(stop.RideId, skipOld)?.TaskId === stop.TaskId
    );
  }

  /** What the office adds once the driver has left the depot he can still scan, but nothing waits for it. */
  #isLateScanning({ TaskTypeIdEx, RideId }: EoConsolidatedTask): boolean {
    if (TaskTypeIdEx !== TaskTypesIdEx.depotLoadScanning) return false;
    const isDelivered = ({ RideId: ofRide, IsCompleted, FirstTask }: EoConsolidatedTask) =>
      ofRide === RideId && IsCompleted && FirstTask.IsUnloadTask && !FirstTask.IsCompletedByOthers;
    return this.Session.Rides.isDepotLoadScanningFinished(RideId) || this.Items.some(isDelivered);
  }

  /** The driver has to scan what the ride takes along before he goes to its other stops; what belongs to none is free. */
  hasUnfinishedDepotLoadScanning(rideId: number): boolean {
    return (
      rideId !== 0 &&
      this.Session.CompanySettings.Item.EnableTraceTypeDepotLoad &&
      this.getFirstUncompleted(rideId, false)?.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning
    );
  }

  getPreviousUncompletedTask(
    stop: EoConsolidatedTask | null | undefined,
    skipOld: boolean,
  ): EoConsolidatedTask | null {
    const index = stop ? this.indexByTaskId(stop.TaskId) : -1;
    return (
      this.Items.slice(0, Math.max(0, index)).findLast((other) => !this.taskIsCompleted(other, skipOld)) ??
      null
    );
  }

  getNextUncompletedTask(
    stop: EoConsolidatedTask | null | undefined,
    skipOld: boolean,
  ): EoConsolidatedTask | null {
    const index = stop ? this.indexByTaskId(stop.TaskId) : -1;
    if (index < 0) return null;
    return this.Items.slice(index + 1).find((other) => !this.taskIsCompleted(other, skipOld)) ?? null;
  }

  /** Whether a stop is planned to begin within that time, or without a time. */
  HasUncompletedTask(withinMinutes: number): boolean {
    const limit = Date.now() + withinMinutes * minute;
    return this.Items.some(
      ({ IsCompleted, PlannedFromUnixTimestampUTC: begin }) => !IsCompleted && (!begin || begin < limit),
    );
  }
}
