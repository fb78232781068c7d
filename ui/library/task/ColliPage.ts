/*
 * Hands the base class the settings of the goods page, and accepts a scanned barcode without
 * acting on it.
 */
import type { SessionController } from "../../../lib/library/session/SessionController";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { UITaskPageBase } from "../../base/UITaskPageBase";

/** NOT BUILT YET: its section is empty. */
export class ColliPage extends UITaskPageBase<"ColliPage"> {
  constructor(session: SessionController) {
    super("colli", true, ".btnColli, .btnTasks", session, false);
  }

  /**
   * Resolves at once, so whoever awaits it goes straight on.
   */
  async processPreparedScanAndPrepareNextScan(_barcode: Barcode, _usedCamera: boolean): Promise<void> {}
}
