import type { Logger } from "../../../../lib/base/ILogging";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { followScannerKeys } from "../../../helpers/scannerKeys";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";
import { isAtStartedStop } from "./stopReader";

type Workflow = Logger & Pick<TaskController, "Session">;

/**
 * Some devices have a reader of their own, other readers are keyboards: what they read means the same. Where no goods are
 * scanned, elsewhere than at a stop or in a company that doesn't track them, a keyboard writes into the field that the
 * driver has chosen.
 */
export function followReaders(task: Workflow) {
  const { Device, Notifications } = kvoUILib;
  const { Session } = task;
  const scansGoods = () =>
    Session.CompanySettings.Item.RegistrationModuleTrackingEnabled && isAtStartedStop(Session);
  const isListening = () => Session.Started && (Notifications.Showing || scansGoods());
  followScannerKeys(isListening, (text) => Device.OnNativeBarcodeScanned.triggerEvent(new Barcode(text)));
  Device.enableIntermacScanner();
  Device.OnNativeBarcodeScanned.subscribeToEvent(task, (barcode) => takeRead(Session, barcode));
}

/** Answers the question for a barcode; at a stop it is a good, elsewhere what he looks for in his list. */
function takeRead(session: Workflow["Session"], barcode: Barcode) {
  const { CurrentPage, Notifications, PageColli, PageTasks, Sound } = kvoUILib;
  if (Notifications.takeRead(barcode)) return;
  const isGood = isAtStartedStop(session);
  // Whatever the driver is asked, the page behind it stays; but he may go on with his goods.
  if (Notifications.Showing && !(isGood && CurrentPage === "colli")) return Sound.playFailure(true);
  if (!isGood) return PageTasks.lookFor(barcode);
  kvoUILib.CurrentPage = "colli";
  return PageColli.processPreparedScanAndPrepareNextScan(barcode, false);
}
