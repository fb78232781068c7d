import { type Browser, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { tablesOfCompany } from "../lib/testing/companyTables";
import { findChromium } from "../tools/chromium.js";
import { CompanyServer } from "../tools/companyServer";
import type { DriversPage, Entries } from "./company/driver";
import { servePage } from "./company/servePage";

declare const driver: DriversPage;

const server = new CompanyServer();
let host: Awaited<ReturnType<typeof servePage>>;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  await server.start();
  host = await servePage("test/company/driver.ts");
  browser = await chromium.launch({ executablePath: findChromium() });
  page = await browser.newPage();
  await page.clock.install();
  await page.goto(host.address);
  await page.waitForFunction(() => "driver" in globalThis);
  void hurry();
}, 30_000);

afterAll(async () => {
  await browser.close();
  await server.stop();
  host.close();
});

/** The driver's clock runs about ten times as fast as the server's, so that nobody has to wait for his pauses. */
async function hurry() {
  while (!page.isClosed()) {
    await page.clock.runFor(50).catch(() => {});
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}

async function expectSameTables() {
  const compare = async () =>
    expect(await page.evaluate(() => driver.tables())).toEqual(tablesOfCompany(server.data));
  await vi.waitFor(compare, { timeout: 20_000, interval: 100 });
}

/** The server takes in the message that holds this text, and dies before it can say so. */
function crashAfter(text: string) {
  return new Promise<void>((resolve) => {
    const serve = server.serve;
    server.serve = async (url, body) => {
      const answer = await serve(url, body);
      if (!String(body).includes(text)) return answer;
      server.serve = serve;
      resolve(server.stop());
      throw "crashed";
    };
  });
}

test("within 25 s of his first login a driver holds every table and task as his company has them", async () => {
  const begin = await page.evaluate(() => Date.now());
  await page.evaluate((address) => driver.logIn(address), `localhost:${server.port}`);
  await expectSameTables();
  expect(await page.evaluate((then) => Date.now() - then, begin)).toBeLessThan(25_000);
  expect(server.data.Tasks.Tasks.Items).toHaveLength(26);
});

test("a ride reaches the company as it was worked, each thing once, although the server dies in the middle", async () => {
  const names = ["Noor", "Mies", "Siem", "Siem", "Fenna"];
  const work = (taskId: number, entries: Omit<Entries, "form"> = {}) => {
    const form = { Name: names[taskId - 1] as string, Comment: "At the back", ReferenceOur: "Ref. A12" };
    return page.evaluate(([id, input]) => driver.workThrough(id, input), [
      taskId,
      { form, ...entries },
    ] as const);
  };
  await work(1);
  const crash = crashAfter("EXTRA-1");
  await work(2, { extra: "EXTRA-1" });
  await crash;
  await page.clock.runFor(60_000);
  await work(3);
  await work(4, { extra: "EXTRA-2" });
  await server.start();
  await work(5, { good: { Parts: 3 } });
  await page.waitForFunction(() => driver.isAllSent());

  const tasks = names.map((_, i) => server.data.lookupTask(i + 1));
  expect(tasks.map((task) => task?.Completion.Name)).toEqual(names);
  for (const task of tasks) {
    expect(task).toMatchObject({ ReferenceOur: "Ref. A12", Completion: { Comment: "At the back" } });
  }
  expect(tasks[4]?.Goods.Items[0]?.Parts).toBe(3);
  const barcodes = tasks.flatMap((task) => task?.Goods.Items.map((good) => good.Barcode));
  expect(barcodes.filter((barcode) => barcode?.startsWith("EXTRA"))).toEqual(["EXTRA-1", "EXTRA-2"]);
  await expectSameTables();
});
