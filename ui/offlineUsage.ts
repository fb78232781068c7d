import { globalObject } from "../lib/helpers/context";
import { canUseServiceWorker } from "../lib/helpers/platform";
import { runAsync } from "../lib/helpers/timers";
import type { SessionController } from "../lib/library/session/SessionController";
import { phone } from "../lib/platform/phone";

/** Lets the web app keep its files on the device; the other pages do without. */
export function setupOfflineUsage(session: SessionController) {
  if (!globalObject.isPWA || !canUseServiceWorker()) return;
  window.addEventListener("beforeinstallprompt", offerInstallation);
  // Only when a new worker has taken over: one whose installation failed would make the page load for ever.
  navigator.serviceWorker.addEventListener("controllerchange", () => reloadBetweenSessions(session));
  // Without a worker the app works as well, from the network.
  navigator.serviceWorker.register("serviceWorker.js", { scope: "./" }).catch(() => {});
  phone("wakeLock")
    ?.acquire()
    .catch(() => {});
}

/** Most browsers only let the driver himself ask for it. */
function offerInstallation(offer: Event & { prompt?: () => unknown }) {
  offer.preventDefault();
  runAsync(null, () => offer.prompt?.());
}

/** A driver who is logged in would lose what he has typed, and his session with it. */
function reloadBetweenSessions(session: SessionController) {
  if (session.Started) session.OnStopped.once(null, () => reloadBetweenSessions(session));
  else runAsync(null, () => (session.Started ? reloadBetweenSessions(session) : location.reload()), 1000);
}
