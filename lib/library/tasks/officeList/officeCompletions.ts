/** What becomes of a stop that the office has completed while the driver works there. */

import { markDelivered } from "../../../base/sendQueue/messages";
import { change } from "../../../helpers/make";
import { unsetDate } from "../../../helpers/unsetDate";
import { hasChangedForm, hasChangedGoods, hasChangedOrder } from "../entries/ownEntries";
import { isBegun, referenceOf } from "../entries/workingCopy";
import type { EoTask } from "../records/EoTask";

/**
 * Where the driver has entered what nobody else has, the stop stays his: he goes on as if he had opened it again to
 * correct it. All else is done.
 */
export function takeOverCompletions(completed: readonly EoTask[], tasks: readonly EoTask[]) {
  const kept = new Set(completed.filter((task) => isStillHis(task, completed, tasks)));
  for (const task of completed) {
    markCompletedByOthers(task);
    if (kept.has(task)) keepOpen(task);
    else task.markCompleted();
  }
}

/** What the company hasn't heard yet would open the task there again. */
function markCompletedByOthers(task: EoTask) {
  change(task, { IsCompletedByOthers: true, MomentSendTaskStarted: 0, MomentSendTaskCompletion: 0 });
  markDelivered(task.RM_StorePod, task.RM_StorePod.DirtySequence);
}

/** The office has opened the task again. Its next completion is news, also with the same time. */
export function takeBackCompletion(task: EoTask) {
  task.IsCompletedByOthers = false;
  task.Details.LastEnd = unsetDate;
}

function isStillHis(task: EoTask, completed: readonly EoTask[], tasks: readonly EoTask[]): boolean {
  const { FormTaskId, IsReopened } = task.Storage;
  if (!task.IsStarted || !FormTaskId) return false;
  // He has opened it to change something, and may not have come to that yet.
  if (IsReopened) return true;
  // It has only stood beside his orders.
  if (!isBegun(task) && !hasChangedGoods(task)) return false;
  const isLeft = (other: EoTask) => !other.IsCompleted && !other.IsDeleted;
  const stop = tasks.filter((other) => other.Storage.FormTaskId === FormTaskId && isLeft(other));
  const done = stop.filter((other) => completed.includes(other));
  const open = stop.filter((other) => !completed.includes(other));
  // With the orders that are still open he takes along his form, and the reference that he has written for them as well.
  const references = open.map(referenceOf);
  const isHis = (other: EoTask) =>
    references.includes(referenceOf(other)) ? hasChangedGoods(other) : hasChangedOrder(other);
  return done.some(isHis) || (!open.length && stop.some(hasChangedForm));
}

function keepOpen(task: EoTask) {
  const { Details, Storage } = task;
  if (isBegun(task)) Details.Completion.DateTimeBegin = Storage.OwnBegin;
}
