import type { SessionController } from "../../../lib/library/session/SessionController";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class PackagingPage extends UITaskPageBase<"PackagingPage"> {
  constructor(session: SessionController) {
    super("packaging", true, ".btnPackaging", session, false);
  }
}
