/*
 * Checks that either an amount to collect, even one below 0, or moved packaging with a deposit is
 * enough to involve money.
 */
import { expect, test } from "vitest";
import { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";
import { involvesMoney } from "./money";

test.each<[cash: number, packaging: [transferIn: number, transferOut: number, packingId: number], boolean]>([
  [-5, [0, 0, 0], true],
  [0, [1, 0, 7], true],
  [0, [0, 2, 7], true],
  [0, [0, 0, 7], false],
  [0, [3, 3, 8], false],
])(
  "with %d to collect and packaging %j, money changes hands: %s",
  (CashOnDelivery, [TransferIn, TransferOut, PackingId], expected) => {
    const task = new EoTask();
    task.Details.CashOnDelivery = CashOnDelivery;
    task.Details.PackageTransactions.Items = [
      EoTaskPackageTransaction.new({ TransferIn, TransferOut, PackingId }),
    ];
    // Only packing 7 has a deposit, so three in and three out of packing 8 involve no money, and
    // neither does a 7 that doesn't move.
    expect(involvesMoney(task, (packingId) => (packingId === 7 ? 15 : 0))).toBe(expected);
  },
);
