/** What the driver does when he drives, stops, works on a task or chooses himself; nothing where it stays as it is. */
import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings } from "../../base/Session";
import { quorvaSupportsCustomTaskTypes } from "../../helpers/serverCapabilities";
import type { HasLocation } from "../location/HasLocation";
import type { HasTables } from "../lookupTables/HasTables";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { HasStops } from "../tasks/HasStops";
import { type Period, unknownActivity } from "./periods";

/** What the driver's activity depends on. */
export type Work = HasCompanySettings<EoCompanySettings> &
  Pick<HasTables, "Activities" | "TaskTypes"> & {
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "HaveCurrentStartedTask">;
    readonly Location: Pick<HasLocation["Location"], "DrivingDumb" | "DrivingSmartState" | "StopMoment">;
  };

export interface ActivityChange extends Period {
  /** Where it began, if that is known already. */
  readonly position?: KVOPosition | null;
  /** Where nobody knows what he does, he is asked at once and not only when it has lasted. */
  readonly asksAtOnce?: boolean;
  /** Whether he must be driving, whatever the positions say. */
  readonly isDriving?: boolean;
}

/** The vehicle begins or has begun to move. For a driver who has said what he does that means nothing until it lasts. */
export function whenMoving(
  work: Work,
  running: Period,
  moment: number,
  position?: KVOPosition | null,
): ActivityChange | undefined {
  if (work.ConsolidatedTasks.HaveCurrentStartedTask || running.activityId >= 0) return undefined;
  return { ...drive(work, moment), position, isDriving: true };
}

/** He has been driving since that moment. On the way between two places of a task he works on the task. */
export function whenDriving(
  work: Work,
  running: Period,
  moment: number,
  position?: KVOPosition | null,
): ActivityChange | undefined {
  if (work.ConsolidatedTasks.HaveCurrentStartedTask) return undefined;
  const activity =
    running.activityId >= 0
      ? work.Activities.LookupActivity(running.activityId, !running.isExplicit)
      : undefined;
  return activity?.Driving ? undefined : { ...drive(work, moment), position };
}

/** The vehicle has been standing since that moment. */
export function whenStanding(
  work: Work,
  running: Period,
  moment: number,
  position?: KVOPosition | null,
): ActivityChange | undefined {
  if (work.ConsolidatedTasks.HaveCurrentStartedTask) return undefined;
  const hasChosenSince = running.activityId > 0 && work.Location.StopMoment <= running.moment;
  if (hasChosenSince) return undefined;
  return { activityId: unknownActivity, isExplicit: false, moment, position, asksAtOnce: true };
}

/** He begins to work at a stop. */
export function whenTaskStarts(
  work: Work,
  running: Period,
  stop: EoConsolidatedTask,
  now: number,
): ActivityChange | undefined {
  const usual = usualActivity(work, running, stop);
  const activityId = ownActivity(work, stop) || usual;
  if (activityId === running.activityId) return undefined;
  const isDriving = work.Activities.LookupActivity(usual)?.Driving;
  return { activityId, isExplicit: false, moment: lastStop(work, running) ?? now, isDriving };
}

/** He has completed a stop or left it. */
export function whenTaskEnds(work: Work, now: number): ActivityChange {
  if (work.Location.DrivingSmartState === "DRIVING") return { ...drive(work, now), isDriving: true };
  return { activityId: unknownActivity, isExplicit: false, moment: now, isDriving: false };
}

/** Whether he does what belongs to the stop. */
export function isActivityOf(work: Work, { activityId }: Period, stop: EoConsolidatedTask): boolean {
  const { ActivitiesLoadId, ActivitiesUnloadId } = work.CompanySettings.Item;
  return [ActivitiesLoadId, ActivitiesUnloadId, ownActivity(work, stop)].includes(activityId);
}

/** He says what he has been doing since that moment. */
export function whenAnswered({ Activities }: Work, activityId: number, moment: number): ActivityChange {
  return { activityId, isExplicit: true, moment, isDriving: Activities.LookupActivity(activityId)?.Driving };
}

/** He turns to something else. */
export function whenChosen(work: Work, running: Period, activityId: number, moment: number): ActivityChange {
  return whenAnswered(work, activityId, lastStop(work, running) ?? moment);
}

const drive = ({ CompanySettings }: Work, moment: number): Period => ({
  activityId: CompanySettings.Item.ActivitiesDriveId,
  isExplicit: false,
  moment,
});

/** What he does since the vehicle stands he has done from then on. */
function lastStop({ Location }: Work, running: Period): number | undefined {
  const { DrivingDumb, StopMoment } = Location;
  return !DrivingDumb && StopMoment > running.moment ? StopMoment : undefined;
}

function usualActivity(
  { CompanySettings }: Work,
  running: Period,
  { FirstTask }: EoConsolidatedTask,
): number {
  if (FirstTask.IsLoadTask) return CompanySettings.Item.ActivitiesLoadId;
  return FirstTask.IsUnloadTask ? CompanySettings.Item.ActivitiesUnloadId : running.activityId;
}

/** The activity of the company's own task type. */
function ownActivity({ CompanySettings, TaskTypes }: Work, { FirstTask }: EoConsolidatedTask) {
  const { TaskTypeIdEx } = FirstTask.Details;
  if (TaskTypeIdEx === null || !quorvaSupportsCustomTaskTypes(CompanySettings.Item.VersionKarvo))
    return undefined;
  return TaskTypes.lookupTaskType(TaskTypeIdEx)?.ActivityId;
}
