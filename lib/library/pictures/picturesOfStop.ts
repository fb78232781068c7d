import type { EoTask } from "../tasks/records/EoTask";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { EoPicture } from "./EoPicture";
import type { PictureStop } from "./HasPictures";
import { momentOfPicture } from "./pictureFiles";

interface Stops {
  byTaskId(taskId: number): Pick<EoConsolidatedTask, "subTaskByTaskId"> | null;
}

/**
 * A picture stays with the task for which it was taken, wherever the office puts that. When the office withdraws or
 * completes it, the picture goes on with the first that is left of the tasks that were one stop then.
 */
export function picturesOfStop(
  pictures: readonly EoPicture[],
  { Tasks }: PictureStop,
  stops: Stops,
): EoPicture[] {
  const isOfStop = (taskId: number | undefined) => Tasks.some(({ TaskId }) => TaskId === taskId);
  const isThere = (taskId: number) => isOfStop(taskId) || stops.byTaskId(taskId) !== null;
  const isLeftToHim = (taskId: number) => {
    const task = stops.byTaskId(taskId)?.subTaskByTaskId(taskId);
    return task ? !(task.IsCompleted && task.IsCompletedByOthers) : false;
  };
  return pictures.filter(({ TaskId, TaskIdsOfConsolidatedTasks }) => {
    if (TaskId === undefined) return false;
    const taskIds = [TaskId, ...TaskIdsOfConsolidatedTasks];
    return isOfStop(taskIds.find(isLeftToHim) ?? taskIds.find(isThere));
  });
}

/**
 * Whether the picture is of the task's present visit, also while the driver corrects that. What still waits goes out with
 * it, whatever the clock said; all else may be of a visit after which the office has wanted him there once more.
 */
export function isOfVisit(
  { TaskId, TaskIdsOfConsolidatedTasks, State, FileName }: EoPicture,
  task: Pick<EoTask, "TaskId" | "WantedSince">,
): boolean {
  const isForTask = [TaskId, ...TaskIdsOfConsolidatedTasks].includes(task.TaskId);
  return isForTask && (State === "Waiting" || momentOfPicture(FileName) > task.WantedSince);
}
