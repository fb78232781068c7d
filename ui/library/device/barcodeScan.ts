import { KVOError } from "../../../lib/base/KVOError";
import { Barcode } from "../../../lib/library/traces/Barcode";
import { phone } from "../../../lib/platform/phone";

/** The barcode that the driver scans with the camera. One scanner answers a cancel with nothing, the other rejects. */
export async function scanWithCamera(): Promise<Barcode | null> {
  const lineScanner = phone("barcodeLineScanner");
  if (lineScanner) return new Barcode(await lineScanner.scan({ flash: true, aimingLine: true }));
  const viewScanner = phone("barcodeViewScanner");
  if (!viewScanner) throw new KVOError("No supported scanner found");
  const { cancelled, text } = await viewScanner.scan({
    preferFrontCamera: false,
    showFlipCameraButton: true,
    showTorchButton: true,
    torchOn: true,
    saveHistory: false,
    resultDisplayDuration: 0,
    disableAnimations: true,
    disableSuccessBeep: true,
  });
  return cancelled ? null : new Barcode(text);
}
