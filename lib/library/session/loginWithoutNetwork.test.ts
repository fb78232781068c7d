import { beforeEach, expect, test, vi } from "vitest";
import { settings } from "../../settings";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { RememberPasswordOption } from "./companySettings/options";
import { EoGlobalSettings } from "./globalSettings/EoGlobalSettings";
import { EoUser } from "./user/EoUser";

const { companyId, userName, password } = settings.testDriver;

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

async function logOff({ session, store }: DriverOnTheRoad) {
  void session.stop();
  await settle(60_000);
  const whoWorksHere = [store.rows(EoUser), store.rows(EoGlobalSettings)];
  expect(JSON.stringify(whoWorksHere)).not.toMatch(new RegExp(`${password}|guess`));
}

/** Whether he can begin to work. He logs off again. */
async function getsIn(driver: DriverOnTheRoad, typed: string, name = userName) {
  void driver.session.start(companyId, name, typed);
  await settle(60_000);
  const isIn = driver.session.SessionDataLoaded;
  await logOff(driver);
  return isIn;
}

test("a morning without a network where passwords may not be remembered, with the right password and a wrong one", async () => {
  const driver = await new DriverOnTheRoad(({ CompanySettings }) => {
    CompanySettings.assign({ RememberPassword: RememberPasswordOption.Dont });
  }).startApp();
  await settle(60_000);
  driver.network.isOnline = false;
  await driver.restartApp();
  expect(driver.session.ConsolidatedTasks.Items).not.toEqual([]);
  await logOff(driver);
  expect([await getsIn(driver, "guess"), await getsIn(driver, password)]).toEqual([false, true]);

  // He leaves the company, and the phone hears of it while a colleague works with it.
  driver.network.isOnline = true;
  const [operator] = driver.company.Operators;
  driver.company.Operators = [{ ...operator!, LoginName: "anna", OperatorId: 2 }];
  driver.company.CompanySettings.assign({ OperatorsSequence: 7 });
  expect(await getsIn(driver, password, "anna")).toBe(true);
  driver.network.isOnline = false;
  expect([await getsIn(driver, "guess"), await getsIn(driver, password)]).toEqual([false, false]);
  expect(await getsIn(driver, password, "anna")).toBe(true);
});
