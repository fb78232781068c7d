/*
 * Follows the packaging a driver hands over and takes back, from the fields he fills to the rows
 * that reach the server. The tests set up plans and balances in the server's data, enter amounts
 * at a stop, and disturb the work by a restart, a change from the office or a full device. Rows
 * are read through `packaging` after `completeStop`, which waits until everything is sent. A
 * restart in the middle goes through `kill`, which counts on the amounts being stored already.
 */
import { expect, test } from "vitest";
import type { EoTaskDetails } from "../lib/library/tasks/records/EoTaskDetails";
import { eventually } from "../lib/testing/eventually";
import { atStop } from "./company/atStop";
import { useDriversApp } from "./company/driversApp";
import { keepBalances, replan } from "./company/office";
import { isStored, packagingIsStored } from "./company/storedRows";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();
const { dialog, confirm, finish, next, open, start } = atStop(device);

/** As the company has it. */
const task = (taskId: number) => device.server.data.lookupTask(taskId) as EoTaskDetails;
/**
 * One row per packing, in the order taken in, handed out, id: [0, 13, 2] means 13 of packing 2
 * handed out.
 */
const packaging = (taskId: number) =>
  task(taskId).PackageTransactions.Items.map((row) => [row.TransferIn, row.TransferOut, row.PackingId]);
const pallet = 2;
const box = 3;

const openPackaging = () => device.page.tap(".ui-page.visible .btnPackaging");
/**
 * A row is named by task and packing: "6_2" with "TransferOut" is the field for the pallets handed
 * out at task 6.
 */
const field = (row: string, cell: string) => device.page.locator(`#packingT${row} .tblValue${cell} input`);
const balances = () => device.page.locator(".balance-one.line").allInnerTexts();

async function kill() {
  // So he finds the way back to it.
  await isStored(device.page, /"LastTaskUIPage":"packaging"/);
  // A reload stands for the end of the app: what was only in memory is gone.
  await device.page.reload();
  await device.tasksShow();
  await device.page.locator(".continueTask").tap();
  await device.page.locator("#packaging.visible").waitFor();
}

async function completeStop() {
  await next("Enter name").tap();
  await device.page.fill("#taskFormName", "Noor");
  await finish();
  // The server's rows may be compared only after the last change has left the device.
  await device.page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
}

test("a driver takes down the packaging of an order, and what the customer pays for it", async () => {
  const { page, server } = device;
  // One price for all packings keeps the sums below easy to follow.
  for (const packing of server.data.PackingList) packing.Amount = 15;
  task(6).CashOnDelivery = 1120.5;
  keepBalances(server, {
    ClientBalancesList: {
      Items: [{ ClientId: 5, TaskIds: [6], Balances: { Items: [{ PackageId: box, Balance: 10 }] } }],
    },
  });
  await device.logIn();
  await open(6);
  await openPackaging();
  await page.locator("#packagingContent .balance-one").first().waitFor();
  expect(await problemsOf(page, "packaging-planned")).toEqual([]);
  await page.tap("#packaging .btnTaskDetails");
  await page.locator("#taskDetails.visible").waitFor();
  await next("Accept").tap();
  await next("Arrival").tap();
  await page.locator("#taskForm.visible").waitFor();
  await openPackaging();

  await page.tap("#packaging .packagingTransactionAdd");
  await page.getByText("Euro-pallet").tap();
  await confirm();
  await field(`6_${pallet}`, "TransferOut").tap();
  await page.keyboard.type("12");
  // The 12 must be stored before the reload, or the tap afterwards wouldn't make it 13.
  await packagingIsStored(page);
  await kill();
  await page.tap(`#packingT6_${pallet} .transferOutInc`);
  await page.tap(`#packingT6_${box} .transferInInc`);
  await eventually(async () => expect(await balances()).toContain("Karton box\n9\n9"));
  expect(await problemsOf(page, "packaging")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "packaging")).toEqual([]);

  await page.tap("#packaging .btnReimbursement");
  // 13 pallets at 15 make 195, and the boxes go in and out in equal number. With the 1120.50 on
  // delivery that gives 1315.50.
  await page.locator(".reimbursementTotal", { hasText: "€ 1.315,50" }).waitFor();
  expect(await problemsOf(page, "money")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "money")).toEqual([]);
  // The office lowers the amount on delivery while the driver is at the stop. His 13 pallets must
  // survive it: 20 + 195 = 215.
  task(6).CashOnDelivery = 20;
  replan(server);
  await dialog("Task changed").waitFor();
  await confirm();
  await page.locator(".reimbursementTotal", { hasText: "€ 215,00" }).waitFor();
  await page.tap(".btnPrevious");
  await completeStop();
  // The row that the driver added himself comes last, after the two others.
  expect(packaging(6)).toEqual([
    [3, 3, box],
    [1, 1, 4],
    [0, 13, pallet],
  ]);
});

test("where packaging counts by address, the orders of a stop add up to what the driver enters, whatever the office does", async () => {
  const { page, server } = device;
  // Switches from balances by client to balances by address, where one entry stands for several
  // orders.
  server.data.CompanySettings.assign({ AddressPackageBalancesEnabled: true, PackageBalancesEnabled: false });
  keepBalances(server, {
    AddressPackageBalancesList: { Items: [{ PackageType: box, Balance: 12, TaskId: 17 }] },
  });
  await device.logIn();
  await start(17);
  await openPackaging();
  await field(`17_${box}`, "TransferOut").fill("7");
  await packagingIsStored(page);
  await kill();
  // Entered just before the office changes the task and raised by one afterwards, so a lost 1
  // would show in the total of 2.
  await field(`17_${box}`, "TransferIn").fill("1");
  task(17).Instructions = "At the back";
  replan(server);
  await dialog("Task changed").waitFor();
  await confirm();
  await page.tap(`#packingT17_${box} .transferInInc`);
  await eventually(async () => expect(await balances()).toContain("Karton box\n20\n25"));
  expect(await problemsOf(page, "packaging-address")).toEqual([]);
  await completeStop();
  // The driver's 2 in and 7 out are spread over four orders: 1 + 1 + 0 + 0 and 2 + 2 + 2 + 1.
  expect([17, 19, 21, 23].map((taskId) => packaging(taskId)[0])).toEqual([
    [1, 2, box],
    [1, 2, box],
    [0, 2, box],
    [0, 1, box],
  ]);
});

test("a full device says so and loses no amount; a stop that is withdrawn takes its questions along", async () => {
  const { page, room, server } = device;
  await device.logIn();
  await start(6);
  await openPackaging();
  await room.fill();
  // Whatever wants to be stored next, the app says so once.
  await page.evaluate(() => m.Session.ConsolidatedTasks.Current?.persist().catch(() => {}));
  await device.reads("There is no room left on this device");
  await confirm();
  await field(`6_${box}`, "TransferOut").fill("40");
  // The 40 can't be stored yet. The test waits until the app knows this, so that the later wait
  // for false isn't met too early.
  await page.waitForFunction(() => m.Session.hasUnstoredWork);
  await room.make();
  // With room again, the app has to store the amount by itself; only then may the restart come.
  await page.waitForFunction(() => !m.Session.hasUnstoredWork);
  await kill();
  await expect(field(`6_${box}`, "TransferOut").inputValue()).resolves.toBe("40");

  await page.tap(`#packingT6_${box} .packagingTransactionDelete`);
  await dialog("Are you sure you want to delete this package?").waitFor();
  // The office takes task 6 out of the plan while the question about deleting its packaging is
  // still open.
  replan(
    server,
    server.data.Tasks.Tasks.Items.filter(({ TaskId }) => TaskId !== 6),
  );
  await dialog("Task lifted").waitFor();
  await confirm();
  await page.locator("#tasks.visible").waitFor();
  // After the notice is confirmed, the question about the withdrawn task must not come back.
  await page.locator("#notification").waitFor({ state: "hidden" });
});
