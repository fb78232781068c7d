/*
 * Plays whole working days of a driver against a company whose office sends wrong or incomplete
 * data for a while, and checks that his hours and packaging survive it. `DriverAtWork` lets the
 * app, the network and the driver act on a fake clock. A test changes the company's data, cuts the
 * line so that the app connects anew, and compares `driver.hours` with `driver.ownHours`, what he
 * really did.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DriverAtWork } from "../testing/driverAtWork";
import { settle } from "../testing/memorySession";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 0, 4, 8) });
  for (const method of ["log", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("an office that lists neither drivers nor packings for a while costs nobody his hours or his packaging", async () => {
  const driver = await new DriverAtWork().startApp();
  const { company, network } = driver;
  await driver.does("driving", 5);
  // Empties the `Items` of both lists in each frame. The match ends at the first closing bracket,
  // so it relies on entries without arrays of their own.
  network.passFrame = (frame) => frame.replace(/("(Operators|PackingList)":{[^[]*"Items":)\[.*?\]/g, "$1[]");
  network.cut();
  await driver.worksAtStop("loading", 10);
  await driver.restartApp();
  await driver.does("driving", 5);
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
  const [completed] = company.Tasks.Tasks.Items;
  expect(completed?.PackageTransactions.Items).toMatchObject([{ PackingId: 3, TransferIn: 10 }]);

  network.passFrame = (frame) => frame;
  // The shortened list has content and therefore counts without delay.
  company.PackingList.pop();
  network.cut();
  await settle(20_000);
  expect(driver.session.Packing.PackingList).toHaveLength(company.PackingList.length);
});

/** A company that follows no vehicles wants positions only while there are hours. */
async function driverOnBreak() {
  const settings = { PositionIntervalMdaInSeconds: 0, PositionOfCompletion: 0 };
  const driver = new DriverAtWork(({ CompanySettings }) => Object.assign(CompanySettings, settings));
  await driver.startApp();
  const switchHours = (ActivitiesEnabled: boolean) => {
    for (const operator of driver.company.Operators) Object.assign(operator, { ActivitiesEnabled });
    driver.network.cut();
  };
  await driver.does("driving", 10);
  // He takes 20 minutes to answer, so the app's question is still open while the hours go off and
  // on again.
  driver.answersAfterMs = 20 * 60_000;
  await driver.does("pause", 5);
  return { driver, switchHours };
}

test.each([
  ["", 0],
  [", though his phone sleeps for an hour and finds no line then", 60],
])(
  "an office that switches his hours off for some minutes, while he is asked what he does, gets all of them%s",
  async (_, asleepMinutes) => {
    const { driver, switchHours } = await driverOnBreak();
    switchHours(false);
    await driver.goesOn(2);
    await driver.does("driving", 6);
    // In the second case the line is gone before the hours return, so the app can't hear of that
    // until long after the ten minutes.
    driver.network.isOnline = asleepMinutes === 0;
    switchHours(true);
    await driver.does("pause", 4);
    driver.isAppAsleep = true;
    await driver.goesOn(asleepMinutes);
    driver.isAppAsleep = false;
    await driver.goesOn(9);
    driver.network.isOnline = true;
    // Longer than his 20 minutes, so that the open question gets its answer.
    await driver.goesOn(25);
    expect(driver.hours.slice(1)).toEqual(driver.ownHours);
  },
);

test("hours that the office has switched off end after ten minutes, also where the app starts anew meanwhile", async () => {
  const { driver, switchHours } = await driverOnBreak();
  switchHours(false);
  await driver.goesOn(6);
  await driver.restartApp();
  // Six and three minutes make nine, so the hours still run; three more make twelve, and they end.
  // A count that began anew at each start would be at three only.
  await driver.goesOn(3);
  expect(driver.session.ActivityEngine.Started).toBe(true);
  await driver.restartApp();
  await driver.goesOn(3);
  expect(driver.session.ActivityEngine.Started).toBe(false);
});

test("hours that he hasn't begun yet are off at once", async () => {
  const driver = new DriverAtWork();
  // He leaves the question about his shift unanswered, so there are no hours to protect and no ten
  // minutes to wait.
  driver.ignored.add("shift");
  await driver.startApp();
  for (const operator of driver.company.Operators) operator.ActivitiesEnabled = false;
  driver.network.cut();
  await driver.goesOn(1);
  expect(driver.session.ActivityEngine.Started).toBe(false);
});
