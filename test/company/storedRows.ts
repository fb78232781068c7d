import { isDeepStrictEqual } from "node:util";
import type { Page } from "playwright-core";
import { vi } from "vitest";
import type { EoTask } from "../../lib/library/tasks/records/EoTask";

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

/** Waits until the device keeps something like this: from then on the phone may die. */
export const isStored = (page: Page, text: RegExp) =>
  until(`${text} is stored`, async () => text.test(JSON.stringify(await storedRows(page))));

/** Waits until the device keeps all that the driver has written down at his stop about packaging. */
export const packagingIsStored = (page: Page) =>
  until("The packaging is stored", async () => {
    const entered = await page.evaluate(() =>
      m.Session.ConsolidatedTasks.CurrentStarted?.Tasks.map((task) => task.PackageTransactions.toJSON()),
    );
    const rows = (await storedRows(page))["Karvo_Mobile.EoTask"] as EoTask[];
    const isKept = (transactions: string) =>
      rows.some(({ Storage }) => isDeepStrictEqual(Storage.PackageTransactions, JSON.parse(transactions)));
    return entered?.every(isKept) ?? false;
  });

const until = (what: string, isSo: () => Promise<boolean>) =>
  vi.waitFor(
    async () => {
      if (!(await isSo())) throw new Error(`${what}: not so far`);
    },
    { timeout: 20_000 },
  );
