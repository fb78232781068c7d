/** What the driver does when he drives, stops, works on a task or chooses himself; nothing where it stays as it is. */
import type { KVOPosition } from "../../base/KVOPosition";
import type { HasCompanySettings } from "../../base/Session";
import { isoDateToUnixTimestamp } from "../../helpers/dates";
import { quorvaSupportsCustomTaskTypes } from "../../helpers/serverCapabilities";
import type { HasLocation } from "../location/HasLocation";
import type { HasTables } from "../lookupTables/HasTables";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { HasStops } from "../tasks/HasStops";
import { noActivity, type Period, unknownActivity } from "./periods";

/** What the driver's activity depends on. */
export type Work = HasCompanySettings<EoCompanySettings> &
  Pick<HasTables, "Activities" | "TaskTypes"> & {
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "HaveCurrentStartedTask">;
    readonly Location: Pick<
      HasLocation["Location"],
      "DriveMoment" | "DrivingDumb" | "DrivingSmartState" | "StopMoment"
    >;
  };

export interface ActivityChange extends Period {
  /** Where it began; null where nobody knows any more, and left out where the phone can find out. */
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
  return { ...driveSince(work, moment), position: position ?? undefined, isDriving: true };
}

/** He has been driving since that moment. On the way between two places of a task he works on the task. */
export function whenDriving(
  work: Work,
  running: Period,
  moment: number,
  position?: KVOPosition | null,
): ActivityChange | undefined {
  const isExpected = work.ConsolidatedTasks.HaveCurrentStartedTask || mayDrive(work, running);
  return isExpected ? undefined : { ...driveSince(work, moment), position: position ?? undefined };
}

/** The vehicle has been standing since that moment. That is news only of who drove, or may have done so. */
export function whenStanding(
  work: Work,
  running: Period,
  moment: number,
  position?: KVOPosition | null,
): ActivityChange | undefined {
  const { ConsolidatedTasks, Location } = work;
  const hasDriven =
    isFoundDriving(work, running) || (mayDrive(work, running) && Location.StopMoment > running.moment);
  if (ConsolidatedTasks.HaveCurrentStartedTask || (running.activityId > 0 && !hasDriven)) return undefined;
  return { ...unknown(moment), position: position ?? undefined, asksAtOnce: true };
}

/** Nobody knows whether his drive goes on: his vehicle has just stopped, or isn't seen any more in a hall. */
export function whenUnseen(work: Work, running: Period): ActivityChange | undefined {
  const { DrivingDumb, StopMoment } = work.Location;
  const mayStand = isFoundDriving(work, running) && !DrivingDumb && StopMoment > running.moment;
  return mayStand ? whenStanding(work, running, StopMoment) : undefined;
}

/** He drove in an earlier period, or stood again after that drive; it shows only now. */
export function whenFoundLate(
  work: Work,
  earlier: Period,
  isDriving: boolean,
  moment: number,
  position: KVOPosition | null = null,
): ActivityChange | undefined {
  if (earlier.activityId === noActivity || moment < earlier.moment) return undefined;
  const isNews = isDriving ? !mayDrive(work, earlier) : isFoundDriving(work, earlier);
  return isNews ? { ...(isDriving ? driveSince(work, moment) : unknown(moment)), position } : undefined;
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
  if (work.Location.DrivingSmartState === "DRIVING") return { ...driveSince(work, now), isDriving: true };
  return { ...unknown(now), isDriving: false };
}

/** When he drove off from his break, if that has ended it. */
export function departureFrom(
  { FirstTask }: EoConsolidatedTask,
  { DriveMoment }: Pick<Work["Location"], "DriveMoment">,
): number | undefined {
  const end = isoDateToUnixTimestamp(FirstTask.Details.Completion.DateTimeEnd);
  return FirstTask.isSimpleTask() && Math.abs(end - DriveMoment) < 1000 ? DriveMoment : undefined;
}

export function whenLeavingBreak(work: Work, moment: number): ActivityChange {
  const isDriving = work.Location.DrivingSmartState === "DRIVING" || undefined;
  return { ...driveSince(work, moment), isDriving };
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

const unknown = (moment: number): Period => ({ activityId: unknownActivity, isExplicit: false, moment });

/** He drives, as his phone has found out. */
export const driveSince = ({ CompanySettings }: Work, moment: number): Period => ({
  activityId: CompanySettings.Item.ActivitiesDriveId,
  isExplicit: false,
  moment,
});

/** Whether a drive is part of what he does. Work that was registered for him doesn't keep him from driving. */
function mayDrive({ Activities }: Work, { activityId, isExplicit }: Period): boolean {
  return activityId >= 0 && Activities.LookupActivity(activityId, !isExplicit)?.Driving === true;
}

const isFoundDriving = ({ CompanySettings }: Work, { activityId, isExplicit }: Period) =>
  !isExplicit && activityId === CompanySettings.Item.ActivitiesDriveId;

/** What he does after a drive he has done since the vehicle stands. What he had said before goes on until now. */
function lastStop({ Activities, Location }: Work, { activityId, moment }: Period): number | undefined {
  const hasDriven = activityId < 0 || Activities.LookupActivity(activityId)?.Driving;
  const { DrivingDumb, StopMoment } = Location;
  return hasDriven && !DrivingDumb && StopMoment > moment ? StopMoment : undefined;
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
