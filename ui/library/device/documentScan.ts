import { KVOError, messageOf } from "../../../lib/base/KVOError";
import { isAndroid, isIOS, isMobile, isNativeShell } from "../../../lib/helpers/platform";
import { phone } from "../../../lib/platform/phone";
import { kvoUILib } from "../../kvoUILib";
import { invokeCamera, isCancel, pictureFormat } from "./camera";
import type { DeviceController } from "./DeviceController";
import { documentScanKitConfig } from "./documentScanKitConfig";
import { rememberPhoto } from "./pendingPicture";

type Scanner = Parameters<typeof invokeCamera>[0] &
  Pick<DeviceController, "Txt" | "Translations" | "log" | "debugLogException">;

const usesKit = ({ Session }: Pick<Scanner, "Session">, forceOldDocumentScanner: boolean) =>
  Session.FeatureFlags.useOldDocumentScanner || forceOldDocumentScanner;

/** Where the company wants it and the phone can. Elsewhere a document is photographed as anything else is. */
export function canScanDocuments(device: Pick<Scanner, "Session">, forceOldDocumentScanner = false): boolean {
  const { DocumentScanningEnabled } = device.Session.CompanySettings.Item;
  const scanner = usesKit(device, forceOldDocumentScanner) ? "documentScanKit" : "documentScanner";
  return isNativeShell() && isMobile() && DocumentScanningEnabled && phone(scanner) !== undefined;
}

/** The address of the document that the driver scans. Rejects also when he cancels. */
export async function invokeDocumentScanner(
  device: Scanner,
  forceOldDocumentScanner: boolean,
): Promise<string> {
  try {
    const address = await (usesKit(device, forceOldDocumentScanner) ? scanWithKit(device) : scan(device));
    device.log(`document scanner success: ${address}`);
    return address;
  } catch (error) {
    device.log(`Document scan unsuccessfull, ${messageOf(error)}`);
    if (isCancel(error)) throw new KVOError(messageOf(error), true);
    device.debugLogException("CodeFramework", error, "invokeDocumentScanner");
    throw error;
  }
}

async function scanWithKit(device: Scanner): Promise<string> {
  const kit = phone("documentScanKit");
  if (!kit) throw new KVOError("There is no document scanner");
  try {
    // Other apps write the address with this blank as well, so whatever opens the file has to bear it.
    return `file:// /${await device.answerFromInFront(kit.scan(documentScanKitConfig))}`;
  } catch (error) {
    const failure = `User scanned a document, but it failed: ${messageOf(error)}`;
    device.log(isCancel(error) ? "User cancelled document scan" : failure);
    throw error;
  }
}

async function scan(device: Scanner): Promise<string> {
  const scanner = phone("documentScanner");
  if (!scanner) throw new KVOError("There is no document scanner");
  await informUserOfNewDocumentScanner(device);
  const photo = isAndroid() ? await photographDocument(device) : "";
  try {
    const document = scanner.scan({
      picture: photo,
      sampleQuality: 1,
      ...pictureFormat(device.Session.CompanySettings.Item),
      language: device.Translations.ChosenLanguageKey,
    });
    return await device.answerFromInFront(document);
  } catch (error) {
    if (!photo || isCancel(error)) throw error;
    device.log(`The photo is the document: ${messageOf(error)}`);
    return photo;
  }
}

/** There the scanner only works on a picture. It wants a good one, whatever the company's pictures are like. */
async function photographDocument(device: Scanner): Promise<string> {
  const photo = await invokeCamera(device, {
    targetWidth: 3000,
    targetHeight: 3000,
    quality: 90,
    documentOverlay: true,
  });
  rememberPhoto(device, photo);
  return photo;
}

/** Tells how the scanner works, at each scan until the driver has understood it. */
async function informUserOfNewDocumentScanner({ Session, Txt }: Scanner) {
  const { User } = Session;
  if (User.Item.HasSeenNewDocumentScannerNotification) return;
  const hasUnderstood = await kvoUILib.Notifications.askForConfirmation({
    headerTitle: Txt.NewScanDocumentHeaderTitle,
    title: Txt.NewScanDocumentTitle,
    content: isIOS() ? Txt.NewScanDocumentContentIos : Txt.NewScanDocumentContentAndroid,
    cancelCaption: Txt.NewScanDocumentCancel,
    OKCaption: Txt.NewScanDocumentOk,
  }).answer();
  if (hasUnderstood) void User.setUserSetting("HasSeenNewDocumentScannerNotification", true);
}
