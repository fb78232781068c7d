/** The app's entry: whoever loads this module starts the app. */
import { buildSettings as settingsOfLibrary } from "../lib/base/buildSettings";
import { setKvoUILib } from "../lib/base/kvouiProxy";
import { forgetTestRun } from "../lib/base/testRunState";
import { delayMilliseconds, runAsync } from "../lib/helpers/timers";
import { kvoLibConstructor } from "../lib/library/kvoLibConstructor";
import { uiTxt } from "./base/Translations";
import { buildSettings } from "./buildSettings";
import { setShell } from "./kvoUILib";
import { UILibrary } from "./library/interface/UILibrary";
import { setupOfflineUsage } from "./offlineUsage";
import { offerInAppTests } from "./selftest/offerInAppTests";

Object.assign(settingsOfLibrary, buildSettings);

export const kvoUILib = new UILibrary(kvoLibConstructor("Karvo_Mobile"));
setShell(kvoUILib);
setKvoUILib(kvoUILib);
setupOfflineUsage(kvoUILib);
offerInAppTests(kvoUILib.Session);

// In a task of its own: the page publishes the shell first.
runAsync(null, start, 0);

async function start() {
  // English texts that change under the driver's eyes are better than an app that doesn't start.
  await Promise.race([uiTxt.whenStarted, delayMilliseconds(2000)]);
  // A failure has been logged and shown by then. If it was that of a test run, the next start is the driver's own.
  await kvoUILib.initialize().catch(forgetTestRun);
}
