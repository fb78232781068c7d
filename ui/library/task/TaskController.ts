import type { EoConsolidatedTask } from "../../../lib/library/tasks/EoConsolidatedTask";
import { UIControllerBase } from "../../base/UIControllerBase";

/** NOT BUILT YET: it has what others ask of it, and answers nothing. */
export class TaskController extends UIControllerBase<"TaskController"> {
  dontNotifyTaskChanged = false;
  checkForUncompletedTasksAndEndShift() {}
  getConsolidatedTaskImageClass(_stop: EoConsolidatedTask, _size: string): string {
    return "";
  }
}
