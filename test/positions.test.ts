import type { BrowserContext, Page } from "playwright-core";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CompanyServer } from "../tools/companyServer";
import { useKeptChromium } from "./chromium";
import { connectTo, driverAt } from "./company/driversApp";
import { trustAll, useWebServer } from "./company/webServer";

const web = useWebServer();
// A remote-controlled browser would say nothing about where it is.
const args = [...trustAll, "--disable-blink-features=AutomationControlled"];
const phone = useKeptChromium({ args, ignoreHTTPSErrors: true, permissions: ["geolocation"] });
const intervalSeconds = 2;
let server: CompanyServer;
let context: BrowserContext;
let page: Page;
const driver = driverAt(() => page);

beforeEach(async () => {
  server = await new CompanyServer().start();
  server.data.CompanySettings.assign({ PositionIntervalMdaInSeconds: intervalSeconds });
});
afterEach(() => server.stop());

async function openApp() {
  context = await phone.start();
  await context.setGeolocation({ latitude: 50, longitude: 4 });
  page = await context.newPage();
  await connectTo(server)(page);
  await page.goto(web.address);
}

/** One position in each interval. */
async function drive(...latitudes: number[]) {
  for (const latitude of latitudes) {
    await context.setGeolocation({ latitude, longitude: 4 });
    await page.waitForFunction((last) => m.Session.Location.LastPosition?.latitude === last, latitude);
    await page.waitForTimeout(intervalSeconds * 1000);
  }
}

const received = () => server.data.Positions.map(({ Lat }) => Lat);

test("a company hears where the vehicle was once and in order, also when the phone dies without a network", async () => {
  await openApp();
  await driver.logIn();
  await driver.tasksShow();
  await vi.waitFor(() => expect(received()).toEqual([50]), 20_000);
  await drive(51, 52);

  await server.stop();
  await drive(53, 54);
  await phone.kill();
  await openApp();
  await driver.tasksShow();
  await page.waitForFunction(() => m.Session.Location.LastPosition);
  await server.start();
  await vi.waitFor(() => expect(received()).toEqual([50, 51, 52, 53, 54, 50]), 60_000);
});
