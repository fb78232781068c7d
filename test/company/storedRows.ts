import type { Page } from "playwright-core";
import { expect } from "vitest";

/** Everything that the device keeps for the app. */
export const storedRows = (page: Page) =>
  page.evaluate(async () => {
    const ask = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const rows: Record<string, unknown> = { ...localStorage };
    for (const { name = "" } of await indexedDB.databases()) {
      const database = await ask(indexedDB.open(name));
      for (const table of database.objectStoreNames) {
        rows[`${name}.${table}`] = await ask(database.transaction(table).objectStore(table).getAll());
      }
      database.close();
    }
    return rows;
  });

/** Waits until the device keeps it: from then on the phone may die. */
export const isStored = (page: Page, what: string | RegExp) =>
  expect.poll(async () => JSON.stringify(await storedRows(page)), { timeout: 20_000 }).toMatch(what);
