/** The app's entry: whoever loads this module starts the app. */
import { buildSettings as settingsOfLibrary } from "../lib/base/buildSettings";
import { setKvoUILib } from "../lib/base/kvouiProxy";
import { runAsync } from "../lib/helpers/timers";
import { kvoLibConstructor } from "../lib/library/kvoLibConstructor";
import { buildSettings } from "./buildSettings";
import { setShell } from "./kvoUILib";
import { UILibrary } from "./library/interface/UILibrary";
import { registerTests } from "./library/notBuiltYet";
import { setupOfflineUsage } from "./offlineUsage";

Object.assign(settingsOfLibrary, buildSettings);

export const kvoUILib = new UILibrary(kvoLibConstructor("Karvo_Mobile"));
setShell(kvoUILib);
setKvoUILib(kvoUILib);
setupOfflineUsage(kvoUILib.Session);

// The page publishes the shell first.
runAsync(null, start, 300);

async function start() {
  registerTests();
  // A failure has been logged and shown by then.
  await kvoUILib.initialize().catch(() => {});
}
