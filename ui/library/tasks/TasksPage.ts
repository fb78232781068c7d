import type { SessionController } from "../../../lib/library/session/SessionController";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/EoConsolidatedTask";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class TasksPage extends UIPageBase<"TasksPage"> {
  SelectedTask: EoConsolidatedTask | null = null;
  HideOldTasks = false;

  constructor(session: SessionController) {
    super("tasks", true, true, true, false, ".btnTasks", session);
  }
}
