import { browserWindows } from "./apps";
import { browserFiles } from "./browserFiles";
import { browserOrientation, browserTheme } from "./display";
import { browserGeolocation } from "./geolocation";
import { browserNetwork } from "./network";
import type { PhoneFunctions } from "./PhoneFunctions";
import { browserWakeLock } from "./power";
import { browserSoundPlayer, browserVibration } from "./sound";

type BrowserForms = { [Name in keyof PhoneFunctions]: () => PhoneFunctions[Name] | undefined };

const browserForms: BrowserForms = {
  externalWindows: browserWindows,
  files: browserFiles,
  geolocation: browserGeolocation,
  network: browserNetwork,
  orientation: browserOrientation,
  soundPlayer: browserSoundPlayer,
  systemTheme: browserTheme,
  vibration: browserVibration,
  wakeLock: browserWakeLock,
};

/**
 * A function of the phone, or the browser's own form of it; nothing where neither exists.
 * Ask at each use and keep nothing: `phone("statusBar")?.setBackground("#1e1e1e")`.
 */
export function phone<Name extends keyof PhoneFunctions>(name: Name): PhoneFunctions[Name] | undefined {
  return globalThis.nativeShell?.[name] ?? browserForms[name]?.();
}
