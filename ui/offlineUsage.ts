import { globalObject } from "../lib/helpers/context";
import { canUseServiceWorker } from "../lib/helpers/platform";
import { phone } from "../lib/platform/phone";
import type { UILibrary } from "./library/interface/UILibrary";

/** Lets the web app keep its files on the device; the other pages do without. */
export function setupOfflineUsage(shell: UILibrary) {
  if (!globalObject.isPWA || !canUseServiceWorker()) return;
  // Without a worker the app works as well, from the network.
  void startWorker(shell).catch(() => {});
  phone("wakeLock")
    ?.acquire()
    .catch(() => {});
}

/** A new worker waits as long as pages of another build are open: theirs are the files that it would clear away. */
async function startWorker(shell: UILibrary) {
  const registration = await navigator.serviceWorker.register("serviceWorker.js", { scope: "./" });
  // From here on no other window is at work.
  if (!shell.Session.Initialized) await shell.Session.OnInitialized.next();
  // A worker that is asked for a script while another takes its place keeps that one waiting until the next start.
  await shell.openPages();
  registration.waiting?.postMessage(import.meta.url);
}
