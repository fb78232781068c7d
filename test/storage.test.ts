/*
 * Kills, starves and robs a real Chromium to see which scans its database still has at the next
 * start. The module with the queue is built once and served by intercepted requests, so no server
 * is needed. Each test calls it through the global page object, and starts the browser again to
 * read what was really stored, not what was in memory.
 */
import { rm } from "node:fs/promises";
import { setTimeout as delay } from "node:timers/promises";
import { beforeAll, expect, test, vi } from "vitest";
import { buildModule } from "./buildModule";
import { useKeptChromium } from "./chromium";
import type { ScansPage } from "./storage/scans";

/**
 * Both exist only in the browser. The declarations serve the functions that are passed to
 * evaluate.
 */
declare const page: ScansPage;
declare const reportStored: (code: string) => Promise<number>;

const origin = "https://device.test";
const browser = useKeptChromium();
let scripts: Awaited<ReturnType<typeof buildModule>>;

beforeAll(async () => {
  scripts = await buildModule("test/storage/scans.ts");
});

/** Starts the app; a quota is all that it may store. */
async function start(quotaSize?: number) {
  const device = await browser.start();
  await device.route(`${origin}/**`, (route) => {
    const file = scripts.find(({ fileName }) => route.request().url() === `${origin}/${fileName}`);
    const isScript = file?.type === "chunk";
    return route.fulfill({
      contentType: isScript ? "text/javascript" : "text/html",
      body: isScript ? file.code : "",
    });
  });
  const tab = await device.newPage();
  await tab.goto(origin);
  const session = await device.newCDPSession(tab);
  // Comes before the script is added, so that the database is opened under this limit already.
  await session.send("Storage.overrideQuotaForOrigin", { origin, quotaSize });
  await tab.addScriptTag({ type: "module", url: `/${scripts[0].fileName}` });
  // The module sets this global in its last line, after all its awaits, so the queue is loaded by
  // then.
  await tab.waitForFunction(() => "page" in globalThis);
  return tab;
}

test("a browser killed in the middle of its work has every queued change at the next start", async () => {
  const tab = await start();
  const stored: string[] = [];
  await tab.exposeFunction("reportStored", (code: string) => stored.push(code));
  const scanning = tab.evaluate(async () => {
    for (let i = 0; ; i++) {
      await page.scan(`code${i}`);
      void reportStored(`code${i}`);
    }
  });
  // The scanning never ends by itself. It takes part in the race so that its failure shows at
  // once, and not as a timeout.
  await Promise.race([vi.waitUntil(() => stored.length >= 100, { timeout: 20_000 }), scanning]);
  await Promise.all([browser.kill(), scanning.catch(() => {})]);

  const restarted = await start();
  const unsent = await restarted.evaluate(() => page.unsentCodes());
  // The kill may fall between storing a scan and reporting it. With 100 reported and 101 stored,
  // only the first 100 are compared.
  expect(unsent.slice(0, stored.length)).toEqual(stored);
});

test("a browser killed while it writes to several tables finds its database again", async () => {
  for (const code of ["first", "second", "third"]) {
    const tab = await start();
    await tab.evaluate((scanned) => page.scan(scanned), code);
    // The kill makes this call fail, so the failure is caught from the beginning.
    const writing = tab.evaluate(() => page.writeToAllTables()).catch(() => {});
    await delay(300);
    await browser.kill();
    await writing;
  }
  const restarted = await start();
  expect(await restarted.evaluate(() => page.unsentCodes())).toEqual(["first", "second", "third"]);
});

test("a scan whose data the device has lost costs no other one", async () => {
  const tab = await start();
  await tab.evaluate(async () => {
    await page.scan("first");
    // The browser keeps what is this large in a file of its own.
    await page.scan(Array.from({ length: 20_000 }, Math.random).join());
    await page.scan("last");
  });
  await tab.context().close();
  // Only possible once the browser is closed. It takes the large scan's data away and leaves the
  // database's own entry for it.
  await rm(`${browser.folder}/Default/IndexedDB/https_device.test_0.indexeddb.blob`, { recursive: true });
  const restarted = await start();
  await restarted.evaluate(() => page.scan("next"));
  expect(await restarted.evaluate(() => page.unsentCodes())).toEqual(["first", "last", "next"]);
});

test("a full disk gives a clear failure and leaves every older record as it was", async () => {
  const tab = await start(3_000_000);
  const failure = await tab.evaluate(async () => {
    await page.scan("first");
    // The browser compresses what it can.
    const large = Array.from({ length: 300_000 }, Math.random).join();
    // Turns the error into text within the page. Had the scan succeeded, the result would be
    // undefined and the expectation below would fail.
    return page.scan(large).catch(String);
  });
  expect(failure).toContain("There is no room left on this device");
  await tab.context().close();
  const restarted = await start();
  expect(await restarted.evaluate(() => page.unsentCodes())).toEqual(["first"]);
});
