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
