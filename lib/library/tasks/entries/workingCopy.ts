/**
 * The copies in which the driver works, apart from what the office sends. Each task has its own goods, packaging and
 * reference. The completion form of a stop lies in the copy of one of them, and each knows in which.
 */

import { isoDateIsValid } from "../../../helpers/dates";
import { change } from "../../../helpers/make";
import type { EoTask } from "../records/EoTask";
import { EoTaskCompletion, formFields } from "../records/EoTaskCompletion";
import { type EoTaskGood, EoTaskGoodUpdateState } from "../records/EoTaskGood";
import { EoTaskGoods } from "../records/EoTaskGoods";
import { EoTaskPackageTransactions } from "../records/EoTaskPackageTransactions";
import { EoTaskStorage } from "../records/EoTaskStorage";

export const isWorkedOn = ({ Storage }: EoTask) => Storage.StorageInitState !== "Uninitialized";

/** The driver began the task himself, which isn't true of all that is started. */
export const isBegun = ({ Storage }: EoTask) => isoDateIsValid(Storage.OwnBegin);

/** From now on he has begun it himself, at the time that shows. */
export function adoptBegin({ Storage, Details }: EoTask) {
  Storage.OwnBegin = Details.Completion.DateTimeBegin;
}

/** A form lies there: the one of its stop, or another one that waits until the office parts the orders again. */
export const holdsForm = ({ Storage }: EoTask) => Storage.StorageInitState === "FirstTask";

/** The form that lies there is the one of its stop. */
export const isFormTask = ({ TaskId, Storage }: EoTask) => Storage.FormTaskId === TaskId;

/** Something stands in the form that lies there, also if the company has the same. */
export function holdsFilledForm(task: EoTask): boolean {
  const { Completion: form, IgnoreMissingScans, ZIZUSigned } = task.Storage;
  const isFilled = formFields.some((name) => form[name]) || form.ReferenceOur !== task.Details.ReferenceOur;
  return holdsForm(task) && (isFilled || IgnoreMissingScans !== "" || ZIZUSigned);
}

/** An earlier version stored it only where a form shows it: elsewhere an empty one says nothing. */
export function referenceOf(task: EoTask): string {
  const { ReferenceOur } = task.Storage.Completion;
  return holdsForm(task) ? ReferenceOur : ReferenceOur || task.Details.ReferenceOur;
}

/** Also takes over that there is no position. */
export function copyCompletion(from: EoTaskCompletion, to: EoTaskCompletion) {
  to.assign(from);
  to.Position = from.Position?.clone() ?? null;
}

/**
 * Makes the form of one task that of all these; without one they have none. The driver keeps his copies from the first
 * start until the stop is completed, which empties them. Answers the tasks that have changed.
 */
export function shareForm(tasks: readonly EoTask[], formTask: EoTask | undefined): EoTask[] {
  const FormTaskId = formTask?.TaskId ?? 0;
  const changed = tasks.filter(
    (task) => task.Storage.FormTaskId !== FormTaskId || (formTask !== undefined && !isWorkedOn(task)),
  );
  for (const task of changed) {
    if (formTask && !isWorkedOn(task)) setUpCopy(task);
    task.Storage.FormTaskId = FormTaskId;
  }
  if (formTask && !holdsForm(formTask)) setUpForm(formTask);
  return changed;
}

function setUpCopy(task: EoTask) {
  copyOrder(task);
  task.Storage.StorageInitState = "SubTask";
}

/** All but the form as the company has it: nothing there is the driver's any more. */
export function copyOrder({ Storage, Details }: EoTask) {
  Storage.IsReopened = false;
  Storage.Completion.ReferenceOur = Details.ReferenceOur;
  Storage.PackageTransactions.assign(Details.PackageTransactions);
  Storage.Goods.Items = Details.Goods.Items.map(copyGood);
}

/**
 * A good that the driver added has an id of this phone's own, and is new to the company, until its list has brought the
 * company's own id. Still marked as new then, it would be added once more.
 */
export function copyGood(good: EoTaskGood): EoTaskGood {
  const copy = good.clone();
  if (good.GoodId > 0) copy.UpdateState = EoTaskGoodUpdateState.UpdateExistingGood;
  return copy;
}

function setUpForm(task: EoTask) {
  fillForm(task, task.Details.Completion);
  task.Storage.StorageInitState = "FirstTask";
}

/** For a task that leaves its stop with the form in its copy. */
export function moveForm(from: EoTask, to: EoTask) {
  fillForm(to, from.Storage.Completion);
  change(to.Storage, { ...besideForm(from.Storage), StorageInitState: "FirstTask" });
  fillForm(from, new EoTaskCompletion());
  change(from.Storage, { ...besideForm(new EoTaskStorage()), StorageInitState: "SubTask" });
}

/** What the driver has settled for the whole stop beside the form's fields. */
const besideForm = ({ IgnoreMissingScans, SignedFreightDocuments, ZIZUSigned }: EoTaskStorage) => ({
  IgnoreMissingScans,
  SignedFreightDocuments,
  ZIZUSigned,
});

/** The reference is each task's own, and so is when the driver began. */
function fillForm(task: EoTask, values: EoTaskCompletion) {
  const { Completion: form } = task.Storage;
  const own = { DateTimeBegin: task.Storage.OwnBegin, ReferenceOur: referenceOf(task) };
  copyCompletion(values, form);
  change(form, own);
}

export function emptyWorkingCopy({ Storage }: EoTask) {
  copyCompletion(new EoTaskCompletion(), Storage.Completion);
  Storage.PackageTransactions.assign(new EoTaskPackageTransactions());
  Storage.Goods.assign(new EoTaskGoods());
  change(Storage, { StorageInitState: "Uninitialized", FormTaskId: 0, IsReopened: false });
}

/** Nobody else has what he has finished: he finds it as he left it, with its times, and finishes once more. */
export function keepAsCorrection({ TaskId, Details, Storage }: EoTask) {
  copyCompletion(Details.Completion, Storage.Completion);
  Storage.PackageTransactions.assign(Details.PackageTransactions);
  Storage.Goods.assign(Details.Goods);
  change(Storage, { StorageInitState: "FirstTask", FormTaskId: TaskId, IsReopened: true });
}

/**
 * The office wants him there once more: what he has done for the visit that is over doesn't count for the next one. Only
 * a correction that he has left stays.
 */
export function endVisit(task: EoTask) {
  task.HasPicture = false;
  change(task.Storage, { ...besideForm(new EoTaskStorage()), ScannedGoodIds: [] });
}
