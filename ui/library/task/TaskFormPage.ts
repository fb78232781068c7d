import type { SessionController } from "../../../lib/library/session/SessionController";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class TaskFormPage extends UITaskPageBase<"TaskFormPage"> {
  constructor(session: SessionController) {
    super("taskForm", true, ".btnTaskForm, .btnTasks", session, true);
  }
}
