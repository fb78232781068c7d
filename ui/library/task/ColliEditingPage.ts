import type { SessionController } from "../../../lib/library/session/SessionController";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class ColliEditingPage extends UITaskPageBase<"ColliEditingPage"> {
  constructor(session: SessionController) {
    super("colloEditing", true, ".btnTasks", session, true);
  }
}
