/**
 * Where a company counts packaging by address, its drivers see one amount for the whole stop. The server wants one for
 * each task: what the driver enters is dealt out over them, and adds up to it to the unit.
 */
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoTaskPackageTransaction } from "../../../../lib/library/tasks/records/EoTaskPackageTransaction";
import type { Edit } from "./edits";

type SharingTask = Pick<EoTask, "TaskId" | "PackageTransactions">;

const areAlike = (one: EoTaskPackageTransaction, other: EoTaskPackageTransaction) =>
  one.PackingId === other.PackingId && one.GoodId === other.GoodId;

/** Changes the packaging of all these tasks as if they had one list. */
export function editTogether(tasks: readonly SharingTask[], edit: Edit) {
  const sums = consolidatePackagingTransactions(tasks);
  edit(sums);
  const parts = dividePackagingTransactions(sums, tasks);
  for (const { TaskId, PackageTransactions } of tasks) PackageTransactions.Items = parts.get(TaskId) ?? [];
}

/** The packaging of all these tasks as one list of its own. */
export function consolidatePackagingTransactions(tasks: readonly SharingTask[]): EoTaskPackageTransaction[] {
  const sums: EoTaskPackageTransaction[] = [];
  for (const transaction of tasks.flatMap((task) => task.PackageTransactions.Items)) {
    const sum = sums.find((other) => areAlike(other, transaction));
    if (sum) {
      sum.TransferIn += transaction.TransferIn;
      sum.TransferOut += transaction.TransferOut;
    } else sums.push(transaction.clone());
  }
  return sums;
}

/** Each task's part, by its id. A good's own packaging stays together, at the first task that has it. */
export function dividePackagingTransactions(
  sums: readonly EoTaskPackageTransaction[],
  tasks: readonly SharingTask[],
): Map<number, EoTaskPackageTransaction[]> {
  const parts = new Map(tasks.map(({ TaskId }) => [TaskId, [] as EoTaskPackageTransaction[]]));
  // By their digits, as the office's system does: 10 before 9.
  const inTurn = tasks.map(({ TaskId }) => TaskId).sort((a, b) => (String(a) < String(b) ? -1 : 1));
  for (const sum of sums) {
    if (sum.GoodId) {
      const home = tasks.find(({ PackageTransactions }) =>
        PackageTransactions.Items.some((other) => areAlike(other, sum)),
      );
      parts.get(home?.TaskId ?? 0)?.push(sum.clone());
      continue;
    }
    inTurn.forEach((taskId, turn) => {
      const partOf = (units: number) => share(units, inTurn.length, turn);
      const part = EoTaskPackageTransaction.new({
        TransferIn: partOf(sum.TransferIn),
        TransferOut: partOf(sum.TransferOut),
        PackingId: sum.PackingId,
      });
      parts.get(taskId)?.push(part);
    });
  }
  return parts;
}

/** What one of several gets when units are dealt out one by one; `turn` counts from 0. */
const share = (units: number, count: number, turn: number) =>
  Math.floor((Math.max(0, units) + count - 1 - turn) / count);
