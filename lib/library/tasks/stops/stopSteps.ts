/** What happens to a stop and its tasks when the driver accepts it, starts it or takes the start back. */

import { isoDateIsValid, unixTimestampToISODate } from "../../../helpers/dates";
import { change } from "../../../helpers/make";
import { adoptBegin, copyOrder, emptyWorkingCopy, shareForm } from "../entries/workingCopy";
import type { EoTask } from "../records/EoTask";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";

/** Answers whether anything has changed: a stop that the driver has taken on stays as it is. */
export function acceptStop(stop: EoConsolidatedTask): boolean {
  if (stop.IsAccepted && stop.IsBusy && !stop.IsCompleted) return false;
  const state = { IsAccepted: true, IsBusy: true, IsStarted: false };
  change(stop, state);
  stop.Tasks.forEach(countAcceptance);
  return true;
}

/** Answers whether the server has to hear of it. A begin time that is there stays unless the driver wants a new one. */
export function startStop(stop: EoConsolidatedTask, setStartTime: boolean, now: number): boolean {
  shareForm(stop.Tasks, stop.FormTask);
  const timeChanges = setStartTime || !hasBeginTime(stop.FirstTask);
  const changes = !stop.IsStarted || stop.IsCompleted || timeChanges;
  if (stop.IsCompleted) stop.Tasks.forEach(reopen);
  if (changes) {
    change(stop, { IsAccepted: true, IsBusy: true, IsStarted: true, IsCompleted: false });
    for (const task of stop.Tasks) {
      countAcceptance(task);
      if (setStartTime || !hasBeginTime(task)) beginAt(task, now);
    }
  }
  stop.Tasks.forEach(adoptBegin);
  return changes;
}

/** He turns to something else and may come back, or he drops what he has entered for orders that others have completed. */
export type Leaving = "turnsAway" | "discards";

/**
 * Orders that others have completed are done. If he turns away, the rest waits for him with all that he has entered; if
 * he discards, he goes on with the rest. Answers whether any order is done now.
 */
export function leaveStop(stop: EoConsolidatedTask, how: Leaving): boolean {
  const done = stop.Tasks.filter((task) => task.IsCompletedByOthers);
  if (how === "turnsAway") stop.IsStarted = false;
  else {
    // The form is also that of the orders that are still open.
    const discard = done.length === stop.TaskCount ? emptyWorkingCopy : copyOrder;
    done.forEach(discard);
  }
  for (const task of done) task.markCompleted();
  return done.length > 0;
}

const hasBeginTime = ({ Details }: EoTask) => isoDateIsValid(Details.Completion.DateTimeBegin);

/** From now on it is his, whoever had completed it. */
function reopen(task: EoTask) {
  task.IsCompletedByOthers = false;
  task.Storage.IsReopened = true;
}

function countAcceptance(task: EoTask) {
  task.AcceptCount += 1;
  task.Details.StatusAccepted = 1;
}

function beginAt(task: EoTask, now: number) {
  const moment = unixTimestampToISODate(now);
  const forms = [task.Details.Completion, task.Storage.Completion];
  const hasEnd = isoDateIsValid(task.Storage.Completion.DateTimeEnd);
  for (const form of forms) {
    form.DateTimeBegin = moment;
    // An end that was chosen before would now lie before the begin.
    if (hasEnd) form.DateTimeEnd = moment;
  }
  task.MomentSendTaskStarted = now;
}
