import { Delegate } from "../../../lib/base/events";
import type { Barcode } from "../../../lib/library/traces/Barcode";

/** The device's own reader has read a barcode. */
export class OnBarcodeScannedEvent extends Delegate<[barcode: Barcode]> {}
