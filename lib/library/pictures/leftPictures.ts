import { dayMs } from "../../helpers/dates";
import type { EoPicture } from "./EoPicture";
import { momentOfPicture } from "./pictureFiles";

const hourMs = 3_600_000;

interface Driver {
  readonly userId: number;
  /** His plan. */
  readonly stops: { byTaskId(taskId: number): object | null };
}

/**
 * Whether nothing is left for which the picture waits: its stop has gone from the driver's plan, or its question from
 * the screen. The office gets it rather than nobody. Both may come back for a while, when the office plans anew or the
 * app has ended behind the camera, and a colleague may be back at his stop tomorrow.
 */
export function isLeft(picture: EoPicture, { userId, stops }: Driver): boolean {
  const { State, TakenBy, TaskId, TaskIdsOfConsolidatedTasks, FileName } = picture;
  if (State !== "Waiting") return false;
  const age = Date.now() - momentOfPicture(FileName);
  if (TaskId === undefined) return age > hourMs;
  const isPlanned = [TaskId, ...TaskIdsOfConsolidatedTasks].some((taskId) => stops.byTaskId(taskId));
  const isColleagues = TakenBy !== 0 && TakenBy !== userId;
  return !isPlanned && age > (isColleagues ? dayMs : hourMs);
}
