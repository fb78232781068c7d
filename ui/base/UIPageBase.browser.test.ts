/*
 * Finishes a stop in the app and records which pages get drawn and how often the list of tasks is
 * built.
 */
import { expect, test, vi } from "vitest";
import { driverAtStop } from "../testing/driverAtStop";
import { useFakeTime } from "../testing/openShell";

useFakeTime();

test("finishing a stop draws the list once, and no page that is hidden", async () => {
  const driver = await driverAtStop();
  await driver.receive({ TaskId: 1 }, { TaskId: 2, Address: { City: "Delft", Street: "B" } });
  await driver.open(1);
  await driver.goOn();
  await driver.goOn();
  const drawn: string[] = [];
  for (const page of driver.shell.AllPages) {
    // Kept before the spy takes its place, or the wrapper would call itself.
    const { setupPage } = page;
    vi.spyOn(page, "setupPage").mockImplementation((...how) => {
      const isDrawn = setupPage.apply(page, how);
      // A hidden page may be asked too; it answers false and doesn't count.
      if (isDrawn) drawn.push(page.PageName);
      return isDrawn;
    });
  }
  const drawList = vi.spyOn(driver.shell.PageTasks, "generateTasksList");
  await driver.goOn();
  expect([driver.shell.CurrentPage, drawn]).toEqual(["tasks", ["tasks"]]);
  expect(drawList).toHaveBeenCalledOnce();
});
