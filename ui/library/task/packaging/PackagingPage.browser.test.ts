/*
 * Works the packaging page as a driver does, with keys and taps, and compares what the fields show
 * with the rows that the tasks hold. Each test begins with a fresh login in the shared driver; a
 * restart replaces that driver by one on the same store, so only what was stored comes back. In
 * between, new plans come in, to show that they don't undo what he has entered.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { EoPackageBalances } from "../../../../lib/library/lookupTables/EoPackageBalances";
import { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { PackageTransactionsEditModeOption } from "../../../../lib/library/session/companySettings/options";
import type { MemoryStore } from "../../../../lib/testing/memorySession";
import { settle } from "../../../../lib/testing/memorySession";
import { $ } from "../../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";

let driver: DriverAtStop;

const packings = [
  EoPacking.new({ Id: 1, Amount: 15, Name: "Pallet" }),
  EoPacking.new({ Id: 2, Amount: 0, Name: "Crate" }),
  EoPacking.new({ Id: 3, Amount: 0, Name: "Box" }),
];

useFakeTime();
beforeEach(() => logIn());

/**
 * With a store it goes on from what an earlier login has kept. The packings are put into the
 * session here each time, so a test that adds one has to do so after logging in.
 */
async function logIn(store?: MemoryStore) {
  driver = await driverAtStop(store);
  driver.session.Packing.Item.PackingList = packings;
}

/** Transfers in and out, and the packing. */
type Row = [transferIn: number, transferOut: number, packingId: number];
/**
 * The details come last, so they can also replace the packaging rows.
 */
const plan = (taskId: number, rows: Row[] = [], details = {}) => ({
  TaskId: taskId,
  OrderId: 4700 + taskId,
  TaskTypeId: 2,
  PackageTransactions: {
    Items: rows.map(([TransferIn, TransferOut, PackingId]) => ({ TransferIn, TransferOut, PackingId })),
  },
  ...details,
});

/**
 * Task 1 has to be among the tasks, as it is the one that is started and opened.
 */
async function work(...tasks: object[]) {
  await driver.receive(...tasks);
  await driver.start(1, true);
  await driver.open(1, "packaging");
}

/**
 * Called before the page opens. The settings are changed in place, so the event has to be
 * triggered by hand to make the change known.
 */
function countByAddress() {
  const { Item, OnCompanySettingChanged } = driver.session.CompanySettings;
  Object.assign(Item, { AddressPackageBalancesEnabled: true, PackageBalancesEnabled: false });
  OnCompanySettingChanged.triggerEvent(Item, "PackageBalancesEnabled", true, false);
}

/**
 * Transfers in come first here, whereas the fields on the page, as shown() reads them, have those
 * out first.
 */
const rowsOf = (taskId: number) =>
  driver
    .task(taskId)
    .PackageTransactions.Items.map((row) => [row.TransferIn, row.TransferOut, row.PackingId]);
/**
 * A row without fields gives its name alone.
 */
const shown = () =>
  $("#packagingContent .packagingUIItem").all.map((row) => {
    const amounts = [...row.querySelectorAll("input")].map(({ value }) => Number(value));
    return [row.querySelector(".packagingDropdown")?.textContent?.trim(), ...amounts];
  });
/**
 * The row is named by task and packing: "2_1" is packing 1 of task 2.
 */
const fieldOf = (row: string, cell: string) =>
  $(`#packingT${row} .tblValue${cell} input`).all[0] as HTMLInputElement;
async function type(row: string, cell: string, keys: string) {
  // Selecting makes the first key replace the old amount. Keys pressed later without it are added
  // to what is there.
  fieldOf(row, cell).select();
  await userEvent.keyboard(keys);
}
async function restart() {
  await settle(10);
  await logIn(driver.store);
  await driver.open(1, "packaging");
}

test("each digit is kept, through a change of the plan while he types and a restart", async () => {
  await work(plan(1, [[0, 0, 1]]));
  await type("1_1", "TransferOut", "1");
  // The new plan has other amounts for the pallet and a second packing; neither may take the place
  // of what he has begun to type.
  await driver.receive(
    plan(7),
    plan(
      1,
      [
        [9, 9, 1],
        [0, 4, 2],
      ],
      { Instructions: "!" },
    ),
  );
  // Typed without going back to the field: the 1 becomes 12 only if the field has kept its focus
  // and its text.
  await userEvent.keyboard("2");
  await restart();
  expect(shown()).toEqual([["Pallet", 12, 0]]);
  await type("1_1", "TransferIn", "5");
  await driver.tap("#packingT1_1 .transferInInc");
  expect(rowsOf(1)).toEqual([[6, 12, 1]]);
});

// In the first case each order has its own field and he types in that of order 2. In the second
// the address has one field, named after order 1, which then disappears. Both times the 12 has to
// end up on order 2.
test.each([
  ["the order goes to another address", false, "2_1", [1, 2]],
  ["the first order of the address is withdrawn", true, "1_1", [2]],
])("an amount that the driver is typing stays whole while %s", async (_, isByAddress, row, left) => {
  if (isByAddress) countByAddress();
  await work(plan(1, [[0, 0, 1]]), plan(2, [[0, 0, 1]]));
  driver.link.isUp = true;
  await settle(20_000);
  await type(row, "TransferOut", "1");
  await driver.receive(...left.map((id) => plan(id, [[0, 0, 1]], { Address: { Street: `Quay ${id}` } })));
  await userEvent.keyboard("2");
  expect(rowsOf(2)).toEqual([[0, 12, 1]]);
});

test("packings are added, changed and removed, each only once", async () => {
  await work(plan(1, [[2, 3, 1]]));
  await driver.tap(".packagingTransactionAdd");
  await driver.choose("Crate");
  await driver.tap("#packingT1_1 .packagingDropdown");
  // The pallet is the row's own packing and the crate is already in the other row, so only the box
  // is left to choose.
  expect($(".entryRow").all.map((row) => row.textContent?.trim())).toEqual(["Box"]);
  // The list grows while the choice is open, and the new packing can be chosen at once.
  driver.session.Packing.Item.PackingList = [...packings, EoPacking.new({ Id: 4, Amount: 0, Name: "Bag" })];
  driver.session.Packing.OnChanged.triggerEvent(driver.session.Packing.Item);
  await settle(10);
  await driver.choose("Bag");
  // Another packing in the same row keeps its amounts, 3 out and 2 in.
  expect(shown()).toEqual([
    ["Crate", 0, 0],
    ["Bag", 3, 2],
  ]);
  await driver.tap("#packingT1_2 .packagingTransactionDelete");
  await driver.confirm();
  await restart();
  expect(rowsOf(1)).toEqual([[2, 3, 4]]);
});

test("where packaging is counted by address, the driver sees one amount; its parts are stored in one go", async () => {
  countByAddress();
  await work(plan(1, [[1, 0, 1]]), plan(2, [[4, 0, 1]]));
  // Watched only from here on, so that what is stored on opening the stop doesn't count.
  const persist = vi.spyOn(driver.session.DataStore, "persistCollection");
  await type("1_1", "TransferOut", "7");
  expect(persist.mock.calls.map(([records]) => records.length)).toEqual([2]);
  // The 7 out are divided as 4 and 3. The 5 in, planned as 1 and 4, are divided anew as 3 and 2,
  // though he hasn't touched them.
  expect([rowsOf(1), rowsOf(2)]).toEqual([[[3, 4, 1]], [[2, 3, 1]]]);
  expect(shown()).toEqual([["Pallet", 7, 5]]);
});

test("what the driver has counted at an address stays the same when an order is withdrawn, and when it is back", async () => {
  countByAddress();
  const [one, two] = [plan(1, [[0, 2, 1]]), plan(2, [[0, 4, 1]])];
  await work(one, two);
  driver.link.isUp = true;
  await settle(20_000);
  await type("1_1", "TransferOut", "9");
  const seen = [];
  // Order 1 goes and comes back with its planned 2. The 9 must neither shrink with it nor grow by
  // it.
  for (const tasks of [[two], [one, two]]) {
    await driver.receive(...tasks);
    await settle(1000);
    seen.push(shown());
  }
  expect(seen).toEqual([[["Pallet", 9, 0]], [["Pallet", 9, 0]]]);
});

test("who may not change it can read it, also what belongs to a good", async () => {
  const { Item } = driver.session.CompanySettings;
  Item.PackageTransactionsEditMode = PackageTransactionsEditModeOption.AllowLoad;
  const ofGood = { PackageTransactions: { Items: [{ TransferOut: 4, PackingId: 9, GoodId: 17 }] } };
  const Goods = { Items: [{ GoodId: 17, Barcode: "BC17" }] };
  await work(plan(1, [[2, 3, 1]]), plan(2, [], { ...ofGood, Goods }));
  // Packing 9 isn't in the list and so has no name; its row belongs to a good and has no fields.
  expect(shown()).toEqual([["Pallet", 3, 2], ["(unnamed)"]]);
  expect($("#packagingTask_2").all[0]?.textContent?.replace(/\s+/g, " ")).toContain(
    "# 17 BC17 Delivered4 Picked up0",
  );
  expect(
    $("#packagingContent input:not([readonly]), #packagingContent .packagingTransactionAdd"),
  ).toHaveLength(0);
});

test("what a good stands on changes hands with it, also when the app ends right after the scan", async () => {
  const { CompanySettings, Traces } = driver.session;
  CompanySettings.Item.TraceTypeIdBring = 2;
  // The setting has to be stored too, since the restart builds a new session.
  await CompanySettings.persistSessionData();
  const PackageTransactions = { Items: [{ TransferIn: 4, PackingId: 2 }] };
  await work(plan(1, [], { Goods: { Items: [{ GoodId: 17, Barcode: "BC17", PackageTransactions }] } }));
  const scan = { BarcodeScanned: "BC17", SubTaskId: 1, GoodId: 17, TraceTypeId: 2, IsNewTrace: true };
  await Traces.setNewPreparedScanInfo({ ...scan, TaskIdsConsolidated: [1] });
  await restart();
  // The good was planned with 4 crates in; after the scan the task itself has a row with 4 out.
  expect(rowsOf(1)).toEqual([[0, 4, 2]]);
});

test("a question about a stop that is withdrawn goes with it", async () => {
  await work(plan(1, [[2, 3, 1]]));
  await driver.tap(".packagingTransactionDelete");
  expect(driver.reads()).toBe("Delete");
  // A plan without task 1 withdraws the stop while the question is still open.
  await driver.receive(plan(7));
  await settle(1000);
  expect([driver.shell.CurrentPage, driver.reads()]).toEqual(["tasks", "Task lifted"]);
});

test("the customer's balance follows what the driver enters, and is asked for once", async () => {
  const { CompanySettings, PackageBalances } = driver.session;
  CompanySettings.Item.VersionKarvo = "2020.2.7.#0";
  const record = new EoPackageBalances();
  record.assign({ ClientId: 5, TaskIds: [1], Balances: { Items: [{ PackageId: 1, Balance: 3 }] } });
  PackageBalances.Item.Items = [record];
  // Stands in for the request, so that the calls can be counted and nothing is sent.
  const ask = vi.spyOn(PackageBalances, "RequestPackageBalancesForCurrentTask").mockReturnValue(false);
  await work(plan(1, [[0, 3, 1]], { Client: { Name: "Ann" } }));
  const text = (selector: string) =>
    $(`.packages-balance ${selector}`).all.map((one) => one.textContent?.trim());
  await type("1_1", "TransferOut", "8");
  expect(text(".balance-one.line > *")).toEqual(["Pallet", "0", "8"]);
  // Forgets the calls made so far; only the two taps are counted, and the second comes while the
  // first is still updating.
  ask.mockClear();
  await driver.tap(".refresh-package-balances");
  await driver.tap(".refresh-package-balances");
  expect([ask.mock.calls.length, text(".timestamp")]).toEqual([1, ["updating..."]]);
  await settle(1000);
  expect(text(".timestamp")).not.toEqual(["updating..."]);
});
