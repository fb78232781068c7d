/**
 * The office regroups the tasks of a stop, withdraws some and gives them back, while the driver works there. His
 * form, the ids in his record and the state of the tasks all go on with one task, which only this module chooses.
 */
import { isoDateIsValid } from "../../../helpers/dates";
import type { EoTask } from "../records/EoTask";
import { formFields } from "../records/EoTaskCompletion";
import type { EoConsolidatedTask } from "../stops/EoConsolidatedTask";
import { holdsForm } from "./workingCopy";

/** With these tasks the driver's two stops go on: the one on which he works, and the one at which he looks. */
export interface DriversTasks {
  readonly started?: EoTask;
  readonly current?: EoTask;
}

/** The driver began the task himself. One that the office put beside it later is started too, but has no begin here. */
export const isBegun = ({ Storage }: EoTask) => isoDateIsValid(Storage.Completion.DateTimeBegin);

/** The form of the whole stop lies in the working copy of this task. */
export const isHome = (task: EoTask) => task.Storage.FormTaskId === task.TaskId;

/** Which of these tasks stands for the stop that they are or were. */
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

/** With which task a stop goes on. It is known by the id of one of its tasks, which may be gone by now. */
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
    // A task whose own form waits behind that of the stop goes back to its own.
    const others = family.filter((task) => isBegun(task) && !hasFilledForm(task));
    return family.find(isHome) ?? heirOf(others) ?? heirOf(family);
  }
  const stop = former.find((one) => one.containsTaskById(taskId));
  const beside = listed.filter((task) => task === named || stop?.containsTaskById(task.TaskId));
  return heirOf(leftToDo(beside));
}
