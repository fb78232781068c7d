/*
 * Checks the sums of a stop on tasks built in memory: which rows an order gets, with what sign and
 * in what order, and that each amount is rounded before it is added.
 */
import { expect, test } from "vitest";
import { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";
import { reimbursementOf } from "./reimbursement";

const packings = [
  EoPacking.new({ Id: 1, Amount: 15, Name: "Pallet" }),
  EoPacking.new({ Id: 2, Amount: 0, Name: "Box" }),
  EoPacking.new({ Id: 3, Amount: 4, Name: "Crate" }),
];
const texts = { DeliverTaskTitle: "Deliver {0}", PickupTaskTitle: "Pickup {0}" };
type Rows = [transferIn: number, transferOut: number, packingId: number][];

/**
 * Makes one task of each pair of cash and packaging rows. A packing that isn't in the list is
 * looked up as undefined.
 */
function money(...orders: [cash: number, packaging: Rows][]) {
  const tasks = orders.map(([CashOnDelivery, packaging]) => {
    const task = new EoTask();
    task.Details.CashOnDelivery = CashOnDelivery;
    task.Details.PackageTransactions.Items = packaging.map(([TransferIn, TransferOut, PackingId]) =>
      EoTaskPackageTransaction.new({ TransferIn, TransferOut, PackingId }),
    );
    return task;
  });
  return reimbursementOf(tasks, (id) => packings.find(({ Id }) => Id === id), texts);
}

test("packaging is paid for when it is handed over, and paid back when it is taken back", () => {
  const { orders, total } = money([
    84.5,
    [
      [6, 5, 1],
      [9, 9, 2],
      [0, 2, 3],
      [1, 1, 99],
    ],
  ]);
  const rows = orders[0]?.packings.map((row) => [row.description, row.count, row.totalAmount]);
  // The box has no deposit and packing 99 is unknown, so neither gets a row. Pallets go both ways
  // and get two rows instead of one for the difference.
  expect(rows).toEqual([
    ["Deliver Crate", 2, 8],
    ["Deliver Pallet", 5, 75],
    ["Pickup Pallet", 6, -90],
  ]);
  // 84.5 + 8 + 75 - 90.
  expect(total).toBe(77.5);
});

test("a deposit of less than a cent a piece adds up as it is shown", () => {
  const crumbs = [
    EoPacking.new({ Id: 1, Amount: 0.125, Name: "Bag" }),
    EoPacking.new({ Id: 2, Amount: 0.125, Name: "Net" }),
  ];
  const task = new EoTask();
  task.Details.PackageTransactions.Items = crumbs.map(({ Id }) =>
    EoTaskPackageTransaction.new({ TransferIn: 0, TransferOut: 1, PackingId: Id }),
  );
  const { orders, total } = reimbursementOf([task], (id) => crumbs.find(({ Id }) => Id === id), texts);
  // Each 0.125 is rounded to 0.13 first. Rounding only the sum would give 0.25, which the rows
  // shown don't add up to.
  expect([orders[0]?.packings.map(({ totalAmount }) => totalAmount), total]).toEqual([[0.13, 0.13], 0.26]);
});

// Adding 0.1 and 0.2 leaves a tiny fraction, which the rounding of the total takes off. The -5 has
// no order to show but still counts in the total.
test.each([
  [[0.1, 0.2], 2, 0.3],
  // Each is shown as 0,34.
  [[0.335, 0.335], 2, 0.68],
  [[12, -2.5], 1, 9.5],
  [[-5, 0], 0, -5],
])("%j to collect are %d orders and %d in all", (amounts, count, expected) => {
  const { orders, total } = money(...amounts.map((amount): [number, Rows] => [amount, []]));
  expect([orders.length, total]).toEqual([count, expected]);
});
