import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class StateInfoPage extends UIPageBase<"StateInfoPage"> {
  constructor(session: SessionController) {
    super("stateinfo", true, true, true, false, ".btnStateInfo, .btnStateInfo2", session);
  }
}
