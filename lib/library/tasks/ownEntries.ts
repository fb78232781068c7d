/**
 * What the driver has entered for a task and the company doesn't have. Whatever the office does with the task, that
 * stays until he has sent or dropped it.
 */
import { sameContent } from "../../helpers/sameContent";
import type { EoTask } from "./EoTask";
import { formFields } from "./EoTaskCompletion";
import type { EoTaskDetails } from "./EoTaskDetails";
import { type EoTaskGood, EoTaskGoodUpdateState } from "./EoTaskGood";
import type { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";
import { holdsForm, isWorkedOn } from "./workingCopy";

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

export const hasOwnEntries = (task: EoTask) => hasOwnForm(task) || hasOwnGoods(task);

export function hasOwnForm(task: EoTask): boolean {
  const { Storage, Details } = task;
  const { Completion: form } = Storage;
  const isEdited = (name: (typeof formFields)[number]) => differ(form[name], Details.Completion[name]);
  const isOwn = Storage.IsReopened || formFields.some(isEdited);
  return holdsForm(task) && (isOwn || differ(form.ReferenceOur, Details.ReferenceOur));
}

/** Goods and packaging. */
export function hasOwnGoods(task: EoTask): boolean {
  const { Storage, Details } = task;
  return (
    isWorkedOn(task) &&
    (Storage.IsReopened ||
      Storage.Goods.Items.some((good) => isOwn(good, Details.Goods.Items)) ||
      countsOf(Storage.PackageTransactions) !== countsOf(Details.PackageTransactions))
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
export function keepOwnForm({ Storage, Details }: EoTask) {
  const { Completion: form } = Storage;
  for (const name of formFields) if (!differ(form[name], Details.Completion[name])) form[name] = "";
}

/** An untouched reference follows the office, or it would be taken for the driver's and written back. */
export function mergeReference(task: EoTask, { ReferenceOur }: EoTaskDetails) {
  const { Storage, Details } = task;
  const isUntouched = holdsForm(task) && !differ(Storage.Completion.ReferenceOur, Details.ReferenceOur);
  if (isUntouched && !Storage.IsReopened) Storage.Completion.ReferenceOur = ReferenceOur;
}

/**
 * The same for the rest of the form once the office has completed the task. Until then its copy says nothing of the form:
 * who opens a stop again empties that at the company.
 */
export function mergeForm(task: EoTask, { Completion }: EoTaskDetails) {
  const { Storage, Details } = task;
  if (!holdsForm(task) || Storage.IsReopened) return;
  for (const name of formFields) {
    if (!differ(Storage.Completion[name], Details.Completion[name])) {
      Storage.Completion[name] = Completion[name];
    }
  }
}
