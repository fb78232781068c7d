import type { AppAvailability, AppExit, ExternalWindows } from "./apps.js";
import type { Camera } from "./camera.js";
import type { CrashReports } from "./crashReports.js";
import type { DeviceFacts, ImeiReader } from "./device.js";
import type {
  Cutouts,
  FullScreen,
  Orientation,
  SplashScreen,
  StatusBar,
  SystemTheme,
  TextZoom,
} from "./display.js";
import type { FileSystem } from "./files.js";
import type { Keyboard, SoftKeyboard, ViewShrinker } from "./keyboard.js";
import type { KeyStore } from "./keyStore.js";
import type { NativeHttp } from "./nativeHttp.js";
import type { Network } from "./network.js";
import type { LocalNotifications } from "./notices.js";
import type {
  BatteryOptimisation,
  LocationAccess,
  OverlayPermission,
  RuntimePermissions,
} from "./permissions.js";
import type { BackgroundMode, UnlimitedBackground, WakeLock } from "./power.js";
import type { Beeper, SoundPlayer, Vibration } from "./sound.js";

/**
 * Everything that a phone may be able to do for the app, and the whole list of what a native shell publishes.
 * Each function is optional: a device without it, or a browser, simply lacks the entry.
 *
 * To add one: describe it in the module of its family (small, with promises, no callbacks), name it here,
 * and, where a browser can do the same by itself, add its browser form to `phone.ts`.
 */
export interface PhoneFunctions {
  // The device
  device?: DeviceFacts;
  imeiReader?: ImeiReader;
  network?: Network;

  // Data
  files?: FileSystem;
  http?: NativeHttp;
  keyStore?: KeyStore;
  crashReports?: CrashReports;

  // What the driver has allowed
  runtimePermissions?: RuntimePermissions;
  locationAccess?: LocationAccess;
  batteryOptimisation?: BatteryOptimisation;
  overlayPermission?: OverlayPermission;

  // The screen
  fullScreen?: FullScreen;
  cutouts?: Cutouts;
  splashScreen?: SplashScreen;
  statusBar?: StatusBar;
  systemTheme?: SystemTheme;
  textZoom?: TextZoom;
  orientation?: Orientation;
  keyboard?: Keyboard;
  softKeyboard?: SoftKeyboard;
  viewShrinker?: ViewShrinker;

  // Sound and power
  beeper?: Beeper;
  soundPlayer?: SoundPlayer;
  vibration?: Vibration;
  backgroundMode?: BackgroundMode;
  unlimitedBackground?: UnlimitedBackground;
  wakeLock?: WakeLock;

  // Notices, camera and other apps
  localNotifications?: LocalNotifications;
  camera?: Camera;
  externalWindows?: ExternalWindows;
  appAvailability?: AppAvailability;
  appExit?: AppExit;
}
