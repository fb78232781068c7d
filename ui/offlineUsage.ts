import { globalObject } from "../lib/helpers/context";
import { canUseServiceWorker } from "../lib/helpers/platform";
import type { SessionController } from "../lib/library/session/SessionController";
import { phone } from "../lib/platform/phone";

/** Lets the web app keep its files on the device; the other pages do without. */
export function setupOfflineUsage(session: SessionController) {
  if (!globalObject.isPWA || !canUseServiceWorker()) return;
  // Without a worker the app works as well, from the network.
  void startWorker(session).catch(() => {});
  phone("wakeLock")
    ?.acquire()
    .catch(() => {});
}

/** A new worker waits as long as pages of another build are open: theirs are the files that it would clear away. */
async function startWorker(session: SessionController) {
  const registration = await navigator.serviceWorker.register("serviceWorker.js", { scope: "./" });
  // From here on no other window is at work.
  if (!session.Initialized) await session.OnInitialized.next();
  registration.waiting?.postMessage(import.meta.url);
}
