import { KVOError, messageOf } from "../../../lib/base/KVOError";
import type { KVOPosition } from "../../../lib/base/KVOPosition";
import { whileSessionLasts } from "../../../lib/base/whileSessionLasts";
import { isAndroid, isIntermec, isNativeShell, needRuntimePermissions } from "../../../lib/helpers/platform";
import { within } from "../../../lib/helpers/timers";
import { isYoungerThan } from "../../../lib/library/location/positionFilters";
import type { IEoPicture, IPictureMeta } from "../../../lib/library/pictures/HasPictures";
import type { UploadType } from "../../../lib/library/pictures/UploadType";
import { DarkMode } from "../../../lib/library/session/user/DarkMode";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { onPendingCameraResult, onShellEvent } from "../../../lib/platform/nativeShell";
import { phone } from "../../../lib/platform/phone";
import { keepText, localStore } from "../../../lib/platform/storage";
import { UIControllerBase } from "../../base/UIControllerBase";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationDef } from "../notification/NotificationDef";
import { __disableBackgroundServices, __enableBackgroundServices } from "./backgroundServices";
import { scanWithCamera } from "./barcodeScan";
import { announceReads } from "./builtInReader";
import { OnBarcodeScannedEvent } from "./EventTypes";
import { storePendingPicture } from "./pendingPicture";
import { detectInsetsAndroid, trySetImmersiveMode } from "./screenArea";
import { askSigningApp, canSign, requireSuccess } from "./signing";
import { takePicture } from "./takePicture";
import { colourStatusBar, isDarkShown, showDark } from "./theme";

const darkModeKey = "darkMode";
const themeCheckMs = 10_000;
const fullScreenMs = 2000;
const placeHoldsMs = 120_000;

/** What the interface asks of the phone. Where the phone lacks a function, or in a browser, nothing happens. */
export class DeviceController extends UIControllerBase<"DeviceController"> {
  /** The device's own reader has read a barcode; nobody asked for it. */
  readonly OnNativeBarcodeScanned = new OnBarcodeScannedEvent(this, this);
  /** The scans that have not answered yet. */
  readonly #scans = new Set<object>();
  #latestScan?: object;
  #reading = new AbortController();
  /** Apps that this one has opened in front of itself, such as the camera, until they answer or the driver is back. */
  readonly #appsInFront = new Set<object>();
  #place: KVOPosition | null = null;
  #asksForCamera = false;
  #refusalNotice?: NotificationDef;
  #missingThemeIsNoted = false;

  override async initialize(): Promise<void> {
    kvoUILib.OnInitialized.once(this, () => this.#followSystemTheme());
    if (!isNativeShell()) return super.initialize();
    onShellEvent("resume", () => this.#appsInFront.clear());
    // Nothing but the app shows while it starts. A phone that gives no answer must not keep it from starting.
    const isImmersive = trySetImmersiveMode(this, true);
    detectInsetsAndroid();
    this.Session.OnStarted.subscribeToEvent(this, () => __enableBackgroundServices(this));
    this.Session.OnStopped.subscribeToEvent(this, () => __disableBackgroundServices(this));
    this.Session.OnApplicationResume.subscribeToEvent(this, () => this.updateColorThemeDarkOrLight());
    await super.initialize();
    // Also on a phone that never says whether it shows the app alone.
    const isStarted = within(fullScreenMs, "The full screen", isImmersive).catch((error) =>
      this.log(messageOf(error)),
    );
    void isStarted.then(() => trySetImmersiveMode(this, false));
    void this.updateColorThemeDarkOrLight(true);
    onPendingCameraResult((fileAddress) => void storePendingPicture(this, fileAddress));
    void storePendingPicture(this);
  }

  hideSplash() {
    phone("splashScreen")?.hide();
  }

  /** Not while the driver takes a picture, scans, or lets a customer sign: what there is to say waits for him. */
  async showApplicationInForeground(): Promise<void> {
    if (!kvoUILib.ApplicationPaused || this.#appsInFront.size) return;
    await this.Session.BackgroundService.showApplicationInForeground();
  }

  /** The answer of an app that has opened in front of this one. It may never come. */
  async answerFromInFront<Answer>(answer: Promise<Answer>): Promise<Answer> {
    this.#appsInFront.add(answer);
    return answer.finally(() => this.#appsInFront.delete(answer));
  }

  async checkAndroidAppAvailability(appId: string): Promise<boolean> {
    if (!isAndroid() || !appId) return false;
    const answer = phone("appAvailability")?.isInstalled(appId);
    return (await answer?.catch(() => false)) ?? false;
  }

  /** To be called as soon as a picture is likely: no camera waits for a phone that doesn't know its place. */
  lookUpPlace() {
    const keep = (place: KVOPosition | null) => {
      this.#place = place;
    };
    this.inBackground(
      this.Session.Location.getRecentPosition().then(keep),
      "looking up the place of a picture",
    );
  }

  /** Where the next picture is taken, as far as the phone has found out. */
  get PlaceSoFar(): KVOPosition | null {
    const places = [this.#place, this.Session.Location.LastPosition];
    return places.find((place) => isYoungerThan(placeHoldsMs, place)) ?? null;
  }

  /** Settles once the driver has answered; a refusal is told, and the camera says the rest. */
  async acquireCameraPermissions(): Promise<void> {
    // A driver who can tap again sees no question of the phone any more: its answer was lost, and nobody waits for it.
    if (this.#asksForCamera) return;
    this.#asksForCamera = true;
    try {
      await this.Session.requestRequiredPermissions(needRuntimePermissions() ? ["CAMERA"] : []);
    } catch (refusal) {
      // Once, however often he tries.
      if (this.#refusalNotice?.isOpen) return;
      this.#refusalNotice = kvoUILib.Notifications.showNotification({
        headerTitle: this.Txt.AcquireCameraPermissionsCaption,
        title: this.Txt.AcquireCameraPermissionsTitle,
        content: messageOf(refusal),
      });
    } finally {
      this.#asksForCamera = false;
    }
  }

  /**
   * Takes a picture for the present stop or, with its `meta`, for a question; scans the document where the company
   * wants that. Answers with the stored picture, or with nothing when the driver left the camera without one.
   */
  async takePicture(
    uploadType: UploadType,
    meta?: IPictureMeta,
    forceOldDocumentScanner = false,
  ): Promise<IEoPicture | undefined> {
    return whileSessionLasts(this.Session, takePicture(this, uploadType, meta, forceOldDocumentScanner));
  }

  /** A scanner is open in front of the app. */
  get ScanningBarcodeInProgress(): boolean {
    return this.#scans.size > 0;
  }

  /**
   * The barcode that the driver scans with the camera. Nothing or a rejection when he cancels, as the scanner has it;
   * nothing outside the native app.
   */
  async scanBarcode(): Promise<Barcode | null> {
    if (!isNativeShell()) return null;
    const scan = {};
    this.#latestScan = scan;
    await this.acquireCameraPermissions();
    // Tapped again while the phone looked up the permission: one scanner is enough.
    if (scan !== this.#latestScan) return null;
    this.#scans.add(scan);
    // "Back" closes the scanner, which may not tell. The app's own reactions to the press run before this one.
    const stopListening = onShellEvent("backbutton", () => this.#scans.delete(scan));
    try {
      return await whileSessionLasts(this.Session, this.answerFromInFront(scanWithCamera()));
    } catch (error) {
      // A scanner's failure can't be told from a cancel; that there is none can.
      if (error instanceof KVOError) this.debugLogException("CodeFramework", error, "scanBarcode");
      else this.log(`No barcode from the camera: ${messageOf(error)}`);
      throw error;
    } finally {
      stopListening();
      this.#scans.delete(scan);
      // The scanner leaves the screen first.
      await this.delayMilliseconds(50);
    }
  }

  /** Begins to listen to the reader that some devices have built in. */
  enableIntermacScanner() {
    if (!isIntermec()) return;
    this.disableIntermacScanner();
    this.#reading = new AbortController();
    void announceReads(this, this.#reading.signal);
  }

  disableIntermacScanner() {
    this.#reading.abort();
  }

  /** Whether electronic consignment notes can be signed here. */
  async ZIZUIsAvailable(): Promise<boolean> {
    return canSign(this);
  }

  /** Lets the driver have the document signed; answers with what the signing app says. */
  async signFreightDocument(freightDocumentId: string): Promise<string> {
    const signing = askSigningApp(this, freightDocumentId, (app) => app.sign(freightDocumentId));
    return requireSuccess(await whileSessionLasts(this.Session, signing));
  }

  async showZIZU(freightDocumentId: string): Promise<void> {
    await whileSessionLasts(
      this.Session,
      askSigningApp(this, freightDocumentId, (app) => app.show(freightDocumentId)),
    );
  }

  /** The driver's choice, or that of the device while nobody is logged in. */
  getDarkMode(): string | undefined {
    const { Started, User } = this.Session;
    return Started ? User.Item.DarkMode : (localStore()?.getItem(darkModeKey) ?? undefined);
  }

  /** The name of the choice in `DarkMode`. */
  getDarkModeKey(): keyof typeof DarkMode | undefined {
    const choice = this.getDarkMode();
    return (["On", "Off", "System"] as const).find((key) => DarkMode[key] === choice);
  }

  async setDarkMode(darkMode: DarkMode): Promise<void> {
    const { Started, User } = this.Session;
    if (Started) await User.setUserSetting("DarkMode", darkMode);
    else keepText(darkModeKey, darkMode);
  }

  /** Whether the dark colours apply. */
  async useDarkMode(): Promise<boolean> {
    const choice = this.getDarkMode() ?? DarkMode.System;
    return choice === DarkMode.System ? this.getSystemDarkMode() : choice === DarkMode.On;
  }

  async getSystemDarkMode(): Promise<boolean> {
    return (await this.systemDarkmodeAvailable()) && (await this.#askSystemTheme("isDark"));
  }

  /** Whether the phone tells if it is set to dark colours. */
  async systemDarkmodeAvailable(): Promise<boolean> {
    return this.#askSystemTheme("canBeRead");
  }

  /** Shows the colours that apply now. With `force` the phone's status bar follows even when they are the same. */
  async updateColorThemeDarkOrLight(force = false): Promise<void> {
    const isDark = await this.useDarkMode();
    if (!force && isDark === isDarkShown()) return;
    showDark(isDark);
    colourStatusBar();
  }

  async #askSystemTheme(question: "canBeRead" | "isDark"): Promise<boolean> {
    const theme = phone("systemTheme");
    if (!theme) this.#noteMissingTheme();
    try {
      return (await theme?.[question]()) ?? false;
    } catch (error) {
      this.debugLogException("CodeFramework", error, "reading whether the phone is set to dark colours");
      return false;
    }
  }

  #noteMissingTheme() {
    if (!isNativeShell() || this.#missingThemeIsNoted) return;
    this.#missingThemeIsNoted = true;
    this.log("The phone doesn't tell whether it is set to dark colours");
  }

  /** The phone doesn't say when its setting changes. */
  async #followSystemTheme() {
    if (await this.systemDarkmodeAvailable()) this.keepCheckingSystemDarkmodeSetting();
  }

  keepCheckingSystemDarkmodeSetting() {
    void this.updateColorThemeDarkOrLight();
    this.rescheduleTimer("CheckSystemDarkmode", themeCheckMs, () => this.keepCheckingSystemDarkmodeSetting());
  }
}
