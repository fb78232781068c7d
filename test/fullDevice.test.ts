/*
 * Checks that a driver's work survives a device without room. The first group calls the driver
 * object in the page and compares what the company's server received, the second looks at the
 * app's own screens. Work that can't be stored is refused with an error yet stays in the session
 * as unstored, until there is room again; only then may a test restart the device.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { type EoQVStorePod, StorePodTaskState } from "../lib/library/tasks/records/EoQVStorePod";
import { useDriversApp } from "./company/driversApp";
import { useDriversDevice } from "./company/driversDevice";

describe("a driver", () => {
  const device = useDriversDevice();

  // Login and tables come before the room is filled, so that each test of this group starts with a
  // complete session on a full device.
  beforeEach(async () => {
    await device.logIn();
    await device.hasSameTables();
    await device.room.fill();
  });

  const begin = (taskId: number) => device.page.evaluate((id) => driver.begin(id), taskId);
  const complete = () => device.page.evaluate(() => driver.complete());
  /** Settles as the store answers. */
  const enter = (Name: string) =>
    device.page.evaluate((form) => driver.enter({ form, scan: "BC00000001" }), { Name });

  // Yields one pair for each message of a completed task, so a completion that was sent twice
  // would show as two pairs.
  const completions = () =>
    device
      .received<EoQVStorePod>("StorePod")
      .filter(({ TaskStateId }) => TaskStateId === StorePodTaskState.Completed)
      .map(({ TaskId, Completion }) => [TaskId, Completion?.Name]);

  test("scans at his stop on a full device, and completes it there: the company has both, once", async () => {
    await begin(1);
    await expect(enter("Noor")).rejects.toThrow("no room");
    await complete();
    await device.allIsSent();
    // The scan has reached the company although the device could not store it.
    expect(device.received("Traces")).toHaveLength(1);
    await device.room.make();
    await device.page.waitForFunction(() => !driver.session.hasUnstoredWork);
    await device.restart();
    await device.allIsSent();
    expect(completions()).toEqual([[1, "Noor"]]);
  });

  test("hears that his picture is not stored, and can take it again once there is room", async () => {
    await begin(1);
    const add = () =>
      device.page.evaluate(async () => {
        await driver.session.Pictures.addPicture(1, new Blob(["a photo"]));
        return driver.session.Pictures.Items.length;
      });
    await expect(add()).rejects.toThrow("no room");
    await device.room.make();
    // A count of 1 also shows that the refused picture left no entry behind.
    expect(await add()).toBe(1);
  });

  test("loses nothing that a full device stored later, and nothing is sent twice", async () => {
    await device.server.stop();
    await begin(1);
    await expect(enter("Noor")).rejects.toThrow("no room");
    expect(await device.page.evaluate(() => driver.session.hasUnstoredWork)).toBe(true);
    await device.room.make();
    await device.page.waitForFunction(() => !driver.session.hasUnstoredWork);
    // The server is still off, so the scan that it gets later can only come from what the device
    // stored.
    await device.restart();
    await complete();
    await device.server.start();
    await device.allIsSent();
    expect(completions()).toEqual([[1, "Noor"]]);
    expect(device.received("Traces")).toHaveLength(1);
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
    const question = device.page.waitForEvent("dialog");
    // Not awaited yet: the reload can't end before the question is answered, and waiting for it
    // first would block both.
    const reloading = device.page.reload();
    // He would lose what is not stored.
    await (await question).accept();
    await reloading;
    await device.tasksShow();
    await device.reads(notice);
    expect(await device.page.evaluate(() => m.Session.ConsolidatedTasks.Items.length)).toBeGreaterThan(0);
  });
});
