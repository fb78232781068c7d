import type { AppAvailability, AppExit, ExternalWindows } from "./apps";
import type { BarcodeLineScanner, BarcodeViewScanner, BuiltInReaderService } from "./barcodeScanners";
import type { Camera } from "./camera";
import type { CrashReports } from "./crashReports";
import type { DeviceFacts, ImeiReader } from "./device";
import type {
  Cutouts,
  FullScreen,
  Orientation,
  SplashScreen,
  StatusBar,
  SystemTheme,
  TextZoom,
} from "./display";
import type { DocumentScanKit, DocumentScanner } from "./documentScanners";
import type { FileSystem } from "./files";
import type { Geolocation } from "./geolocation";
import type { Keyboard, SoftKeyboard, ViewShrinker } from "./keyboard";
import type { KeyStore } from "./keyStore";
import type { NativeHttp } from "./nativeHttp";
import type { Geocoder, NavigationLauncher } from "./navigation";
import type { Network } from "./network";
import type { LocalNotifications } from "./notices";
import type {
  BatteryOptimisation,
  LocationAccess,
  OverlayPermission,
  RuntimePermissions,
} from "./permissions";
import type { BackgroundMode, UnlimitedBackground, WakeLock } from "./power";
import type { PushMessaging } from "./pushMessaging";
import type { SigningService } from "./signing";
import type { Beeper, SoundPlayer, Vibration } from "./sound";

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
  geolocation?: Geolocation;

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

  // Camera and scanners
  camera?: Camera;
  documentScanner?: DocumentScanner;
  documentScanKit?: DocumentScanKit;
  barcodeLineScanner?: BarcodeLineScanner;
  barcodeViewScanner?: BarcodeViewScanner;
  builtInReader?: BuiltInReaderService;

  // Notices and other apps
  localNotifications?: LocalNotifications;
  pushMessaging?: PushMessaging;
  externalWindows?: ExternalWindows;
  appAvailability?: AppAvailability;
  appExit?: AppExit;
  navigationLauncher?: NavigationLauncher;
  geocoder?: Geocoder;
  signingService?: SigningService;
}
