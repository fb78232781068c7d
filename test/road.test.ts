import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { CompanyServer } from "../tools/companyServer";
import { useKeptChromium } from "./chromium";
import { connectTo, driverAt } from "./company/driversApp";
import { recordMessages } from "./company/driversDevice";
import { trustAll, useWebServer } from "./company/webServer";

const web = useWebServer();
const phone = useKeptChromium({ args: trustAll, ignoreHTTPSErrors: true });
let server: CompanyServer;
let page: Page;
const driver = driverAt(() => page);

beforeEach(async () => {
  server = await new CompanyServer().start();
});
afterEach(() => server.stop());

async function openApp() {
  page = await (await phone.start()).newPage();
  await connectTo(server)(page);
  await page.goto(web.address);
}

test("a driver whose phone dies where there is no network finds his stop as he left it, and his company gets it once", async () => {
  await openApp();
  await driver.logIn();
  await driver.tasksShow();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);

  web.lost = "";
  await server.stop();
  await page.evaluate(async () => {
    const { ConsolidatedTasks, Traces } = m.Session;
    await ConsolidatedTasks.acceptConsolidatedTask(1);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
    const stop = ConsolidatedTasks.Current!;
    stop.Storage.Completion.Name = "Noor";
    await stop.persist();
    Traces.addScannedBarcode("BC00000001", 1, 1);
    await Traces.persistSessionData();
  });
  await phone.kill();

  await openApp();
  await driver.tasksShow();
  await page.evaluate(() => m.Session.ConsolidatedTasks.completeCurrentConsolidatedTask());

  const received = recordMessages(server);
  await server.start();
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  const work = received.filter(({ type }) => type === "StorePod" || type === "Traces");
  expect(work.map(({ type }) => type).sort()).toEqual(["StorePod", "Traces"]);
  expect(work).toContainEqual(
    expect.objectContaining({ TaskId: 1, Completion: expect.objectContaining({ Name: "Noor" }) }),
  );
});
