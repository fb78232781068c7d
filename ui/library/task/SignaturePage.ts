/*
 * Hands the base class the name, button selector and flags of this page, and adds no behaviour of
 * its own.
 */
import type { SessionController } from "../../../lib/library/session/SessionController";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class SignaturePage extends UITaskPageBase<"SignaturePage"> {
  constructor(session: SessionController) {
    super("signature", true, ".btnSetSignature, .btnTasks", session, true);
  }
}
