import { beforeEach, describe, expect, test } from "vitest";
import { type EoQVStorePod, StorePodTaskState } from "../lib/library/tasks/EoQVStorePod";
import { useDriversApp } from "./company/driversApp";
import { useDriversDevice } from "./company/driversDevice";

describe("a driver", () => {
  const device = useDriversDevice();

  beforeEach(async () => {
    await device.logIn();
    await device.hasSameTables();
    await device.room.fill();
  });

  async function work(taskId: number, Name: string) {
    await device.page.evaluate((id) => driver.begin(id), taskId);
    await device.page.evaluate((form) => driver.enter({ form, scan: "BC00000001" }).catch(() => {}), {
      Name,
    });
    await device.page.evaluate(() => driver.complete());
  }

  const completed = () =>
    device
      .received<EoQVStorePod>("StorePod")
      .filter(({ TaskStateId }) => TaskStateId === StorePodTaskState.Completed)
      .map(({ TaskId, Completion }) => [TaskId, Completion?.Name]);

  const hasCompleted = (...taskIds: number[]) =>
    device.page.waitForFunction(
      (ids) =>
        `${driver.session.Tasks.Items.filter((task) => task.IsCompleted).map(({ TaskId }) => TaskId)}` ===
        ids,
      `${taskIds}`,
    );

  test("works on a full device as on any other, also after a restart", async () => {
    await work(1, "Noor");
    await device.allIsSent();
    await device.restart();
    await hasCompleted(1);
    await work(2, "Mies");
    await device.allIsSent();
    await device.room.make();
    await device.restart();
    await hasCompleted(1, 2);
    expect(completed()).toEqual([
      [1, "Noor"],
      [2, "Mies"],
    ]);
  });

  test("has what a full device could not store stored as soon as there is room, and sent once after a restart", async () => {
    await device.server.stop();
    await work(1, "Noor");
    await work(2, "Mies");
    expect(await device.page.evaluate(() => driver.session.hasUnstoredWork)).toBe(true);
    await device.room.make();
    await device.page.waitForFunction(() => !driver.session.hasUnstoredWork);
    await device.restart();
    await hasCompleted(1, 2);
    await device.server.start();
    await device.allIsSent();
    expect(completed()).toEqual([
      [1, "Noor"],
      [2, "Mies"],
    ]);
  });
});

describe("the app", () => {
  const device = useDriversApp();

  test("asks the driver to make room, and shows him his tasks after a restart too", async () => {
    const notice = "There is no room left on this device";
    await device.logIn();
    await device.page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
    await device.room.fill();
    await device.page.evaluate(() => m.Session.ConsolidatedTasks.acceptConsolidatedTask(1));
    await device.reads(notice);
    await device.tap("btnNotification2");
    await device.page.reload();
    await device.tasksShow();
    await device.reads(notice);
    expect(await device.page.evaluate(() => m.Session.ConsolidatedTasks.Items.length)).toBeGreaterThan(0);
  });
});
