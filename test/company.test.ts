/*
 * Compares the tables on a driver's device with those of his company: after the first login, after
 * a restart without a network, and after a line that broke in the middle of an update. Each change
 * at the office comes with a higher sequence number, and the number that the device keeps shows
 * how far it has got.
 */
import { expect, test } from "vitest";
import { tableSequence } from "../lib/selftest/backEnd/defaultCompanySettings";
import type { ZQDataSet } from "../lib/selftest/backEnd/ZQDataSet";
import { tablesOfCompany } from "../lib/selftest/companyTables";
import { crashAfter, useDriversDevice } from "./company/driversDevice";

const device = useDriversDevice();

test("after his first login a driver holds every table and task as his company has them", async () => {
  await device.logIn();
  await device.hasSameTables();
  expect(device.server.data.Tasks.Tasks.Items).not.toHaveLength(0);
});

/** The office gives each list another entry and the next number. */
function changeLists(data: ZQDataSet) {
  const { Activities, DialNumbers, Operators, ProblemStates, TaskTypes } = data;
  // Takes the first entry of each list; the others stay as they are.
  for (const [first] of [Activities, DialNumbers, Operators, ProblemStates, TaskTypes]) first!.Name = "New";
  data.Vehicles[0]!.Model = "New";
  Object.assign(data.ColorProfile, { Data: "{}", Sequence: tableSequence + 1 });
  Object.assign(data.CompanySettings, {
    ActivitiesSequence: tableSequence + 1,
    ColorProfileSequence: tableSequence + 1,
    DialNumbersSequence: tableSequence + 1,
    OperatorsSequence: tableSequence + 1,
    ProblemstatusListSequence: tableSequence + 1,
    TaskTypeExListSequence: tableSequence + 1,
    VehicleListSequence: tableSequence + 1,
  });
}

test("a restart without a network keeps every table, and a line that breaks too early lets none miss its change", async () => {
  const { server, page } = device;
  await device.logIn();
  await device.hasSameTables();
  const before = tablesOfCompany(server.data);

  await server.stop();
  changeLists(server.data);
  // Set up before the server starts, or the request could pass unnoticed.
  const crash = crashAfter(server, "RequestActivities");
  await server.start();
  await crash;
  // The server is down again, so what shows now comes from the device.
  await device.restart();
  await page.evaluate(() => driver.showLogos());
  // Logos come a moment after all else.
  await expect
    .poll(() => page.evaluate(() => driver.tables()), { timeout: 20_000 })
    .toEqual({
      ...before,
      settings: expect.stringContaining(`"VehicleListSequence":${tableSequence},`),
    });

  // The device still had the old vehicle number, so the broken update doesn't count as received,
  // and now it catches up.
  await server.start();
  await device.hasSameTables();
});
