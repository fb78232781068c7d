/** Key/value texts that survive restarts. Absent where the browser has none or keeps the page from it. */
export const localStore = (): Storage | undefined => find(() => globalThis.localStorage);

/** Key/value texts that survive reloads of the page and end with its window. */
export const sessionStore = (): Storage | undefined => find(() => globalThis.sessionStorage);

/** Only for what the next start of the app can do without: a full device has no room for it, and nobody hears of that. */
export function keepText(key: string, text: string, store = localStore()) {
  try {
    store?.setItem(key, text);
  } catch {}
}

function find(storage: () => Storage | undefined) {
  try {
    return storage() ?? undefined;
  } catch {
    return undefined; // Merely asking for it fails where the driver has blocked it.
  }
}

/** Whether the browser refused to store something because the device has no room for it. */
export const isFullDevice = (error: unknown): boolean =>
  error instanceof DOMException && error.name === "QuotaExceededError";
