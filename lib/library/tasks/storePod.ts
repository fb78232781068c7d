/*
 * Builds the message that reports a task's state to the server. The state decides what goes along:
 * a completed task sends its whole form, goods and references, a started one just its begin time,
 * any other no completion at all. Packaging is cloned before it is filtered, so the task keeps its
 * full list.
 */
import { make } from "../../helpers/make";
import { quorvaSupportsMultiOperatorUploads } from "../../helpers/serverCapabilities";
import { EoQVStorePod, StorePodTaskState } from "./EoQVStorePod";
import type { EoTask } from "./EoTask";
import { EoTaskCompletion } from "./EoTaskCompletion";
import type { EoTaskDetails } from "./EoTaskDetails";

/** The message for the task's state at this moment, built from the server's copy: completing a task puts the driver's input there. */
export function createStorePod(task: EoTask, serverVersion: string, operatorId: number): EoQVStorePod {
  const message = new EoQVStorePod();
  message.TaskId = task.TaskId;
  message.TaskStateId = taskState(task);
  // An id of 0 means that the operator isn't known; the field then stays unset, as it does for
  // servers that can't take it.
  if (operatorId && quorvaSupportsMultiOperatorUploads(serverVersion)) message.OperatorId = operatorId;
  message.PackageTransactions = task.Details.PackageTransactions.clone();
  // Lines with nothing in and nothing out are left out; a negative amount stays.
  message.PackageTransactions.Items = message.PackageTransactions.Items.filter(
    ({ TransferIn, TransferOut }) => TransferIn !== 0 || TransferOut !== 0,
  );
  if (task.IsCompleted) addCompletedWork(message, task.Details);
  else if (task.IsStarted) message.Completion = begunAt(task.Details.Completion.DateTimeBegin);
  // An empty position would be taken for a place.
  if (message.Completion) message.Completion.Position ??= undefined;
  return message;
}

/**
 * The furthest state is asked first, because the flags add up: a started stop is busy too, and
 * would otherwise be reported as Busy.
 */
function taskState(task: EoTask): StorePodTaskState {
  if (task.IsCompleted) return StorePodTaskState.Completed;
  if (task.IsStarted) return StorePodTaskState.Started;
  return task.IsBusy ? StorePodTaskState.Busy : StorePodTaskState.Planned;
}

function addCompletedWork(message: EoQVStorePod, details: EoTaskDetails) {
  message.Completion = details.Completion.clone();
  message.UpdatedGoods = details.Goods.clone();
  message.ReferenceYour = details.ReferenceYour ?? undefined;
  message.ReferenceOur = details.ReferenceOur ?? undefined;
}

function begunAt(begin: string): EoTaskCompletion {
  return make(EoTaskCompletion, { DateTimeBegin: begin });
}
