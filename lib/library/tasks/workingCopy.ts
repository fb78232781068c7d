/**
 * The copies in which the driver works, apart from what the office sends. Goods and packaging have one for each
 * task; the completion form of a stop lives in the copy of its first task.
 */
import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { EoTaskCompletion } from "./EoTaskCompletion";
import { EoTaskGoods } from "./EoTaskGoods";
import { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";

export const isWorkedOn = ({ Storage }: EoTask) => Storage.StorageInitState !== "Uninitialized";
export const holdsForm = ({ Storage }: EoTask) => Storage.StorageInitState === "FirstTask";

/** Also takes over that there is no position. */
export function copyCompletion(from: EoTaskCompletion, to: EoTaskCompletion) {
  to.assign(from);
  to.Position = from.Position?.clone() ?? null;
}

/** The driver keeps his copies from the first start until the stop is completed, which empties them. */
export function setUpWorkingCopies({ FirstTask, Storage, Tasks }: EoConsolidatedTask) {
  if (holdsForm(FirstTask)) return;
  copyCompletion(FirstTask.Details.Completion, Storage.Completion);
  Storage.Completion.ReferenceOur = FirstTask.Details.ReferenceOur;
  for (const task of Tasks) if (!isWorkedOn(task)) setUpGoods(task);
  Storage.StorageInitState = "FirstTask";
}

export function setUpGoods({ Storage, Details }: EoTask) {
  Storage.PackageTransactions.assign(Details.PackageTransactions);
  Storage.Goods.assign(Details.Goods);
  Storage.StorageInitState = "SubTask";
}

/** For a stop that has another first task than before. */
export function moveForm(from: EoTask, to: EoTask) {
  if (!isWorkedOn(to)) setUpGoods(to);
  const { Completion, IgnoreMissingScans, ZIZUSigned } = from.Storage;
  const referenceIsEdited = Completion.ReferenceOur !== from.Details.ReferenceOur;
  copyCompletion(Completion, to.Storage.Completion);
  // Each task has its own; one that the driver left alone must not be taken for his.
  if (!referenceIsEdited) to.Storage.Completion.ReferenceOur = to.Details.ReferenceOur;
  Object.assign(to.Storage, { IgnoreMissingScans, ZIZUSigned, StorageInitState: "FirstTask" });
  copyCompletion(new EoTaskCompletion(), Completion);
  Object.assign(from.Storage, { IgnoreMissingScans: "", ZIZUSigned: false, StorageInitState: "SubTask" });
}

export function emptyWorkingCopy({ Storage }: EoTask) {
  copyCompletion(new EoTaskCompletion(), Storage.Completion);
  Storage.PackageTransactions.assign(new EoTaskPackageTransactions());
  Storage.Goods.assign(new EoTaskGoods());
  Storage.StorageInitState = "Uninitialized";
}
