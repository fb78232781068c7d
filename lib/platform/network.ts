export interface Network {
  /** "none", "unknown", "wifi", "2g", "3g", "4g" or any other kind of connection. */
  readonly type: string;
}

export function browserNetwork(): Network | undefined {
  if (typeof navigator === "undefined" || navigator.onLine === undefined) return undefined;
  const { connection } = navigator as Navigator & { connection?: { type?: string } };
  return { type: connection?.type ?? (navigator.onLine ? "other" : "none") };
}

/** Calls back whenever the device has a network again. The result ends the subscription. */
export const onNetworkReturn = (callback: () => void) => listen(globalThis.window, "online", callback);

/** Calls back whenever the device loses its last network. Where it says nothing, there may be none all the same. */
export const onNetworkLoss = (callback: () => void) => listen(globalThis.window, "offline", callback);

/** Calls back whenever the page comes back to the front. The result ends the subscription. */
export const onPageReturn = (callback: () => void) => onPageChange(false, callback);

/** Calls back whenever another page or app covers this one, or the screen goes dark. */
export const onPageLeave = (callback: () => void) => onPageChange(true, callback);

function onPageChange(isHidden: boolean, callback: () => void): () => void {
  const { document } = globalThis;
  return listen(document, "visibilitychange", () => {
    if (Boolean(document.hidden) === isHidden) callback();
  });
}

function listen(target: EventTarget | undefined, name: string, callback: () => void): () => void {
  const listener = () => callback();
  target?.addEventListener(name, listener);
  return () => target?.removeEventListener(name, listener);
}
