/**
 * How the office's changes of goods and packaging reach a task on which the driver works:
 * they are taken over wherever he has not changed the same thing.
 */

import { change } from "../../../helpers/make";
import { sameContent } from "../../../helpers/sameContent";
import { copyGood, isWorkedOn } from "../entries/workingCopy";
import type { GoodChange } from "../records/EoQVNotifyGoodsChanged";
import type { EoTask } from "../records/EoTask";
import type { EoTaskDetails } from "../records/EoTaskDetails";
import { type EoTaskGood, EoTaskGoodUpdateState } from "../records/EoTaskGood";
import type { EoTaskGoods } from "../records/EoTaskGoods";
import { holdsUnprocessedWork } from "./mergeCompletion";
import { goodHasVisibleChanges } from "./visibleChanges";

/** Answers whether a good was changed or added; `newGoods` is the server's new list. */
export function mergeUpdatedGoods(newGoods: EoTaskGoods, task: EoTask): boolean {
  if (!isWorkedOn(task) || sameContent(task.Details.Goods, newGoods)) return false;
  for (const good of newGoods.Items) takeOverId(task, good);
  const changed = newGoods.Items.filter((good) => mergeUpdatedGood(task, good));
  deleteObsoleteGoodsFromTask(task, newGoods);
  return changed.length > 0;
}

/** The company gives a good that the driver has added an id of its own. His copy takes that id, and keeps his changes. */
function takeOverId({ Storage }: EoTask, { GoodId, Barcode }: EoTaskGood) {
  const { Goods, ScannedGoodIds } = Storage;
  const added = Goods.Items.find((good) => good.GoodId < 0 && good.Barcode === Barcode);
  if (!added || Goods.findByGoodId(GoodId)) return;
  Storage.ScannedGoodIds = ScannedGoodIds.map((id) => (id === added.GoodId ? GoodId : id));
  change(added, { GoodId, UpdateState: EoTaskGoodUpdateState.UpdateExistingGood });
}

/** Merges one good into the working copy. The server's copy still holds the good as the driver got it. */
export function mergeUpdatedGood(task: EoTask, newGood: EoTaskGood): boolean {
  const working = task.Storage.Goods.findByGoodId(newGood.GoodId);
  if (!working) {
    task.Storage.Goods.Items.push(copyGood(newGood));
    return true;
  }
  const received = task.Details.Goods.findByGoodId(newGood.GoodId);
  // Without the good as it was nobody can tell what the driver has changed: all of it stays.
  if (
    !received ||
    task.Storage.IsReopened ||
    working.UpdateState === EoTaskGoodUpdateState.RemoveExistingGood
  )
    return false;
  return mergeFields(received, newGood, working);
}

function mergeFields(before: EoTaskGood, after: EoTaskGood, working: EoTaskGood): boolean {
  if (sameContent(before, after)) return false;
  // A clone, since nested records must not be shared with another task's good.
  const update = after.clone();
  const names = working._fields as (keyof EoTaskGood)[];
  const taken = names.filter(
    (name) => !sameContent(before[name], after[name]) && sameContent(working[name], before[name]),
  );
  for (const name of taken) change(working, { [name]: update[name] });
  return taken.length > 0;
}

/** Answers whether a good was removed. What the driver added himself stays. */
export function deleteObsoleteGoodsFromTask(task: EoTask, newGoods: EoTaskGoods): boolean {
  const { Goods } = task.Storage;
  const listed = new Set(newGoods.Items.map((good) => good.GoodId));
  const kept = Goods.Items.filter(
    (good) => good.UpdateState === EoTaskGoodUpdateState.AddNewGood || listed.has(good.GoodId),
  );
  return Goods.replaceCollection(kept).length > kept.length;
}

/** Packaging is taken over as a whole, and only until the driver changes any of it. */
export function mergeUpdatedPackageTransactions(details: EoTaskDetails, task: EoTask): boolean {
  const received = task.Details.PackageTransactions;
  const working = task.Storage.PackageTransactions;
  if (!isWorkedOn(task) || sameContent(details.PackageTransactions, received)) return false;
  if (task.Storage.IsReopened || !sameContent(received, working)) return false;
  working.assign(details.PackageTransactions);
  return true;
}

/**
 * Takes goods that the office changed into both copies of a task that holds them. Answers what the driver has to
 * know of it, or null when the task stays as it is.
 */
export function mergeChangedGoods(task: EoTask, changes: readonly GoodChange[]): string[] | null {
  // Its goods are as the driver left them, and the server doesn't know them yet.
  if (holdsUnprocessedWork(task)) return null;
  const before = task.Goods.clone();
  const merged = changes.filter((change) => {
    const held = before.findByGoodId(Number(change.GoodId));
    if (!held) return false;
    const received = task.Details.Goods.findByGoodId(held.GoodId);
    return mergeChangedGood(task, changedGood(received ?? held, change));
  });
  if (!merged.length) return null;
  const isVisible = merged.some(({ GoodId }) => {
    const [old, updated] = [before, task.Goods].map((goods) => goods.findByGoodId(Number(GoodId)));
    return old && updated && goodHasVisibleChanges(old, updated);
  });
  return isVisible ? ["goodsChanged"] : [];
}

/**
 * What the office has left out stays. So do the addresses: the other end of a good's transport differs from task to
 * task, and the office names only one.
 */
function changedGood(held: EoTaskGood, change: GoodChange): EoTaskGood {
  const good = held.clone();
  good.assign(change);
  if (held.CounterpartAddress) good.CounterpartAddress = held.CounterpartAddress.clone();
  if (held.SenderAddress) good.SenderAddress = held.SenderAddress.clone();
  return good;
}

function mergeChangedGood(task: EoTask, good: EoTaskGood): boolean {
  const changesWork = isWorkedOn(task) && mergeUpdatedGood(task, good);
  const { Items } = task.Details.Goods;
  const index = Items.findIndex((received) => received.GoodId === good.GoodId);
  if (index < 0 || sameContent(Items[index], good)) return changesWork;
  Items[index] = good.clone();
  return true;
}
