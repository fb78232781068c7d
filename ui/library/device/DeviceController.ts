import { isAndroid, isNativeShell } from "../../../lib/helpers/platform";
import { DarkMode } from "../../../lib/library/session/user/DarkMode";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { onPendingCameraResult } from "../../../lib/platform/nativeShell";
import { phone } from "../../../lib/platform/phone";
import { localStore } from "../../../lib/platform/storage";
import { UIControllerBase } from "../../base/UIControllerBase";
import { kvoUILib } from "../../kvoUILib";
import * as later from "../notBuiltYet";
import { __disableBackgroundServices, __enableBackgroundServices } from "./backgroundServices";
import { storePendingPicture } from "./pendingPicture";
import { detectInsetsAndroid, trySetImmersiveMode } from "./screenArea";
import { colourStatusBar, isDarkShown, showDark } from "./theme";

const darkModeKey = "darkMode";
const themeCheckMs = 10_000;

/** What the interface asks of the phone. Where the phone lacks a function, or in a browser, nothing happens. */
export class DeviceController extends UIControllerBase<"DeviceController"> {
  /** A scanner is open in front of the app. */
  readonly ScanningBarcodeInProgress: boolean = false;
  #missingThemeIsNoted = false;

  override async initialize(): Promise<void> {
    if (!isNativeShell()) return super.initialize();
    // Nothing but the app shows while it starts. A phone that gives no answer must not keep it from starting.
    const isImmersive = trySetImmersiveMode(this, true);
    detectInsetsAndroid();
    this.Session.OnStarted.subscribeToEvent(this, () => __enableBackgroundServices(this));
    this.Session.OnStopped.subscribeToEvent(this, () => __disableBackgroundServices(this));
    this.Session.OnApplicationResume.subscribeToEvent(this, () => this.updateColorThemeDarkOrLight());
    kvoUILib.OnInitialized.once(this, () => this.#followSystemTheme());
    await super.initialize();
    void isImmersive.then(() => trySetImmersiveMode(this, false));
    void this.updateColorThemeDarkOrLight(true);
    onPendingCameraResult((fileAddress) => storePendingPicture(this, fileAddress));
  }

  hideSplash() {
    phone("splashScreen")?.hide();
  }

  async showApplicationInForeground(): Promise<void> {
    if (kvoUILib.ApplicationPaused) await this.Session.BackgroundService.showApplicationInForeground();
  }

  async checkAndroidAppAvailability(appId: string): Promise<boolean> {
    return (isAndroid() && (await phone("appAvailability")?.isInstalled(appId))) || false;
  }

  /** The barcode that the driver scans with the camera; none where there is no such scanner, or when he cancels. */
  async scanBarcode(): Promise<Barcode | null> {
    return later.scanBarcode();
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
    else localStore()?.setItem(darkModeKey, darkMode);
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
    this.rescheduleTimer("CheckSystemDarkmode", false, themeCheckMs, () =>
      this.keepCheckingSystemDarkmodeSetting(),
    );
  }
}
