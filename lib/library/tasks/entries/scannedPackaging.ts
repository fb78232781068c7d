import type { EoTask } from "../records/EoTask";
import { EoTaskPackageTransaction } from "../records/EoTaskPackageTransaction";

/**
 * The packaging that travels with a good changes hands when the good does: a delivered good's becomes packaging of
 * the task, any other result of the scan takes it out again. Answers whether the good has such packaging.
 */
export function takeOverScannedPackaging(task: EoTask, goodId: number, isDelivered: boolean): boolean {
  const sums = task.getSummedGoodLevelPackageTransactionsByGoodId(goodId);
  if (!sums.length) return false;
  const delivered = isDelivered ? sums.filter((sum) => sum.in > sum.out) : [];
  const transactions = task.Storage.PackageTransactions;
  if (!delivered.length) {
    transactions.Items = transactions.Items.filter((transaction) => transaction.GoodId !== goodId);
    return true;
  }
  for (const sum of delivered) {
    const transaction = EoTaskPackageTransaction.new({
      TransferIn: 0,
      TransferOut: sum.in - sum.out,
      PackingId: sum.packingId,
      GoodId: goodId,
    });
    const index = transactions.Items.findIndex(
      ({ GoodId, PackingId }) => GoodId === goodId && PackingId === sum.packingId,
    );
    transactions.Items.splice(index < 0 ? transactions.Items.length : index, 1, transaction);
  }
  return true;
}
