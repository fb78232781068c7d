/*
 * Checks that an edit for a whole stop is divided over its tasks without losing or inventing a
 * unit. Two small cases fix who gets what; a random run then compares the sums with a simple model
 * after every step. Tasks here are no more than an id and a list of transactions, which is all
 * that the dealing out reads.
 */
import { expect, test } from "vitest";
import { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";
import { EoTaskPackageTransactions } from "../../../../lib/library/tasks/records/EoTaskPackageTransactions";
import { Chance } from "../../../../lib/testing/randomPlan";
import { seededRandom, seedsUpTo } from "../../../../lib/testing/seededRandom";
import { consolidatePackagingTransactions, editTogether } from "./dealOut";
import * as edits from "./edits";

type Row = [transferIn: number, transferOut: number, packingId: number, goodId?: number];

/**
 * Rows without a good get 0 for it, which makes them packaging that is shared out.
 */
function taskWith(TaskId: number, rows: Row[] = []) {
  const PackageTransactions = new EoTaskPackageTransactions();
  PackageTransactions.Items = rows.map(([TransferIn, TransferOut, PackingId, GoodId]) =>
    EoTaskPackageTransaction.new({ TransferIn, TransferOut, PackingId, GoodId: GoodId ?? 0 }),
  );
  return { TaskId, PackageTransactions };
}
const rowsOf = ({ PackageTransactions }: ReturnType<typeof taskWith>) =>
  PackageTransactions.Items.map((row) => [row.TransferIn, row.TransferOut, row.PackingId, row.GoodId]);

const pallet = EoPacking.new({ Id: 3 });

test("units are dealt out one by one, to the tasks in the order of their digits", () => {
  // By digits the order is 10, 11, 9. The 5 picked up become 2, 2 and 1 although task 9 had them
  // all, and the single unit delivered goes to task 10.
  const tasks = [taskWith(9, [[5, 0, 3]]), taskWith(10), taskWith(11)];
  editTogether(
    tasks,
    edits.setAmount(
      EoTaskPackageTransaction.new({ TransferIn: 0, TransferOut: 0, PackingId: 3 }),
      "TransferOut",
      1,
    ),
  );
  expect(tasks.map(rowsOf)).toEqual([[[1, 0, 3, 0]], [[2, 1, 3, 0]], [[2, 0, 3, 0]]]);
});

test("what belongs to a good stays at its task, and makes no packing of the stop used", () => {
  // The good's row has the same packing, yet a new row of 0 appears at both tasks and the 4 stay
  // where they were.
  const tasks = [taskWith(1), taskWith(2, [[0, 4, 3, 17]])];
  editTogether(tasks, edits.addPacking(pallet));
  expect(tasks.map(rowsOf)).toEqual([
    [[0, 0, 3, 0]],
    [
      [0, 4, 3, 17],
      [0, 0, 3, 0],
    ],
  ]);
});

test("whatever a driver enters for the whole stop, its tasks add up to it", () => {
  // The seed and the step are in the message of a failure, so that the same run can be repeated.
  for (const seed of seedsUpTo(100)) {
    const chance = new Chance(seededRandom(seed));
    // Ids start at 8, so from three tasks on there are ids of one and of two digits, whose order
    // by digits is not that by number.
    const tasks = Array.from({ length: 1 + chance.below(6) }, (_, i) => taskWith(8 + i));
    // The model: what the driver last entered for each packing. A map keeps the order of
    // insertion, so the comparison also covers the order of the packings, and one that is removed
    // and added again comes last in both.
    const entered = new Map<number, [transferIn: number, transferOut: number]>();
    for (let step = 0; step < 50; step++) {
      const packing = EoPacking.new({ Id: 1 + chance.below(4) });
      // A fresh object each time, so the edit has to find its row by packing and good rather than
      // by identity.
      const touched = EoTaskPackageTransaction.new({ TransferIn: 0, TransferOut: 0, PackingId: packing.Id });
      const amounts = entered.get(packing.Id);
      if (!amounts) {
        entered.set(packing.Id, [0, 0]);
        editTogether(tasks, edits.addPacking(packing));
      } else if (chance.below(8) === 0) {
        entered.delete(packing.Id);
        editTogether(tasks, edits.remove(touched));
      } else {
        const way = chance.pick([0, 1] as const) ?? 0;
        // Changes the pair inside the map itself, so the model needs no separate update.
        amounts[way] = chance.below(100_000);
        editTogether(tasks, edits.setAmount(touched, way ? "TransferOut" : "TransferIn", amounts[way]));
      }
      const sums = consolidatePackagingTransactions(tasks);
      const stored = sums.map((sum) => [sum.PackingId, [sum.TransferIn, sum.TransferOut]]);
      expect(stored, `seed ${seed}, step ${step}`).toEqual([...entered]);
    }
  }
});
