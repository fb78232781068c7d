/** Keeps what the driver did with a task against an answer that doesn't show it yet. */

import { isoDateIsValid, isoDatesAreEqual, isoDateToUnixTimestamp } from "../../../helpers/dates";
import { change } from "../../../helpers/make";
import { endVisit, keepAsCorrection } from "../entries/workingCopy";
import type { EoTask } from "../records/EoTask";
import type { EoTaskCompletion } from "../records/EoTaskCompletion";
import type { EoTaskDetails } from "../records/EoTaskDetails";

/** Whether the server's copy holds finished work that the server has not taken yet. */
export function holdsUnprocessedWork(task: EoTask): boolean {
  const isUnsent = task.RM_StorePod.IsDirty && isoDateIsValid(task.Details.LastEnd);
  return isUnsent || task.hasSendTaskCompletionButNotProcessedYet();
}

/**
 * Whether the company has a completion of which this device knows nothing: the office finished the task, or the driver
 * did and the device has lost it. One from before he began the task again is an old one, and so is one from before he
 * finished it last, which the company may not have heard yet. What it completes once it knows his begin comes after that,
 * whatever time it bears: the office may have it from a paper note.
 */
export function isCompletedAtCompany(task: EoTask, { Completion: theirs }: EoTaskDetails): boolean {
  if (task.TaskId < 0 || task.IsCompleted || !isoDateIsValid(theirs.DateTimeEnd)) return false;
  // A task that the office has only put beside his shows their begin.
  const { OwnBegin } = task.Storage;
  const { LastEnd } = task.Details;
  const end = isoDateToUnixTimestamp(theirs.DateTimeEnd);
  const isBeginKnown =
    isoDatesAreEqual(theirs.DateTimeBegin, OwnBegin) || !task.hasSendTaskStartedButNotProcessedYet();
  const isAfterBegin = isBeginKnown || end >= isoDateToUnixTimestamp(OwnBegin);
  return isAfterBegin && end > isoDateToUnixTimestamp(LastEnd);
}

/** Puts into the received record what the device knows better, so that only real changes are left in it. */
export function keepDriversWork(task: EoTask, received: EoTaskDetails) {
  const { Completion: mine, LastEnd } = task.Details;
  const theirs = received.Completion;
  if (holdsUnprocessedWork(task) && !showsEndOf(theirs, mine)) keepFinishedWork(task.Details, received);
  // Some servers keep a signature to themselves. Without it a correction would wipe it there.
  if (showsEndOf(theirs, mine)) theirs.Signature ||= mine.Signature;
  theirs.ProblemstatusId = mine.ProblemstatusId;
  theirs.Position ??= mine.Position;
  theirs.DateTimeBegin = keepNotation(mine.DateTimeBegin, theirs.DateTimeBegin);
  // A company that hasn't got his completion may not have got his begin either.
  const isUnknown = task.MomentSendTaskCompletion !== 0 || (task.Storage.IsReopened && !task.IsCompleted);
  if (isUnknown && !isoDateIsValid(theirs.DateTimeBegin)) theirs.DateTimeBegin = mine.DateTimeBegin;
  theirs.DateTimeEnd = task.IsStarted ? LastEnd : keepNotation(LastEnd, theirs.DateTimeEnd);
}

function showsEndOf(theirs: EoTaskCompletion, mine: EoTaskCompletion): boolean {
  return isoDateIsValid(mine.DateTimeEnd) && isoDatesAreEqual(theirs.DateTimeEnd, mine.DateTimeEnd);
}

/** The same moment in another notation is no change. */
function keepNotation(mine: string, theirs: string): string {
  return mine !== theirs && isoDatesAreEqual(mine, theirs) ? mine : theirs;
}

/**
 * An answer written before the server took the completion would bring back the form and the goods of before,
 * and a driver who then starts the stop again would send those. The times are left to the status merge.
 */
function keepFinishedWork(mine: EoTaskDetails, received: EoTaskDetails) {
  const { DateTimeBegin, DateTimeEnd } = received.Completion;
  received.Completion.assign(mine.Completion);
  change(received.Completion, { DateTimeBegin, DateTimeEnd });
  received.Goods = mine.Goods;
  received.PackageTransactions = mine.PackageTransactions;
  received.ReferenceOur = mine.ReferenceOur;
}

/**
 * Sets how far the task has come and answers whether anything of that is new. While a start or a completion is on its way
 * to the server, the received record takes the device's times and acceptance.
 */
export function mergeTaskCompletionStatus(task: EoTask, received: EoTaskDetails): boolean {
  const mine = task.Details.Completion;
  const theirs = received.Completion;
  const { MomentSendTaskCompletion } = task;
  let { IsAccepted, IsCompleted } = task;
  if (task.IsStarted || task.hasSendTaskStartedButNotProcessedYet()) {
    if (theirs.DateTimeBegin === mine.DateTimeBegin) task.MomentSendTaskStarted = 0;
    else {
      theirs.DateTimeBegin = mine.DateTimeBegin;
      received.StatusAccepted = task.Details.StatusAccepted;
    }
  } else task.MomentSendTaskStarted = 0;
  if (!task.IsStarted) {
    IsCompleted = isoDateIsValid(theirs.DateTimeEnd);
    IsAccepted = received.StatusAccepted === 1;
  }
  const isShown = IsCompleted && theirs.DateTimeEnd === mine.DateTimeEnd;
  if (task.hasSendTaskCompletionButNotProcessedYet() && !isShown) {
    theirs.DateTimeEnd = mine.DateTimeEnd;
    received.StatusAccepted = task.Details.StatusAccepted;
    IsAccepted = received.StatusAccepted === 1;
    IsCompleted = task.IsCompleted;
  } else {
    if (task.IsCompleted && !isShown) endCompletion(task, IsCompleted);
    task.MomentSendTaskCompletion = 0;
  }
  const isNew = IsAccepted !== task.IsAccepted || IsCompleted !== task.IsCompleted;
  change(task, { IsAccepted, IsCompleted });
  // After a restart as well: once the company has shown his completion, only the office opens the task again.
  return isNew || task.MomentSendTaskCompletion !== MomentSendTaskCompletion;
}

/** The company has never shown what he had finished, or it has something else by now. */
function endCompletion(task: EoTask, isCompleted: boolean) {
  if (task.MomentSendTaskCompletion) keepAsCorrection(task);
  else if (!isCompleted) endVisit(task);
}
