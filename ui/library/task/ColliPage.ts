import type { SessionController } from "../../../lib/library/session/SessionController";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class ColliPage extends UITaskPageBase<"ColliPage"> {
  constructor(session: SessionController) {
    super("colli", true, ".btnColli, .btnTasks", session, false);
  }
}
