/**
 * The office regroups the tasks of a stop, withdraws some and gives them back, while the driver works there. His
 * form, the ids in his record and the state of the tasks all go on with one task, which only this module chooses.
 */
import type { EoTask } from "../records/EoTask";
import { holdsFilledForm, isBegun, isFormTask } from "./workingCopy";

/** Only the orders of a stop count here. */
export interface Stop {
  readonly Tasks: readonly EoTask[];
  containsTaskById(taskId: number): boolean;
}

/** With these tasks the driver's two stops go on: the one on which he works, and the one at which he looks. */
export interface DriversTasks {
  readonly started?: EoTask;
  readonly current?: EoTask;
}

/** Which of these tasks stands for the stop that they are or were. */
export function heirOf(tasks: readonly EoTask[], drivers: DriversTasks = {}): EoTask | undefined {
  return (
    tasks.find((task) => task === drivers.started) ??
    tasks.find(isFormTask) ??
    tasks.find((task) => isBegun(task) && task.IsStarted) ??
    tasks.find(isBegun) ??
    tasks.find((task) => task.IsBusy && task.AcceptCount > 0) ??
    tasks[0]
  );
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
  former: readonly Stop[],
): EoTask | undefined {
  if (taskId === 0) return undefined;
  const named = tasks.find((task) => task.TaskId === taskId);
  const formTaskId = named?.Storage.FormTaskId;
  const listed = tasks.filter((task) => !task.IsDeleted);
  if (formTaskId) {
    const family = leftToDo(listed.filter((task) => task.Storage.FormTaskId === formTaskId));
    // A task whose own form waits behind that of the stop goes back to its own.
    const others = family.filter((task) => isBegun(task) && !holdsFilledForm(task));
    return family.find(isFormTask) ?? heirOf(others) ?? heirOf(family);
  }
  const stop = former.find((one) => one.containsTaskById(taskId));
  const beside = listed.filter((task) => task === named || stop?.containsTaskById(task.TaskId));
  return heirOf(leftToDo(beside));
}
