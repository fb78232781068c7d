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
  network.passFrame = (frame) => frame.replace(/("(Operators|PackingList)":{[^[]*"Items":)\[.*?\]/g, "$1[]");
  network.cut();
  await driver.worksAtStop("loading", 10);
  await driver.restartApp();
  await driver.does("driving", 5);
  expect(driver.hours.slice(1)).toEqual(driver.ownHours);
  const [completed] = company.Tasks.Tasks.Items;
  expect(completed?.PackageTransactions.Items).toMatchObject([{ PackingId: 3, TransferIn: 10 }]);

  network.passFrame = (frame) => frame;
  company.PackingList.pop();
  network.cut();
  await settle(20_000);
  expect(driver.session.Packing.PackingList).toHaveLength(company.PackingList.length);
});

test.each([
  ["", 0],
  [", though his phone sleeps for an hour and finds no line then", 60],
])(
  "an office that switches his hours off for two minutes, while he is asked what he does, gets all of them%s",
  async (_, asleepMinutes) => {
    const driver = await new DriverAtWork().startApp();
    const { company, network, session } = driver;
    await driver.does("driving", 10);
    driver.answersAfterMs = 20 * 60_000;
    await driver.does("pause", 5);
    const [operator] = company.Operators;
    Object.assign(operator ?? {}, { ActivitiesEnabled: false });
    network.cut();
    await driver.goesOn(2);
    expect(session.OperatorSettings.Item.ActivitiesEnabled).toBe(false);
    Object.assign(operator ?? {}, { ActivitiesEnabled: true });
    network.isOnline = asleepMinutes === 0;
    network.cut();
    driver.isAppAsleep = true;
    await driver.goesOn(asleepMinutes);
    driver.isAppAsleep = false;
    await driver.goesOn(9);
    network.isOnline = true;
    await driver.goesOn(15);
    expect(driver.hours.slice(1)).toEqual(driver.ownHours);
  },
);
