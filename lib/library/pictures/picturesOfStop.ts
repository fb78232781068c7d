import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { EoPicture } from "./EoPicture";
import type { PictureStop } from "./HasPictures";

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
