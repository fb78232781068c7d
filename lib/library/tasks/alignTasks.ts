/** Brings the tasks of a stop to one state after the office has put others beside them. */
import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { createStorePod } from "./storePod";
import { holdsForm, isWorkedOn, moveForm, setUpGoods } from "./workingCopy";

/** The ids by which the driver's record names the stop on which he works and the one at which he looks; 0 for none. */
export interface StopIds {
  readonly startedTaskId: number;
  readonly currentTaskId: number;
}

interface AlignedTasks {
  changed: EoTask[];
  unsent: EoTask[];
}

export function alignTasks(stop: EoConsolidatedTask, ids: StopIds): AlignedTasks {
  // What is completed keeps its own times: two visits to one address remain two.
  const open = stop.Tasks.filter((task) => !task.IsCompleted);
  const leader = leaderOf(open, ids);
  if (!leader) return { changed: [], unsent: [] };
  const prepared = alignWorkingCopies(stop.FirstTask, open, leader);
  const state = leader.TaskStateString;
  const different = open.filter((task) => task.TaskStateString !== state);
  const unsent = different.filter((task) => takeoverConsolidatedSubTaskState(task, leader));
  stop.takeState(leader);
  if (leader !== stop.FirstTask) stop.HasBeenStarted = holdsForm(stop.FirstTask);
  return { changed: [...prepared, ...different], unsent: stop.isFakeTask() ? [] : unsent };
}

/** The task whose state counts: what the driver has taken on goes before what the office has put in front of it. */
function leaderOf(tasks: readonly EoTask[], { startedTaskId, currentTaskId }: StopIds): EoTask | undefined {
  const accepted = tasks.filter((task) => task.IsAccepted);
  const started = accepted.filter((task) => task.IsStarted);
  const takenOn = accepted.filter((task) => task.IsBusy);
  const foremost = [started, takenOn].find((group) => group.length) ?? tasks;
  return (
    foremost.find((task) => task.TaskId === startedTaskId) ??
    foremost.find((task) => task.TaskId === currentTaskId) ??
    foremost.find(holdsForm) ??
    foremost[0]
  );
}

/** Answers the tasks whose copies have changed. */
function alignWorkingCopies(first: EoTask, tasks: readonly EoTask[], leader: EoTask): EoTask[] {
  const holder = holdsForm(leader) ? leader : tasks.find(holdsForm);
  const changed: EoTask[] = [];
  if (holder && holder !== first) {
    moveForm(holder, first);
    changed.push(first, holder);
  }
  if (!isWorkedOn(first)) return changed;
  const joined = tasks.filter((task) => !isWorkedOn(task));
  joined.forEach(setUpGoods);
  return [...changed, ...joined];
}

/** Answers whether the server has to hear of it. */
function takeoverConsolidatedSubTaskState(task: EoTask, leader: EoTask): boolean {
  const before = frameOf(task);
  const { IsAccepted, IsBusy, IsStarted, Details } = leader;
  Object.assign(task, { IsAccepted, IsBusy, IsStarted });
  const { DateTimeBegin, DateTimeEnd } = Details.Completion;
  Object.assign(task.Details.Completion, { DateTimeBegin, DateTimeEnd });
  task.Details.StatusAccepted = Details.StatusAccepted;
  return frameOf(task) !== before;
}

const frameOf = (task: EoTask) => createStorePod(task, "", 0).toJSON();
