/** Makes the stops out of the driver's task list. */
import { isoDatesAreEqual } from "../../helpers/dates";
import { TaskTypesIdEx } from "../lookupTables/TaskTypesIdEx";
import { alignTasks, type StopIds } from "./alignTasks";
import { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { holdsForm, moveForm } from "./workingCopy";

/** What the company says about stops. */
export interface ConsolidationSettings {
  readonly ConsolidateTasks: boolean;
  readonly TaskConsolidationFields: string;
}

export interface ConsolidationRules extends StopIds {
  readonly settings: ConsolidationSettings;
  /** The tasks of the stop that is being completed. Nothing joins them, or it would count as done with them. */
  readonly completing: ReadonlySet<EoTask>;
}

export interface ConsolidatedTasks {
  stops: EoConsolidatedTask[];
  /** Tasks that took something over from others and have to be stored. */
  changed: EoTask[];
  /** Those of them that the server now has to know otherwise. */
  unsent: EoTask[];
}

/** `former` are the stops until now. The tasks themselves are changed where a stop's state goes over to them. */
export function consolidateTasks(
  tasks: readonly EoTask[],
  former: readonly EoConsolidatedTask[],
  rules: ConsolidationRules,
): ConsolidatedTasks {
  const stops = groupTasks(tasks, rules);
  const changed = new Set(keepForms(former, stops, rules));
  const unsent: EoTask[] = [];
  for (const stop of stops) {
    if (stop.TaskCount > 1) {
      const aligned = alignTasks(stop, rules);
      for (const task of aligned.changed) changed.add(task);
      unsent.push(...aligned.unsent);
    }
    stop.recalculateColliSummary();
  }
  return { stops, changed: [...changed], unsent };
}

function groupTasks(
  tasks: readonly EoTask[],
  { settings, completing }: ConsolidationRules,
): EoConsolidatedTask[] {
  const stops: EoConsolidatedTask[] = [];
  tasks.forEach((task, i) => {
    if (task.IsDeleted) return;
    const previous = tasks[i - 1];
    const joins =
      previous !== undefined &&
      !previous.IsDeleted &&
      completing.has(previous) === completing.has(task) &&
      canConsolidateTasks(previous, task, settings);
    if (joins) stops.at(-1)?.addTask(task);
    else stops.push(EoConsolidatedTask.new(task));
  });
  return stops;
}

/** Whether the second task, which follows the first in the list, belongs to the same stop. */
export function canConsolidateTasks(first: EoTask, second: EoTask, settings: ConsolidationSettings): boolean {
  const [one, other] = [first.Details, second.Details];
  const isScanningOfOneRide =
    one.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning &&
    other.TaskTypeIdEx === one.TaskTypeIdEx &&
    other.RideId === one.RideId;
  return (
    isScanningOfOneRide ||
    (settings.ConsolidateTasks &&
      first.canConsolidateWithTask(second, settings.TaskConsolidationFields) &&
      !areTwoVisits(first, second))
  );
}

/** Who opens a completed stop again gives all its tasks one form: each visit must keep its own. */
function areTwoVisits(first: EoTask, second: EoTask): boolean {
  const [one, other] = [first.Details.Completion, second.Details.Completion];
  return first.IsCompleted && !isoDatesAreEqual(one.DateTimeEnd, other.DateTimeEnd);
}

/**
 * The form that the driver has begun stays with his stop when its first task leaves that: the office withdrew the
 * task or made it a stop of its own. Answers the tasks between which a form has moved.
 */
function keepForms(
  former: readonly EoConsolidatedTask[],
  stops: readonly EoConsolidatedTask[],
  { startedTaskId, completing }: ConsolidationRules,
): EoTask[] {
  const moved: EoTask[] = [];
  for (const { FirstTask: first, Tasks } of former) {
    if (Tasks.length < 2 || !holdsForm(first) || first.IsCompleted || completing.has(first)) continue;
    const remaining = Tasks.filter((task) => !task.IsDeleted);
    const heir =
      remaining.find(({ TaskId }) => TaskId === startedTaskId) ??
      // What the office only put beside them was never accepted by itself.
      remaining.find(({ AcceptCount }) => AcceptCount > 0) ??
      remaining[0];
    if (!heir || holdsForm(heir)) continue;
    if (stops.find((stop) => stop.Tasks.includes(heir))?.Tasks.includes(first)) continue;
    moveForm(first, heir);
    moved.push(first, heir);
  }
  return moved;
}
