/** Puts what the driver entered for a stop where the server gets it from. */

import { KVOError } from "../../../base/KVOError";
import { isoDateIsValid, isoDateToUnixTimestamp, unixTimestampToISODate } from "../../../helpers/dates";
import { change } from "../../../helpers/make";
import { copyCompletion, emptyWorkingCopy, isWorkedOn, referenceOf } from "../entries/workingCopy";
import type { EoTask } from "../records/EoTask";
import type { EoTaskCompletion } from "../records/EoTaskCompletion";
import { type EoTaskGood, EoTaskGoodUpdateState } from "../records/EoTaskGood";
import type { EoTaskPosition } from "../records/EoTaskPosition";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";

/** Fails where a list has a hole, and takes out packaging that the company no longer has. */
export function checkConsolidatedTaskCompletionStorage(
  { Tasks }: EoConsolidatedTask,
  isKnownPacking: (packingId: number) => boolean,
) {
  for (const { TaskId, Storage } of Tasks) {
    const { PackageTransactions, Goods } = Storage;
    requireNoHole(PackageTransactions.Items, `Task #${TaskId}.PackingTransaction`);
    PackageTransactions.Items = PackageTransactions.Items.filter(({ PackingId }) =>
      isKnownPacking(PackingId),
    );
    requireNoHole(Goods.Items, `Task #${TaskId}.Good`);
  }
}

function requireNoHole(items: readonly unknown[], name: string) {
  const hole = items.findLastIndex((item) => !item);
  if (hole >= 0) throw new KVOError(`${name} #${hole} is unassigned!`);
}

/** What is true of a completion beside what the driver has entered. */
interface CompletionFacts {
  /** When the driver completed the stop, which may be a moment ago. */
  readonly now: number;
  readonly position: EoTaskPosition | null;
}

export function completeStop(
  { FirstTask, Storage, Tasks }: EoConsolidatedTask,
  { now, position }: CompletionFacts,
) {
  const form = Storage.Completion;
  form.DateTimeBegin = FirstTask.Details.Completion.DateTimeBegin;
  if (!endsAfterBegin(form)) form.DateTimeEnd = unixTimestampToISODate(now);
  form.Position = position;
  for (const task of Tasks) completeTask(task, form, now);
  // Stored with the rest: after a restart the next visit would find what belongs to this one.
  Tasks.forEach(emptyWorkingCopy);
}

function endsAfterBegin({ DateTimeBegin, DateTimeEnd }: EoTaskCompletion): boolean {
  return (
    isoDateIsValid(DateTimeEnd) &&
    isoDateToUnixTimestamp(DateTimeEnd) >= isoDateToUnixTimestamp(DateTimeBegin)
  );
}

function completeTask(task: EoTask, form: EoTaskCompletion, now: number) {
  const { Details, Storage } = task;
  task.markCompleted();
  change(task, { IsCompletedByOthers: false, MomentSendTaskCompletion: now });
  Details.StatusAccepted = 1;
  Details.ReferenceOur = referenceOf(task);
  copyCompletion(form, Details.Completion);
  Details.Completion.ReferenceOur = Details.ReferenceOur;
  if (!isWorkedOn(task)) return;
  Details.PackageTransactions.assign(Storage.PackageTransactions);
  Details.Goods.assign(Storage.Goods);
  for (const good of Details.Goods.Items) markNew(good);
}

/** In what an earlier version has stored a good may have lost the mark before the company had it. */
function markNew(good: EoTaskGood) {
  const { AddNewGood, UpdateExistingGood } = EoTaskGoodUpdateState;
  if (good.GoodId < 0 && good.UpdateState === UpdateExistingGood) good.UpdateState = AddNewGood;
}
