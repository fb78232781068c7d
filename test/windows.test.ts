/*
 * Crashes the window that has accepted a stop while the server was away, and checks that the
 * waiting window takes over and sends that acceptance.
 */
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";

const device = useDriversApp();

test("a second window waits for the first, and goes on with what the driver did there", async () => {
  await device.logIn();
  await device.page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);
  // Without a server the acceptance can't leave the first window, so it can reach the company only
  // by way of what is stored.
  await device.server.stop();

  const first = await device.openOtherWindow();
  await device.reads("Karvo Derado is open in another window.");
  await first.evaluate(async () => {
    await m.Session.ConsolidatedTasks.acceptConsolidatedTask(1);
    // A table is read after what is being written there.
    await m.Session.DataStore.getRawAll("EoTask");
  });
  const devTools = await first.context().newCDPSession(first);
  // A crashed page may never answer, so nobody waits for the command, and its failure is
  // swallowed.
  void devTools.send("Page.crash").catch(() => {});

  await device.tasksShow();
  await device.server.start();
  await device.page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  expect(device.server.data.lookupTask(1)?.StatusAccepted).toBe(1);
});
