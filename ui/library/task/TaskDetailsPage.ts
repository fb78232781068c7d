import type { SessionController } from "../../../lib/library/session/SessionController";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class TaskDetailsPage extends UITaskPageBase<"TaskDetailsPage"> {
  constructor(session: SessionController) {
    super("taskDetails", true, ".btnTaskDetails, .btnTasks", session, false);
  }
}
