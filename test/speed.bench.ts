/** How long a driver waits until his stops show, with a company that answers at once. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, bench, describe, inject } from "vitest";
import { CompanyServer } from "../tools/companyServer";
import { useChromium } from "./chromium";
import { connectTo, driverAt } from "./company/driversApp";

const browser = useChromium();
let server: CompanyServer;

beforeAll(async () => {
  server = await new CompanyServer().start();
  for (const operator of server.data.Operators) operator.ActivitiesEnabled = false;
});
afterAll(() => server.stop());

/** On a new device, where the login page shows and all scripts are there. */
async function openApp(slowerBy: number) {
  const options = { ignoreHTTPSErrors: true, baseURL: inject("address") };
  const { page } = await browser.open("uiFF", connectTo(server), options);
  await page.locator("#pnLogin").waitFor();
  await page.evaluate(() => m.openPages());
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: slowerBy });
  return page;
}

const stopsShow = (page: Page) => page.locator("#tasks.visible .taskContent").first().waitFor();

async function openAtWork(slowerBy: number) {
  const page = await openApp(slowerBy);
  await driverAt(() => page).logIn();
  await stopsShow(page);
  // The app has fetched and stored all that comes behind the list.
  await page.waitForTimeout(8000);
  return page;
}

const iterations = 5;
const options = { iterations, warmupIterations: 0, warmupTime: 0, time: 0 };

describe.each([
  ["a fast machine", 1],
  ["a phone four times slower", 4],
])("until the stops show, on %s", (_, slowerBy) => {
  let atWork: Page;
  bench(
    "opened again in the middle of the day",
    async () => {
      await atWork.reload({ waitUntil: "commit" });
      await stopsShow(atWork);
    },
    {
      ...options,
      setup: async () => {
        atWork = await openAtWork(slowerBy);
      },
      teardown: () => atWork.context().close(),
    },
  );

  let phones: Page[] = [];
  bench(
    "the first login",
    async () => {
      const page = phones.shift() as Page;
      await driverAt(() => page).logIn();
      await stopsShow(page);
      await page.context().close();
    },
    {
      ...options,
      setup: async () => {
        phones = await Promise.all(Array.from({ length: iterations }, () => openApp(slowerBy)));
      },
    },
  );
});
