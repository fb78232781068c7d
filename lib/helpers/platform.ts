/** What the app can use where it runs, and how it describes the device to the server. */
import { phone } from "../platform/phone";
import { runtimeOffers, webRuntime } from "../platform/webRuntime";
import {
  androidMajorVersion,
  androidMinorVersion,
  deviceFacts,
  IEVersion,
  IOSVersion,
  isAndroid,
  isChrome,
  isIE,
  isIntermec,
  isIOS,
  isMobile,
  isNativeShell,
  isSurface,
  isUnitech,
  userAgentHas,
  usingCustomWebRuntime,
} from "./deviceDetection";

export * from "./deviceDetection";
export { getPlatformKeyWords } from "./platformKeyWords";

export function canUseWebsockets(): boolean {
  // A switch for debugging the HTTP long polling.
  if (webRuntime().fragment === "#ajax") return false;
  if (isNativeShell()) return true;
  if (!runtimeOffers("webSocket")) return false;
  return isSurface() || isChrome() || !isIE() || IEVersion() >= 10;
}

/** Only old web views have one, and not all of those keep what it holds. */
export function canUseSqlDatabase(): boolean {
  if (!runtimeOffers("sqlDatabase") || canUseServiceWorker() || userAgentHas(/opera/i)) return false;
  return isAndroid() ? usingCustomWebRuntime() : !isIOS() || canUseWebsockets();
}

export const canUseObjectDatabase = () => isNativeShell() || runtimeOffers("objectDatabase");

export const canUseServiceWorker = () =>
  !isNativeShell() && runtimeOffers("serviceWorker") && webRuntime().address.startsWith("https://");

export const canUseCameraForBarcodes = isNativeShell;

/** Devices with a scanner of their own don't need the camera for it. */
export const shouldUseCameraForBarcodes = (scanWithoutCamera: boolean) =>
  isNativeShell() && !scanWithoutCamera && !isIntermec() && !isUnitech();

export const hasCameraAvailable = () => isNativeShell() && phone("camera")?.takePicture !== undefined;

export const supportsPictureUploadUsingFileReader = () => runtimeOffers("fileReading");

/** Not on a phone, where a driver could pick files that are too large; such files are not made smaller. */
export const usePictureUploadUsingFileReader = () =>
  !isNativeShell() && supportsPictureUploadUsingFileReader();

export const canMakeAndSendBinaryPhotos = () =>
  (hasCameraAvailable() || usePictureUploadUsingFileReader()) &&
  phone("files") !== undefined &&
  (isNativeShell() || runtimeOffers("blobs")) &&
  runtimeOffers("byteBuffers") &&
  runtimeOffers("binaryAnswers");

export const canUseFixedPositionedElements = () =>
  !isSurface() && (!isIE() || !isMobile() || IEVersion() >= 10);

export const canUseScrollViewer = () => false;
/** Scroll regions scroll by their own overflow. */
export const canUseScrollViewerAlternative = () => true;
export const haveCanvasOpenPathStrokeSupport = () => true;

/** The source of positions and the platform in messages to the server. */
export function platformIDCode(): 0 | 1 | 2 {
  if (isAndroid()) return 1;
  return isIOS() ? 2 : 0;
}

export function deviceHardwareType(): string {
  const { manufacturer, model } = deviceFacts() ?? { manufacturer: "Unknown", model: "" };
  return `${manufacturer} ${model || manufacturer}`;
}

export function deviceOS(): string {
  if (isIOS()) return `iOS ${IOSVersion()}`;
  return isAndroid() ? `Android ${androidMajorVersion()}.${androidMinorVersion()}` : "Unknown Unknown";
}

/** That of the native app's phone. A browser doesn't tell which one it has. */
export function phoneSystem(): { readonly name: "Android" | "iOS"; readonly version: string } | undefined {
  if (!isNativeShell()) return undefined;
  return isIOS()
    ? { name: "iOS", version: `${IOSVersion()}` }
    : { name: "Android", version: `${androidMajorVersion()}.${androidMinorVersion()}` };
}
