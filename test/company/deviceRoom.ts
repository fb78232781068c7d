import type { Page } from "playwright-core";

const stepBytes = 20_000_000;

/**
 * The room that a device has for the app's data. Ask for it before the page first stores something: the browser looks
 * only now and then how much there is.
 */
export async function limitRoom(page: Page, address: string) {
  const devTools = await page.context().newCDPSession(page);
  const { origin } = new URL(address);
  let quotaSize = 0;
  const limitTo = (quotaSize: number) =>
    devTools.send("Storage.overrideQuotaForOrigin", { origin, quotaSize });
  const make = () => {
    quotaSize += stepBytes;
    return limitTo(quotaSize);
  };
  await make();
  return {
    /** From now on not even a small record finds room. */
    async fill() {
      await page.evaluate(storeUntilFull);
      // Nor does one where the browser has tidied up after a restart.
      await limitTo(1);
    },
    make,
  };
}

export type DeviceRoom = Awaited<ReturnType<typeof limitRoom>>;

async function storeUntilFull() {
  const opening = indexedDB.open("photos");
  opening.onupgradeneeded = () => opening.result.createObjectStore("photos", { autoIncrement: true });
  await new Promise((resolve) => {
    opening.onsuccess = resolve;
  });
  const store = (size: number) =>
    new Promise<boolean>((resolve) => {
      const transaction = opening.result.transaction("photos", "readwrite");
      transaction.objectStore("photos").add(new Blob([new Uint8Array(size)]));
      transaction.oncomplete = () => resolve(true);
      transaction.onabort = () => resolve(false);
    });
  for (let size = 2 ** 20; size >= 1; size /= 4) while (await store(size));
  opening.result.close();
}
