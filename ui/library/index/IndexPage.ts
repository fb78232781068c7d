import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class IndexPage extends UIPageBase<"IndexPage"> {
  constructor(session: SessionController) {
    super("index", true, true, true, false, ".btnSettings", session);
  }
}
