import { dayMs } from "../../helpers/dates";
import type { EoPicture } from "./EoPicture";
import { momentOfPicture } from "./pictureFiles";

const hourMs = 3_600_000;

interface Stops {
  byTaskId(taskId: number): object | null;
}

/** Notes since when the stops of waiting pictures have been gone from the driver's plan. Answers what has changed. */
export function noteLostStops(waiting: readonly EoPicture[], stops: Stops): EoPicture[] {
  const changed = waiting.filter(({ TaskId, TaskIdsOfConsolidatedTasks, StopLostMoment }) => {
    if (TaskId === undefined) return false;
    const isPlanned = [TaskId, ...TaskIdsOfConsolidatedTasks].some((taskId) => stops.byTaskId(taskId));
    const wasLost = StopLostMoment > 0;
    return isPlanned === wasLost;
  });
  for (const picture of changed) picture.StopLostMoment = picture.StopLostMoment ? 0 : Date.now();
  return changed;
}

/**
 * Whether nothing is left for which a waiting picture waits: its stop has gone from the driver's plan, or its question
 * from the screen. The office gets it rather than nobody. Both may come back for a while, when the office plans anew or
 * the app has ended behind the camera, and a colleague may be back at his stop tomorrow.
 */
export function isLeft({ TakenBy, TaskId, FileName, StopLostMoment }: EoPicture, userId: number): boolean {
  const isOfStop = TaskId !== undefined;
  if (isOfStop && !StopLostMoment) return false;
  const isColleagues = TakenBy !== 0 && TakenBy !== userId;
  const since = isOfStop ? StopLostMoment : momentOfPicture(FileName);
  // In either direction: the clock may have been ahead.
  return Math.abs(Date.now() - since) > (isOfStop && isColleagues ? dayMs : hourMs);
}
