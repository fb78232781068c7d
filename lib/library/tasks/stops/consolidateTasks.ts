/** Makes the stops out of the driver's task list. */
import { isoDatesAreEqual } from "../../../helpers/dates";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { dealForms } from "../entries/dealForms";
import { countsByAddress, keepPackaging, type PackagingCount } from "../entries/keepPackaging";
import { type DriversTasks, heirOfStop } from "../entries/stopHeir";
import type { EoTask } from "../records/EoTask";
import { adoptBegins, alignTasks } from "./alignTasks";
import { EoConsolidatedTask } from "./EoConsolidatedTask";

/** What the company says about stops. */
interface ConsolidationSettings extends PackagingCount {
  readonly ConsolidateTasks: boolean;
  readonly TaskConsolidationFields: string;
}

export interface ConsolidationRules {
  readonly settings: ConsolidationSettings;
  /** The ids by which the driver's record names the stop on which he works and the one at which he looks; 0 for none. */
  readonly startedTaskId: number;
  readonly currentTaskId: number;
  /** The tasks of the stop that is being completed. Nothing joins them, or it would count as done with them. */
  readonly completing: ReadonlySet<EoTask>;
}

export interface ConsolidatedTasks {
  stops: EoConsolidatedTask[];
  /** With these tasks the driver's stops go on, whichever tasks named them until now. */
  drivers: DriversTasks;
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
  const drivers = {
    started: heirOfStop(rules.startedTaskId, tasks, former),
    current: heirOfStop(rules.currentTaskId, tasks, former),
  };
  const stops = groupTasks(tasks, rules);
  // The driver completes them as he left them.
  const others = tasks.filter((task) => !rules.completing.has(task));
  // What is completed keeps its own times: two visits to one address remain two.
  const open = stops.filter((stop) => !stop.IsCompleted && !rules.completing.has(stop.FirstTask));
  // First, or his count for the whole address would pass for what he has entered for an order that has left it.
  const counted = countsByAddress(rules.settings) ? keepPackaging(former, stops, drivers.started) : [];
  const adopted = open.flatMap(adoptBegins);
  const changed = new Set([...counted, ...adopted, ...dealForms(others, open, drivers)]);
  const unsent: EoTask[] = [];
  for (const stop of open) {
    const aligned = alignTasks(stop, drivers);
    for (const task of aligned.changed) changed.add(task);
    unsent.push(...aligned.unsent);
  }
  for (const stop of stops) stop.recalculateColliSummary();
  return { stops, drivers, changed: [...changed], unsent };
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
    first.IsCompleted === second.IsCompleted &&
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
