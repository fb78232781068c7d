/** What becomes of a stop that the office has completed while the driver works there. */
import { isoDateIsValid } from "../../helpers/dates";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { completeAsCompany } from "./mergeCompletion";
import { hasOwnForm, hasOwnGoods } from "./ownEntries";
import { isBegun } from "./stopHeir";
import { copyGoods, emptyWorkingCopy } from "./workingCopy";

/**
 * Where the driver has entered what nobody else has, the stop stays his: he goes on as if he had opened it again to
 * correct it. All else is done.
 */
export function takeOverCompletions(completed: readonly EoTask[], tasks: readonly EoTask[]) {
  const kept = new Set(completed.filter((task) => isStillHis(task, completed, tasks)));
  for (const task of completed) {
    if (kept.has(task)) keepOpen(task);
    else completeAsCompany(task);
  }
}

function isStillHis(task: EoTask, completed: readonly EoTask[], tasks: readonly EoTask[]): boolean {
  const { FormTaskId } = task.Storage;
  if (!task.IsStarted || !FormTaskId) return false;
  const isLeft = (other: EoTask) => !other.IsCompleted && !other.IsDeleted;
  const stop = tasks.filter((other) => other.Storage.FormTaskId === FormTaskId && isLeft(other));
  const done = stop.filter((other) => completed.includes(other));
  // With the orders that are still open he takes his form along.
  return done.some(hasOwnGoods) || (done.length === stop.length && stop.some(hasOwnForm));
}

function keepOpen(task: EoTask) {
  const { Details, Storage } = task;
  if (isBegun(task)) Details.Completion.DateTimeBegin = Storage.Completion.DateTimeBegin;
}

/** Drops what the driver has entered for what the company has as completed. Answers whether that is the whole stop. */
export function leaveToCompany({ Tasks }: EoConsolidatedTask): boolean {
  const done = Tasks.filter((task) => isoDateIsValid(task.Details.Completion.DateTimeEnd));
  const isAllDone = done.length === Tasks.length;
  for (const task of done) {
    completeAsCompany(task);
    // The form is also that of the orders that are still open.
    if (isAllDone) emptyWorkingCopy(task);
    else copyGoods(task);
  }
  return isAllDone;
}
