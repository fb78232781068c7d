/** Brings the tasks of a stop to one state after the office has regrouped them. */

import { isoDatesAreEqual } from "../../../helpers/dates";
import { change } from "../../../helpers/make";
import { hasChangedGoods } from "../entries/ownEntries";
import { type DriversTasks, heirOf } from "../entries/stopHeir";
import { adoptBegin, isBegun, isWorkedOn } from "../entries/workingCopy";
import type { EoTask } from "../records/EoTask";
import { createStorePod } from "../records/storePod";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";

interface AlignedTasks {
  changed: EoTask[];
  unsent: EoTask[];
}

/** How far a task is, in its flags and in the server's copy. Its last end is no part of that: each task keeps its own. */
interface Progress {
  readonly flags: Pick<EoTask, "IsAccepted" | "IsBusy" | "IsStarted">;
  readonly begin: string;
  readonly StatusAccepted: number;
}

export function alignTasks(stop: EoConsolidatedTask, drivers: DriversTasks): AlignedTasks {
  const progress = progressOf(heirOf(stop.Tasks, drivers) as EoTask);
  const different = stop.Tasks.filter((task) => !hasProgress(task, progress));
  const unsent = different.filter((task) => takeoverConsolidatedSubTaskState(task, progress));
  return { changed: different, unsent: stop.isFakeTask() ? [] : unsent };
}

/**
 * A task that arrives started was begun by the driver before this device knew it. What the office had put beside his is
 * begun if he has handled its goods or packaging by the time when it stands alone. Answers what wasn't until now.
 */
export function adoptBegins({ Tasks }: EoConsolidatedTask): EoTask[] {
  const standsAlone = !Tasks.some(isBegun);
  const isHis = (task: EoTask) => !isWorkedOn(task) || (standsAlone && hasChangedGoods(task));
  const adopted = Tasks.filter((task) => task.IsStarted && !isBegun(task) && isHis(task));
  adopted.forEach(adoptBegin);
  return adopted;
}

function progressOf(task: EoTask): Progress {
  const { IsAccepted, IsBusy, IsStarted, AcceptCount, Details, Storage } = task;
  const { StatusAccepted } = Details;
  const flags = { IsAccepted, IsBusy, IsStarted };
  if (!IsStarted) return { flags, begin: Details.Completion.DateTimeBegin, StatusAccepted };
  if (isBegun(task)) return { flags, begin: Storage.OwnBegin, StatusAccepted };
  // It was started only because the office had put it beside a task that the driver had begun.
  const taken = { IsAccepted, IsBusy: IsBusy && AcceptCount > 0, IsStarted: false };
  return { flags: taken, begin: "", StatusAccepted };
}

function hasProgress(task: EoTask, { flags, begin }: Progress): boolean {
  return (
    task.IsAccepted === flags.IsAccepted &&
    task.IsBusy === flags.IsBusy &&
    task.IsStarted === flags.IsStarted &&
    isoDatesAreEqual(task.Details.Completion.DateTimeBegin, begin)
  );
}

/** Answers whether the server has to hear of it. */
function takeoverConsolidatedSubTaskState(task: EoTask, { flags, begin, StatusAccepted }: Progress): boolean {
  const before = frameOf(task);
  const { Completion } = task.Details;
  // Until the server has taken it, its answers show the old time.
  if (!isoDatesAreEqual(Completion.DateTimeBegin, begin)) task.MomentSendTaskStarted = Date.now();
  change(task, flags);
  Completion.DateTimeBegin = begin;
  task.Details.StatusAccepted = StatusAccepted;
  return frameOf(task) !== before;
}

const frameOf = (task: EoTask) => createStorePod(task, "", 0).toJSON();
