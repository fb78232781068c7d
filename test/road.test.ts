/*
 * Works on a stop without a network, kills the phone and finishes the stop after a restart, still
 * offline. Only then does the server return, and the messages it receives are counted.
 */
import { expect, test } from "vitest";
import { recordMessages } from "./company/driversDevice";
import { useDriversPhone } from "./company/driversPhone";

const phone = useDriversPhone();

test("a driver whose phone dies where there is no network finds his stop as he left it, and his company gets it once", async () => {
  await phone.openApp();
  await phone.logIn();
  await phone.tasksShow();
  await phone.page.waitForFunction(() => m.Session.ConsolidatedTasks.Items.length);

  await phone.losesNetwork();
  // Each step is awaited, and both the stop and the scanned barcode are persisted before the phone
  // dies, as only stored data can outlive it.
  await phone.page.evaluate(async () => {
    const { ConsolidatedTasks, Traces } = m.Session;
    await ConsolidatedTasks.acceptConsolidatedTask(1);
    await ConsolidatedTasks.startCurrentConsolidatedTask(true);
    const stop = ConsolidatedTasks.Current!;
    stop.Storage.Completion.Name = "Noor";
    await stop.persist();
    Traces.addScannedBarcode("BC00000001", 1, 1);
    await Traces.persistSessionData();
  });
  await phone.dies();

  await phone.openApp();
  await phone.tasksShow();
  await phone.page.evaluate(() => m.Session.ConsolidatedTasks.completeCurrentConsolidatedTask());

  // Recording begins before the server does, so that no early message is missed.
  const received = recordMessages(phone.server);
  await phone.server.start();
  await phone.page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  const work = received.filter(({ type }) => type === "StorePod" || type === "Traces");
  // Sorted, as either may come first. A repeated message would make the list longer.
  expect(work.map(({ type }) => type).sort()).toEqual(["StorePod", "Traces"]);
  expect(work).toContainEqual(
    expect.objectContaining({ TaskId: 1, Completion: expect.objectContaining({ Name: "Noor" }) }),
  );
});
