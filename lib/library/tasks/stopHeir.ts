/**
 * The office regroups the tasks of a stop, withdraws some and gives them back, while the driver works there. His
 * form, the ids in his record and the state of the tasks all go on with one task, and only this module names it.
 */
import { isoDateIsValid } from "../../helpers/dates";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { formFields } from "./EoTaskCompletion";
import { holdsForm } from "./workingCopy";

/** The tasks with which the driver's started stop and the one at which he looks go on. */
export interface DriversTasks {
  readonly started?: EoTask;
  readonly current?: EoTask;
}

/** He began it himself; what the office only put beside such a task is started with it, but has no begin of its own. */
export const isBegun = ({ Storage }: EoTask) => isoDateIsValid(Storage.Completion.DateTimeBegin);

/** The form that counts for its stop lies in its own working copy. */
export const isHome = (task: EoTask) => task.Storage.FormTaskId === task.TaskId && holdsForm(task);

/** Of tasks that are or were one stop the one that stands for it. */
export function heirOf(tasks: readonly EoTask[], drivers: DriversTasks = {}): EoTask | undefined {
  return (
    tasks.find((task) => task === drivers.started) ??
    tasks.find(isHome) ??
    tasks.find((task) => isBegun(task) && task.IsStarted) ??
    tasks.find(isBegun) ??
    tasks.find((task) => task.IsBusy && task.AcceptCount > 0) ??
    tasks[0]
  );
}

/** Whether the driver has entered anything in a form that lies there. */
export function hasFilledForm(task: EoTask): boolean {
  const { Completion: form, IgnoreMissingScans, ZIZUSigned } = task.Storage;
  const isFilled = formFields.some((name) => form[name]) || form.ReferenceOur !== task.Details.ReferenceOur;
  return holdsForm(task) && (isFilled || IgnoreMissingScans !== "" || ZIZUSigned);
}

/** The driver goes on with what is left to do, also when the office has completed the rest of his stop. */
function leftToDo(tasks: readonly EoTask[]): readonly EoTask[] {
  const open = tasks.filter((task) => !task.IsCompleted);
  return open.length ? open : tasks;
}

/** With which task a stop goes on that is known by this id; the task of this id may be gone. */
export function heirOfStop(
  taskId: number,
  tasks: readonly EoTask[],
  former: readonly EoConsolidatedTask[],
): EoTask | undefined {
  if (taskId === 0) return undefined;
  const named = tasks.find((task) => task.TaskId === taskId);
  const formTaskId = named?.Storage.FormTaskId;
  const listed = tasks.filter((task) => !task.IsDeleted);
  if (formTaskId) {
    const family = leftToDo(listed.filter((task) => task.Storage.FormTaskId === formTaskId));
    // One that has a form of its own behind that of the stop goes back to it.
    const others = family.filter((task) => isBegun(task) && !hasFilledForm(task));
    return family.find(isHome) ?? heirOf(others) ?? heirOf(family);
  }
  const stop = former.find((one) => one.containsTaskById(taskId));
  const beside = listed.filter((task) => task === named || stop?.containsTaskById(task.TaskId));
  return heirOf(leftToDo(beside));
}
