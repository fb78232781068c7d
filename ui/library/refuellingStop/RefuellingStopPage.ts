import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class RefuellingStopPage extends UIPageBase<"RefuellingStopPage"> {
  constructor(session: SessionController) {
    super("refuellingStop", true, true, true, false, ".btnGasStation", session);
  }
}
