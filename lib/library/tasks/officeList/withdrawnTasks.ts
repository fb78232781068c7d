/**
 * What becomes of tasks that the office no longer lists. An office that plans anew may take a task away and give it
 * back. What the driver had entered must be there then, so a task with which he has begun is put aside for a day.
 */
import { markDelivered, markDirty } from "../../../base/sendQueue/messages";
import { dayMs, isoDateIsValid, isoDateToUnixTimestamp } from "../../../helpers/dates";
import { hasOwnEntries } from "../entries/ownEntries";
import { isWorkedOn } from "../entries/workingCopy";
import type { EoTask } from "../records/EoTask";
import type { EoTaskDetails } from "../records/EoTaskDetails";

/** Marks the tasks that are not listed. Answers them, except those that were put aside before and stay so. */
export function checkForRemovedTasks(tasks: readonly EoTask[], received: readonly EoTaskDetails[]): EoTask[] {
  const listed = new Set(received.map((details) => details.TaskId));
  const missing = tasks.filter((task) => !listed.has(task.TaskId) && !goesOnWithCompleted(task));
  const news = missing.filter((task) => !task.IsDeleted || !isPutAside(task));
  for (const task of tasks) task.IsDeleted = false;
  for (const task of missing) {
    task.IsDeleted = true;
    // No start of it is sent any more: some offices no longer list what they have completed, and it would open that.
    if (!task.IsCompleted) markDelivered(task.RM_StorePod, task.RM_StorePod.DirtySequence);
    // At the end of the list it doesn't move the others at every answer.
    task.OrderSequence = isPutAside(task) ? Number.MAX_SAFE_INTEGER : 0;
  }
  return news;
}

/** The office gives a task back. It may have taken it away before it heard that the driver had begun, or that he hasn't. */
export function takeBack(task: EoTask, { Completion: theirs }: EoTaskDetails) {
  if (isoDateIsValid(theirs.DateTimeEnd)) return;
  const isMistaken = isoDateIsValid(theirs.DateTimeBegin) ? isStartTakenBack(task) : task.IsStarted;
  if (isMistaken) markDirty(task.RM_StorePod, Date.now());
}

/** It was started only while it stood beside others, and the company may not know yet that it no longer is. */
const isStartTakenBack = ({ MomentSendTaskStarted, Details }: EoTask) =>
  MomentSendTaskStarted > 0 && !isoDateIsValid(Details.Completion.DateTimeBegin);

/** Some offices no longer list what is completed there. A driver who goes on with it all the same can finish. */
function goesOnWithCompleted({ IsStarted, IsCompletedByOthers, Storage, RM_StorePod }: EoTask): boolean {
  // Once the company knows that he has opened it again, it lists the task.
  return IsStarted && (IsCompletedByOthers || (Storage.IsReopened && RM_StorePod.IsDirty));
}

/** Whether nothing in the task waits to be sent or finished. */
export function mayLeave(task: EoTask): boolean {
  return !task.RM_StorePod.IsDirty && !isPutAside(task);
}

function isPutAside(task: EoTask): boolean {
  if (task.RM_StorePod.IsDirty || !isWorkedOn(task) || (task.IsCompleted && !hasOwnEntries(task)))
    return false;
  const { Storage, Details, MomentSendTaskStarted } = task;
  const dates = [Storage.OwnBegin, Details.Completion.DateTimeBegin, Details.LastEnd];
  // Without any of these, the company may still have to hear that it is no longer started.
  const moments = [...dates.map(isoDateToUnixTimestamp), MomentSendTaskStarted];
  return moments.some((moment) => Date.now() - moment < dayMs);
}
