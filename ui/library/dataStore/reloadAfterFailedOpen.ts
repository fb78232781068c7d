import { globalObject } from "../../../lib/helpers/context";
import { sessionStore } from "../../../lib/platform/storage";

const counter = "LocalObjectStore_Reloads";
const maxReloadsInARow = 3;

/** Counts from here on again: the database is open. */
export function forgetReloads() {
  sessionStore()?.removeItem(counter);
}

/**
 * A new page often gets a database open that this one can't. Its address carries the reason, which the next
 * start reports. Nothing once it has been tried often enough: the driver must be told instead.
 */
export function addressOfReload(error: unknown): string | undefined {
  const store = sessionStore();
  const reloads = Number(store?.getItem(counter));
  // Without a count the page might reload for ever.
  if (!store || reloads >= maxReloadsInARow) return undefined;
  store.setItem(counter, String(reloads + 1));
  return `${location.pathname}?${encodeURIComponent(String(globalObject.lastWSError ?? error))}`;
}
