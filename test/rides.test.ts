import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { RidesAskForMileageModeOption } from "../lib/library/session/companySettings/options";
import { CompanyServer } from "../tools/companyServer";
import { useKeptChromium } from "./chromium";
import { connectTo, driverAt } from "./company/driversApp";
import { trustAll, useWebServer } from "./company/webServer";
import { problemsOf } from "./screenCheck";

const web = useWebServer();
const phone = useKeptChromium({ args: trustAll, ignoreHTTPSErrors: true });
let server: CompanyServer;
let page: Page;
const driver = driverAt(() => page);

beforeEach(async () => {
  server = await new CompanyServer().start();
  const { CompanySettings, Operators } = server.data;
  CompanySettings.assign({ RidesAskForMileageMode: RidesAskForMileageModeOption.Always });
  // Whose hours are registered is asked about those first.
  for (const operator of Operators) operator.ActivitiesEnabled = false;
});
afterEach(() => server.stop());

async function openApp() {
  page = await (await phone.start()).newPage();
  await connectTo(server)(page);
  await page.goto(web.address);
}

async function tellMileage(kilometers: string) {
  await page.getByRole("spinbutton", { name: "Mileage?" }).fill(kilometers);
  await page.getByRole("button", { name: "OK", exact: true }).tap();
}

test("a ride that starts without a network and ends with one reaches the office once, though the phone dies in between", async () => {
  await openApp();
  await driver.logIn();
  await driver.tasksShow();
  await page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);

  web.lost = "";
  await server.stop();
  // Not before the app knows where he is.
  await page.waitForFunction(() => m.Session.Rides.startup(1) ?? m.Session.Rides.Started);
  await page.getByText("Mileage?").waitFor();
  expect(await problemsOf(page, "mileage")).toEqual([]);
  await phone.kill();

  await openApp();
  await tellMileage("100200");
  await page.waitForFunction(() => m.Session.DirtyObjectInfo.Rides.CountSendReady);
  await server.start();
  await page.evaluate(() => void m.Session.Rides.stopRide());
  await tellMileage("100300");
  await expect
    .poll(() => server.data.ChangeOfRides, { timeout: 20_000 })
    .toMatchObject([
      { RideId: 1, EventType: 100, MileageKms: 100200 },
      { RideId: 1, EventType: 200, MileageKms: 100300 },
    ]);
});
