import { LogLevel } from "../../../lib/base/ILogging";
import { messageOf } from "../../../lib/base/KVOError";
import { Barcode } from "../../../lib/library/traces/Barcode";
import type { BuiltInReader } from "../../../lib/platform/barcodeScanners";
import { phone } from "../../../lib/platform/phone";
import type { DeviceController } from "./DeviceController";

type Announcer = Pick<DeviceController, "OnNativeBarcodeScanned" | "runAsync" | "log">;

const symbologies: Parameters<BuiltInReader["configure"]>[] = [
  ["Symbology", "Code39", "Enable", "true"],
  ["Symbology", "Code128", "EnableCode128", "true"],
];

/** Announces what the driver reads with the device's own reader, until the signal ends it. */
export async function announceReads(device: Announcer, signal: AbortSignal) {
  try {
    const reader = await phone("builtInReader")?.open();
    if (!reader) return;
    if (signal.aborted) return await reader.switchOff();
    const stopListening = listen(device, reader);
    signal.addEventListener("abort", () => {
      stopListening();
      reader.switchOff().catch((error) => logFailure(device, error));
    });
    await Promise.all(symbologies.map((symbology) => reader.configure(...symbology)));
  } catch (error) {
    logFailure(device, error);
  }
}

function listen(device: Announcer, reader: BuiltInReader): () => void {
  return reader.onBarcode((text) => {
    const barcode = new Barcode(text);
    if (!barcode.isValid) return;
    const announce = () => device.OnNativeBarcodeScanned.triggerEvent(barcode);
    device.runAsync("__OnIntermacBarcodeDataReady", "CodeFramework", LogLevel.Insane, announce);
  });
}

const logFailure = (device: Announcer, error: unknown) =>
  device.log(`The device's own reader: ${messageOf(error)}`);
