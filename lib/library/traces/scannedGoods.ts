/** What a scan does to the goods of a stop. */
import { change } from "../../helpers/make";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import { isWorkedOn } from "../tasks/entries/workingCopy";
import type { EoTask } from "../tasks/records/EoTask";
import { EoTaskGood, EoTaskGoodUpdateState } from "../tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import { Barcode } from "./Barcode";

export interface FoundGood {
  good: EoTaskGood | null;
  subTask: EoTask | null;
  taskIdsConsolidated: number[];
}

export const taskIdsOf = (stop: EoConsolidatedTask) => stop.Tasks.map((task) => task.TaskId);

/** Of several goods with the same barcode the first that isn't scanned yet. */
export function findGood(
  stop: EoConsolidatedTask,
  barcode: Barcode,
  typesOfScanned: readonly EoTraceType[],
): FoundGood {
  const found = goodsWith(barcode, stop);
  const scanned = found.length > 1 ? stop.goodsWithTraceType(...typesOfScanned) : [];
  const next =
    found.find(({ good }) => !scanned.includes(good)) ??
    // Those of before this stop count as well.
    found.find(({ good }) => !stop.hasScanned(good.GoodId)) ??
    found[0];
  return { good: null, subTask: null, ...next, taskIdsConsolidated: taskIdsOf(stop) };
}

/** Capitals count only where they tell goods apart: typed by hand, a barcode often has none. */
function goodsWith(barcode: Barcode, { Tasks }: EoConsolidatedTask) {
  const goods = Tasks.flatMap((subTask) => subTask.Goods.Items.map((good) => ({ good, subTask })));
  const exact = goods.filter(({ good }) => barcode.matches(good.Barcode) || barcode.matchesGood(good.GoodId));
  if (exact.length) return exact;
  const { inCapitals } = barcode;
  return goods.filter(
    ({ good }) =>
      inCapitals.matches(new Barcode(good.Barcode).inCapitals) || inCapitals.matchesGood(good.GoodId),
  );
}

export function markGood(good: EoTaskGood, { Color, Percentage, TraceTypeId }: EoTraceType) {
  change(good, { TraceColor: Color, TracePercentage: Percentage, TraceTypeId });
}

/**
 * As the driver has it at the stop, also when he has left that. The office's copy stays as it is: what is alike in both
 * follows the next list.
 */
export const scannedGoodOf = (task: EoTask, goodId: number) =>
  (isWorkedOn(task) ? task.Storage : task).Goods.findByGoodId(goodId);

/** Marks the good in each task that has it. Answers these tasks. */
export function markGoods(tasks: readonly EoTask[], goodId: number, type: EoTraceType): EoTask[] {
  return tasks.filter((task) => {
    const good = scannedGoodOf(task, goodId);
    if (good) markGood(good, type);
    return good !== null;
  });
}

/** Notes that the task has scanned the good. Answers whether that is new. */
export function rememberScan({ Storage: { ScannedGoodIds } }: EoTask, goodId: number): boolean {
  const isNew = !ScannedGoodIds.includes(goodId);
  if (isNew) ScannedGoodIds.push(goodId);
  return isNew;
}

/** A good that only this device knows; the server gives it an id of its own when the task is completed. */
export function newGood(
  barcode: string,
  packing: string,
  task: EoTask,
  tasks: readonly EoTask[],
): EoTaskGood {
  const good = new EoTaskGood();
  good.GoodId = newGoodId(task, tasks);
  good.Barcode = barcode;
  good.Parts = 1;
  good.Packing = packing;
  good.UpdateState = EoTaskGoodUpdateState.AddNewGood;
  return good;
}

/** Below the ids of the task, and not that of a new good in another one: the office may make one stop of them. */
function newGoodId(task: EoTask, tasks: readonly EoTask[]): number {
  const ids = task.Goods.Items.map((good) => good.GoodId).filter(Number.isSafeInteger);
  let id = ids.reduce((lowest, one) => Math.min(lowest, one) - 1, -1);
  const copies = [task, ...tasks].flatMap(({ Storage, Details }) => [Storage.Goods, Details.Goods]);
  const taken = new Set(copies.flatMap(({ Items }) => Items.map((good) => good.GoodId)));
  while (taken.has(id)) id -= 1;
  return id;
}
