/*
 * Builds the message that reports a task to the server, with helpers that derive the state, the
 * packaging and the completion. The further the task has got, the more is sent: packaging in each
 * state, the begin once it is started, and the whole completion, goods and references once it is
 * completed. What doesn't apply is left undefined and so stays out of the JSON.
 */
import { make } from "../../../helpers/make";
import { quorvaSupportsMultiOperatorUploads } from "../../../helpers/serverCapabilities";
import { EoQVStorePod, StorePodTaskState } from "./EoQVStorePod";
import type { EoTask } from "./EoTask";
import { EoTaskCompletion } from "./EoTaskCompletion";
import type { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";

/** The message for the task's state at this moment, built from the server's copy: completing a task puts the driver's input there. */
export function createStorePod(task: EoTask, serverVersion: string, operatorId: number): EoQVStorePod {
  // An older server gets no operator, and neither does a newer one when the id is 0, since 0 means
  // unknown.
  const takesOperator = quorvaSupportsMultiOperatorUploads(serverVersion);
  const { PackageTransactions, Goods, ReferenceYour, ReferenceOur } = task.Details;
  const completed = task.IsCompleted;
  return EoQVStorePod.new({
    TaskId: task.TaskId,
    TaskStateId: taskState(task),
    OperatorId: (takesOperator && operatorId) || undefined,
    PackageTransactions: withUnits(PackageTransactions),
    Completion: completionOf(task),
    UpdatedGoods: completed ? Goods.clone() : undefined,
    ReferenceYour: completed ? (ReferenceYour ?? undefined) : undefined,
    ReferenceOur: completed ? (ReferenceOur ?? undefined) : undefined,
  });
}

/**
 * Tested from the last state back, since a completed task may still be marked as started or busy.
 */
function taskState(task: EoTask): StorePodTaskState {
  if (task.IsCompleted) return StorePodTaskState.Completed;
  if (task.IsStarted) return StorePodTaskState.Started;
  return task.IsBusy ? StorePodTaskState.Busy : StorePodTaskState.Planned;
}

function withUnits(planned: EoTaskPackageTransactions): EoTaskPackageTransactions {
  // The filter works on a clone, so the task itself keeps its entries without units.
  const transactions = planned.clone();
  transactions.Items = transactions.Items.filter(
    ({ TransferIn, TransferOut }) => TransferIn !== 0 || TransferOut !== 0,
  );
  return transactions;
}

function completionOf({ IsCompleted, IsStarted, Details }: EoTask): EoTaskCompletion | undefined {
  if (!IsCompleted && !IsStarted) return undefined;
  const { Completion } = Details;
  // A start sends a fresh completion with just its begin, so a name or signature already in
  // Details stays behind.
  const sent = IsCompleted
    ? Completion.clone()
    : make(EoTaskCompletion, { DateTimeBegin: Completion.DateTimeBegin });
  // An empty position would be taken for a place.
  sent.Position ??= undefined;
  return sent;
}
