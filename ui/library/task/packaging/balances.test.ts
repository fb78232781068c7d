/*
 * Checks `balancesOfStop` with real task records and a small lookup that knows one balance.
 * `shown` reduces each group to its title and its pairs of before and after, so the expectations
 * say nothing of packing ids or of the moment of refreshing.
 */
import { expect, test } from "vitest";
import { EoPackageBalances } from "../../../../lib/library/lookupTables/EoPackageBalances";
import { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";
import { balancesOfStop } from "./balances";

type Rows = [transferIn: number, transferOut: number][];
/**
 * All rows have the packing of the record below, so that they end up in one balance.
 */
const list = (rows: Rows) =>
  rows.map(([TransferIn, TransferOut]) =>
    EoTaskPackageTransaction.new({ TransferIn, TransferOut, PackingId: 3 }),
  );

/** A started task of that client, with what is planned and what the driver has entered. */
function task(TaskId: number, client: string, planned: Rows, entered: Rows) {
  const made = new EoTask();
  made.Details.assign({ TaskId, Client: { Name: client }, Address: { Street: "Quay 8", City: "Delft" } });
  made.Details.PackageTransactions.Items = list(planned);
  made.Storage.PackageTransactions.Items = list(entered);
  made.Storage.StorageInitState = "SubTask";
  made.IsStarted = true;
  return made;
}

/** The company says that the client of task 1 and the address of all have 10. */
const record = new EoPackageBalances();
// What is planned is taken off this 10 to get the balance before the stop.
record.assign({ MomentRefreshed: 7, Balances: { Items: [{ PackageId: 3, Balance: 10 }] } });
const records = {
  // Only one task has an answer, so a client's group has to look beyond its first task.
  PackageBalancesClientForTaskId: (taskId: number) => (taskId === 1 ? record : undefined),
  PackageBalancesForAddress: () => record,
};
const settings = {
  VersionKarvo: "2020.2.7.#0",
  PackageBalancesEnabled: true,
  AddressPackageBalancesEnabled: false,
};
const shown = (tasks: EoTask[], changed: Partial<typeof settings> = {}) =>
  balancesOfStop(tasks, { ...settings, ...changed }, records).map(({ title, balances }) => [
    title,
    ...balances.map(({ before, after }) => [before, after]),
  ]);

// In the second case the plan leaves 4 - 2 = 2 behind, so before is 10 - 2 = 8; the driver leaves
// 5 - 6 = -1, so after is 7. With nothing entered, after equals before.
test.each<[string, Rows, Rows, [before: number, after: number]]>([
  ["as planned", [[2, 4]], [[2, 4]], [8, 10]],
  ["more of both", [[2, 4]], [[6, 5]], [8, 7]],
  ["none of what was planned", [[2, 4]], [], [8, 8]],
  ["what nobody had planned", [], [[0, 3]], [10, 13]],
])("a client's balance follows what changes hands: %s", (_, planned, entered, expected) => {
  expect(shown([task(1, "Ann", planned, entered)])).toEqual([["Ann", expected]]);
});

test("a client has the balance of his own orders, an address that of all", () => {
  // Ann's record is found through her second task: 10, and 9 once 1 is picked up. Bo has no
  // record, so his planned 9 is not taken off and he starts at 0.
  const stop = [task(2, "Ann", [], [[1, 0]]), task(1, "Ann", [], []), task(3, "Bo", [[0, 9]], [[0, 2]])];
  const clients = [
    ["Ann", [10, 9]],
    ["Bo", [0, 2]],
  ];
  // Over all orders 9 is planned, so before is 10 - 9 = 1; entered is -1 + 2 = 1, so after is 2.
  const address = ["Quay 8, Delft", [1, 2]];
  expect(shown(stop)).toEqual(clients);
  expect(shown(stop, { AddressPackageBalancesEnabled: true })).toEqual([...clients, address]);
  expect(shown(stop, { VersionKarvo: "2020.2.6.#0" })).toEqual([]);
});
