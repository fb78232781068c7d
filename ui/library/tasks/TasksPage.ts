import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class TasksPage extends UIPageBase<"TasksPage"> {
  constructor(session: SessionController) {
    super("tasks", true, true, true, false, ".btnTasks", session);
  }
}
