/** What a driver can do to a list of packaging: that of a task, or that of a whole stop. */
import type { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { PackageTransactionsEditModeOption as EditMode } from "../../../../lib/library/session/companySettings/options";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";

export type Edit = (transactions: EoTaskPackageTransaction[]) => void;
export type Direction = "TransferIn" | "TransferOut";

/** Some companies take down packaging only where goods are picked up, or only where they are delivered. */
export function mayEditAt({ IsLoadTask, IsUnloadTask }: EoTask, mode: EditMode): boolean {
  if (mode === EditMode.AllowLoad) return IsLoadTask;
  return mode === EditMode.AllowUnload ? IsUnloadTask : true;
}

/** The packings of which the list has none yet. What belongs to a good is another matter. */
export const unusedPackings = (
  transactions: readonly EoTaskPackageTransaction[],
  packings: readonly EoPacking[],
) => packings.filter(({ Id }) => !transactions.some((used) => !used.GoodId && used.PackingId === Id));

/** The very one that the driver has touched or, where the list was renewed since, the one in its place. */
const find = (transactions: readonly EoTaskPackageTransaction[], touched: EoTaskPackageTransaction) =>
  transactions.find((other) => other === touched) ??
  transactions.find((other) => !other.GoodId && other.PackingId === touched.PackingId);

export const setAmount =
  (touched: EoTaskPackageTransaction, direction: Direction, amount: number): Edit =>
  (transactions) => {
    const transaction = find(transactions, touched);
    if (transaction) transaction[direction] = amount;
  };

export const changePacking =
  (touched: EoTaskPackageTransaction, packing: EoPacking): Edit =>
  (transactions) => {
    const transaction = find(transactions, touched);
    if (transaction && unusedPackings(transactions, [packing]).length) transaction.PackingId = packing.Id;
  };

export const addPacking =
  (packing: EoPacking): Edit =>
  (transactions) => {
    if (unusedPackings(transactions, [packing]).length)
      transactions.push(
        EoTaskPackageTransaction.new({ TransferIn: 0, TransferOut: 0, PackingId: packing.Id }),
      );
  };

export const remove =
  (touched: EoTaskPackageTransaction): Edit =>
  (transactions) => {
    const transaction = find(transactions, touched);
    if (transaction) transactions.splice(transactions.indexOf(transaction), 1);
  };
