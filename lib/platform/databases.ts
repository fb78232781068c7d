/** The browser's object databases, also after they were lost. */

/** The browser gives this page no database any more, whichever way it is asked. */
export class DatabasesLostError extends Error {}

/** Of a hidden frame; nothing as long as the page's own way to them holds. */
let renewed: { readonly frame: HTMLIFrameElement; readonly databases: IDBFactory } | undefined;
/** What was asked through it may still be answered. */
let frameBefore: HTMLIFrameElement | undefined;

export function openDatabase(
  name: string,
  version?: number,
  upgrade?: (database: IDBDatabase, transaction: IDBTransaction) => void,
): Promise<IDBDatabase> {
  return whateverIsLost((databases) => {
    const request = databases.open(name, version);
    request.onupgradeneeded = () => upgrade?.(request.result, request.transaction as IDBTransaction);
    return request;
  });
}

export async function deleteDatabase(name: string): Promise<void> {
  await whateverIsLost((databases) => databases.deleteDatabase(name));
}

export function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/**
 * iOS ends the process that keeps the databases, mostly while the app is in the background. The page gets at none of them
 * any more until it is loaded anew, and what the driver has just entered is in its memory only. A new frame gets at them.
 */
async function whateverIsLost<T>(ask: (databases: IDBFactory) => IDBRequest<T>): Promise<T> {
  const asked = renewed;
  try {
    return await answerOf(ask(asked?.databases ?? indexedDB));
  } catch (error) {
    if (!mayBeLost(error)) throw error;
    // Somebody else may have met it first.
    if (renewed === asked) renewed = renew();
  }
  try {
    return await answerOf(ask(renewed?.databases ?? indexedDB));
  } catch (error) {
    throw mayBeLost(error) ? new DatabasesLostError(String(error)) : error;
  }
}

/** A damaged database fails with this name as well, but then a new frame doesn't get at it either. */
const mayBeLost = (error: unknown) => (error as Error | undefined)?.name === "UnknownError";

function renew() {
  frameBefore?.remove();
  frameBefore = renewed?.frame;
  const frame = document.createElement("iframe");
  frame.hidden = true;
  document.documentElement.append(frame);
  const inFrame = frame.contentWindow as Window & typeof globalThis;
  // Its errors and bytes are taken for those of this page, whoever gets them.
  for (const type of ["DOMException", "Uint8Array"] as const) {
    Object.setPrototypeOf(inFrame[type].prototype, globalThis[type].prototype);
  }
  return { frame, databases: inFrame.indexedDB };
}
