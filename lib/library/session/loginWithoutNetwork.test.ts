/*
 * Plays a driver's days against a company held in the test, to check which passwords let him in
 * while his phone has no network. The steps of a test build on each other: every login and logoff
 * changes what the phone has kept for the next one, so their order matters. The clock is faked,
 * and time passes only through `settle`.
 */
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

/**
 * `stop` isn't awaited, as its waits can end only once `settle` moves the clock. Each logoff also
 * checks that neither the password nor anything containing "guess" was left in the stored rows,
 * which covers "guessed" as well.
 */
async function logOff({ session, store }: DriverOnTheRoad) {
  void session.stop();
  await settle(60_000);
  const whoWorksHere = [store.rows(EoUser), store.rows(EoGlobalSettings)];
  expect(JSON.stringify(whoWorksHere)).not.toMatch(new RegExp(`${password}|guess`));
}

/** Whether he can begin to work. */
async function logIn({ session }: DriverOnTheRoad, typed: string, name = userName) {
  void session.start(companyId, name, typed);
  await settle(60_000);
  return session.SessionDataLoaded;
}

/** As `logIn`; he logs off again. */
async function getsIn(driver: DriverOnTheRoad, typed: string, name?: string) {
  const isIn = await logIn(driver, typed, name);
  await logOff(driver);
  return isIn;
}

/** He works for a company that doesn't let the phone remember passwords. */
async function startDay() {
  const driver = await new DriverOnTheRoad(({ CompanySettings }) => {
    CompanySettings.assign({ RememberPassword: RememberPasswordOption.Dont });
  }).startApp();
  await settle(60_000);
  return driver;
}

test("a morning without a network where passwords may not be remembered, with the right password and a wrong one", async () => {
  const driver = await startDay();
  driver.network.isOnline = false;
  await driver.restartApp();
  // Nobody has typed a password since the restart: the session and its tasks come from what the
  // phone has kept.
  expect(driver.session.ConsolidatedTasks.Items).not.toEqual([]);
  await logOff(driver);
  // The calls run from left to right, so the right password must still work after a failed
  // attempt.
  expect([await getsIn(driver, "guess"), await getsIn(driver, password)]).toEqual([false, true]);

  // He leaves the company, and the phone hears of it while a colleague works with it.
  driver.network.isOnline = true;
  const [operator] = driver.company.Operators;
  // The copy keeps his password under her name. Once she has logged in online, the same password
  // opens the phone offline for her but no longer for him.
  driver.company.Operators = [{ ...operator!, LoginName: "anna", OperatorId: 2 }];
  driver.company.CompanySettings.assign({ OperatorsSequence: 7 });
  expect(await getsIn(driver, password, "anna")).toBe(true);
  driver.network.isOnline = false;
  expect([await getsIn(driver, "guess"), await getsIn(driver, password)]).toEqual([false, false]);
  expect(await getsIn(driver, password, "anna")).toBe(true);
});

test("a password that the office has changed holds until the line is back, and what he did by then arrives with the new one", async () => {
  const driver = await startDay();
  const { session, network, company } = driver;
  await logOff(driver);
  network.isOnline = false;
  company.Operators[0]!.Password = "guessed";
  expect(await logIn(driver, password)).toBe(true);
  session.Chat.sendNewChatMessage("Bridge closed");
  network.isOnline = true;
  await settle(120_000);
  // With the line back, the old password ends the session before the message has reached the
  // company.
  expect([session.Started, company.ChatMessages]).toEqual([false, []]);
  expect(await getsIn(driver, "guessed")).toBe(true);
  expect(company.ChatMessages).toMatchObject([{ ChatMessage: "Bridge closed" }]);
  network.isOnline = false;
  expect([await getsIn(driver, password), await getsIn(driver, "guessed")]).toEqual([false, true]);
});
