import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";

/** Whether money changes hands at a task: for the goods, or as a deposit on what carries them. */
export function involvesMoney(
  { Details, PackageTransactions }: EoTask,
  depositOf: (packingId: number) => number,
): boolean {
  const movesDeposit = PackageTransactions.Items.some(
    ({ TransferIn, TransferOut, PackingId }) => (TransferIn || TransferOut) && depositOf(PackingId),
  );
  return Details.CashOnDelivery !== 0 || movesDeposit;
}
