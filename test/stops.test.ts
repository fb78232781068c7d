/*
 * Works stops in the page while the server dies, stays away or changes its plan, and then compares
 * what reached the company with what was entered. The helpers call the driver object inside the
 * page, while task and scans read the company's side. Each test starts logged in, and has to wait
 * with allIsSent before it looks at the company's data.
 */
import { beforeEach, expect, test } from "vitest";
import { type EoQVStorePod, StorePodTaskState } from "../lib/library/tasks/records/EoQVStorePod";
import type { EoTaskDetails } from "../lib/library/tasks/records/EoTaskDetails";
import type { EoQVTraces } from "../lib/library/traces/EoQVTraces";
import type { Entries } from "./company/driver";
import { crashAfter, useDriversDevice } from "./company/driversDevice";
import { replan } from "./company/office";

const device = useDriversDevice();
const signature = "0x0,200x,n300x0,400x100,x50";

beforeEach(async () => {
  await device.logIn();
  await device.hasSameTables();
});

/**
 * The function runs in the browser and can't see this file's variables, so the id is handed over
 * as an argument.
 */
const begin = (taskId: number) => device.page.evaluate((id) => driver.begin(id), taskId);
const enter = (entries: Entries) => device.page.evaluate((input) => driver.enter(input), entries);
const complete = () => device.page.evaluate(() => driver.complete());

/** As the company has it. */
const task = (taskId: number) => device.server.data.lookupTask(taskId) as EoTaskDetails;
/**
 * Flattens all messages received, without removing doubles, so a scan that was sent twice shows up
 * twice.
 */
const scans = () => device.received<EoQVTraces>("Traces").flatMap(({ Traces }) => Traces.Items);

test("a ride reaches the company as it was worked, each thing once, although the server dies in the middle", async () => {
  const { server, page } = device;
  const names = ["Noor", "Mies", "Siem", "Siem", "Fenna"];
  const work = async (taskId: number, entries: Entries = {}) => {
    await begin(taskId);
    const form = { Name: names[taskId - 1] as string, Comment: "At the back", ReferenceOur: "Ref. A12" };
    await enter({ form, ...entries });
    await complete();
  };
  await work(1, { scan: "BC00000002" });
  // Set up before stop 2 is worked, because that work brings the barcode it waits for.
  const crash = crashAfter(server, "EXTRA-1");
  await work(2, { extra: "EXTRA-1" });
  await crash;
  // Lets the page's timers run through a minute without waiting for one, while the server is still
  // down.
  await page.clock.runFor(60_000);
  await work(3);
  await work(4, { extra: "EXTRA-2" });
  await server.start();
  await work(5, { good: { Parts: 3 } });
  await device.allIsSent();

  const tasks = names.map((_, i) => task(i + 1));
  expect(tasks.map(({ Completion }) => Completion.Name)).toEqual(names);
  for (const one of tasks) {
    expect(one).toMatchObject({ ReferenceOur: "Ref. A12", Completion: { Comment: "At the back" } });
  }
  expect(tasks[4]?.Goods.Items[0]?.Parts).toBe(3);
  const barcodes = tasks.flatMap(({ Goods }) => Goods.Items.map((good) => good.Barcode));
  // The exact list also rules out doubles: an extra good stored twice would make it three entries
  // long.
  expect(barcodes.filter((barcode) => barcode.startsWith("EXTRA"))).toEqual(["EXTRA-1", "EXTRA-2"]);
  expect(scans()[0]).toMatchObject({ TaskId: 1, GoodId: 2, BarcodeScanned: "BC00000002" });
  await device.hasSameTables();
});

test("a stop worked without a connection, through two restarts, reaches the company once and as it was left", async () => {
  const { server, page } = device;
  await server.stop();
  await begin(1);
  await enter({ form: { Name: "Noor" }, good: { Parts: 77 }, scan: "BC00000001", extra: "EXTRA" });
  await device.restart();
  await enter({
    form: { Signature: signature },
    packaging: { TransferIn: 4, TransferOut: 1, PackingId: 2 },
    scan: "BC00000002",
  });
  await complete();
  await device.restart();
  await server.start();
  await device.allIsSent();
  // Gives a needless repeat the time to arrive before the messages are counted.
  await page.clock.runFor(60_000);

  // The lengths of the arrays have to match too: exactly one message, with six goods. An empty
  // object accepts any good, so only the first and the added last one are compared.
  expect(device.received<EoQVStorePod>("StorePod")).toMatchObject([
    {
      TaskId: 1,
      TaskStateId: StorePodTaskState.Completed,
      Completion: { Name: "Noor", Signature: signature },
      PackageTransactions: { Items: [{ TransferIn: 4, TransferOut: 1, PackingId: 2 }] },
      UpdatedGoods: { Items: [{ GoodId: 1, Parts: 77 }, {}, {}, {}, {}, { Barcode: "EXTRA" }] },
    },
  ]);
  expect(scans().map(({ GoodId }) => GoodId)).toEqual([1, 2]);
  await device.hasSameTables();
});

/**
 * Compares the ids as text, such as "17,19,21,23", so their order counts. While there is no
 * current stop the text is "undefined", and the wait goes on.
 */
const hasStopOf = (...taskIds: number[]) =>
  device.page.waitForFunction(
    (ids) => `${driver.session.ConsolidatedTasks.Current?.Tasks.map(({ TaskId }) => TaskId)}` === ids,
    `${taskIds}`,
  );

test("whatever the office changes, withdraws and adds meanwhile, a stop is completed as the driver worked it", async () => {
  const { server } = device;
  await begin(17);
  await hasStopOf(17, 19, 21, 23);
  await enter({
    form: { Name: "Noor" },
    good: { Parts: 77 },
    packaging: { TransferIn: 4, TransferOut: 1, PackingId: 2 },
  });
  await enter({ taskId: 19, extra: "EXTRA" });
  await device.allIsSent();

  const plan = [...server.data.Tasks.Tasks.Items];
  const added = Object.assign(task(17).clone(), { TaskId: 27, Goods: server.data.createGoods(1) });
  task(17).Goods.Items[0]!.Weight = 500;
  // Two tasks make way for 27 and 17, so the stop turns from 17, 19, 21, 23 into 27, 17, 21, 23:
  // 19 is withdrawn. The untouched copy in plan brings it back later.
  replan(server, plan.toSpliced(plan.indexOf(task(17)), 2, added, task(17)));
  await hasStopOf(27, 17, 21, 23);
  await enter({ form: { Comment: "At the back" } });

  await server.stop();
  replan(server, plan);
  await enter({ form: { Signature: signature } });
  await device.restart();
  await server.start();
  await hasStopOf(17, 19, 21, 23);
  await complete();
  await device.allIsSent();

  const Completion = { Name: "Noor", Comment: "At the back", Signature: signature };
  // Task 19 was away when the comment was entered, and has to have it nevertheless.
  for (const taskId of [17, 19, 21, 23]) expect(task(taskId)).toMatchObject({ Completion });
  // The parts are the driver's, the weight is the office's; neither may overwrite the other.
  expect(task(17).Goods.Items[0]).toMatchObject({ Parts: 77, Weight: 500 });
  expect(task(17).PackageTransactions.Items).toMatchObject([{ TransferIn: 4, TransferOut: 1, PackingId: 2 }]);
  expect(task(19).Goods.Items.at(-1)?.Barcode).toBe("EXTRA");
  await device.hasSameTables();
});
