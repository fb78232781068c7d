/**
 * What the driver has entered for a task and the company doesn't have. Whatever the office does with the task, that
 * stays until he has sent or dropped it.
 */
import { sameContent } from "../../../helpers/sameContent";
import type { EoTask } from "../records/EoTask";
import { formFields } from "../records/EoTaskCompletion";
import type { EoTaskDetails } from "../records/EoTaskDetails";
import { type EoTaskGood, EoTaskGoodUpdateState } from "../records/EoTaskGood";
import type { EoTaskPackageTransactions } from "../records/EoTaskPackageTransactions";
import { holdsForm, isWorkedOn, referenceOf } from "./workingCopy";

const goodFields: (keyof EoTaskGood)[] = [
  "Parts",
  "Weight",
  "Barcode",
  "Notes",
  "Contents",
  "Packing",
  "Width",
  "Depth",
  "Height",
  "Characteristics",
  "TraceTypeId",
];

/** Only of a task on which he has worked: until then its copies are empty. What he has finished may still be refused. */
export const hasOwnEntries = (task: EoTask) =>
  task.MomentSendTaskCompletion !== 0 || hasChangedForm(task) || hasChangedOrder(task);

/** Name, comment and signature, in the form that lies there. */
export function hasChangedForm(task: EoTask): boolean {
  const { Storage, Details } = task;
  return (
    holdsForm(task) && formFields.some((name) => differ(Storage.Completion[name], Details.Completion[name]))
  );
}

/** Its reference, goods and packaging. */
export const hasChangedOrder = (task: EoTask) =>
  differ(referenceOf(task), task.Details.ReferenceOur) || hasChangedGoods(task);

/** Goods and packaging, which he has entered for this order alone. */
export function hasChangedGoods({ Storage, Details }: EoTask): boolean {
  return (
    Storage.Goods.Items.some((good) => isOwn(good, Details.Goods.Items)) ||
    countsOf(Storage.PackageTransactions) !== countsOf(Details.PackageTransactions)
  );
}

function isOwn(good: EoTaskGood, theirs: readonly EoTaskGood[]): boolean {
  const known = theirs.find(({ GoodId }) => GoodId === good.GoodId);
  if (good.UpdateState === EoTaskGoodUpdateState.RemoveExistingGood) return known !== undefined;
  if (known) return !isSame(good, known);
  // What he has added gets another id at the company.
  return !theirs.some((other) => isSame(good, other));
}

const isSame = (good: EoTaskGood, other: EoTaskGood) =>
  goodFields.every((name) => !differ(good[name], other[name]));

/** The company keeps no rows without an amount, and has its own order. */
function countsOf({ Items }: EoTaskPackageTransactions): string {
  const counted = Items.filter(({ TransferIn, TransferOut }) => TransferIn || TransferOut);
  return counted
    .map(({ PackingId, TransferIn, TransferOut }) => [PackingId, TransferIn, TransferOut].join())
    .sort()
    .join(";");
}

/** Nothing and an empty text are the same entry. */
const differ = (one: unknown, other: unknown) => !sameContent(one || null, other || null);

/** Takes out what others have written in the completion: it says nothing of the orders that are still open. */
export function dropTheirEntries({ Storage, Details }: EoTask) {
  const { Completion: form } = Storage;
  for (const name of formFields) if (!differ(form[name], Details.Completion[name])) form[name] = "";
}

/** A reference that the driver has left alone follows the office, or it would be taken for his and written back. */
export function mergeReference(task: EoTask, { ReferenceOur }: EoTaskDetails) {
  const { Storage, Details } = task;
  const isHis = Storage.IsReopened || differ(Storage.Completion.ReferenceOur, Details.ReferenceOur);
  if (isWorkedOn(task) && !isHis) Storage.Completion.ReferenceOur = ReferenceOur;
}

/** Takes the office's completion over into the form that lies there, but for what the driver has changed in it. */
export function mergeForm(task: EoTask, { Completion: theirs }: EoTaskDetails) {
  const { Completion: form, IsReopened } = task.Storage;
  // Of a task that he has opened again all is his, also what he has left alone.
  if (!holdsForm(task) || IsReopened) return;
  for (const name of formFields) {
    if (!differ(form[name], task.Details.Completion[name])) form[name] = theirs[name];
  }
}
