import { browserWindows } from "./apps.js";
import { browserFiles } from "./browserFiles.js";
import { browserOrientation } from "./display.js";
import { browserNetwork } from "./network.js";
import type { PhoneFunctions } from "./PhoneFunctions.js";
import { browserWakeLock } from "./power.js";
import { browserVibration } from "./sound.js";

type BrowserForms = { [Name in keyof PhoneFunctions]: () => PhoneFunctions[Name] | undefined };

const browserForms: BrowserForms = {
  externalWindows: browserWindows,
  files: browserFiles,
  network: browserNetwork,
  orientation: browserOrientation,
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
