import { type EoQVStorePod, StorePodTaskState } from "../../library/tasks/records/EoQVStorePod";
import type { EoTaskDetails } from "../../library/tasks/records/EoTaskDetails";
import { EoTaskGood, EoTaskGoodUpdateState } from "../../library/tasks/records/EoTaskGood";
import type { ZQDataSet } from "./ZQDataSet";

const accepted = 1;
const cancelled = 2;

const statusAccepted: Record<number, number> = {
  [StorePodTaskState.Planned]: 0,
  [StorePodTaskState.Busy]: accepted,
  [StorePodTaskState.Started]: accepted,
  [StorePodTaskState.Coretask]: accepted,
  [StorePodTaskState.Completed]: accepted,
  [StorePodTaskState.Cancelled]: cancelled,
};

/** Takes over what the driver did. The same message may come again when its answer was lost. */
export function storePod(data: ZQDataSet, task: EoTaskDetails, message: EoQVStorePod) {
  task.StatusAccepted = statusAccepted[message.TaskStateId] ?? task.StatusAccepted;
  task.Completion.assign(message.Completion);
  for (const name of ["ReferenceYour", "ReferenceOur"] as const) {
    const reference = message[name];
    if (reference) task[name] = reference;
  }
  task.PackageTransactions.assign(message.PackageTransactions);
  task.Sequence += 1;
  for (const good of message.UpdatedGoods?.Items ?? []) updateGood(data, task, good);
}

function updateGood(data: ZQDataSet, task: EoTaskDetails, good: EoTaskGood) {
  if (good.UpdateState === EoTaskGoodUpdateState.AddNewGood) return addGood(data, task, good);
  // What is unloaded in one task was loaded in another.
  for (const { Goods } of data.Tasks.Tasks.Items) {
    const known = Goods.findByGoodId(good.GoodId);
    if (!known) continue;
    if (good.UpdateState === EoTaskGoodUpdateState.UpdateExistingGood) known.assign(good);
    if (good.UpdateState === EoTaskGoodUpdateState.RemoveExistingGood) {
      Goods.Items.splice(Goods.Items.indexOf(known), 1);
    }
  }
}

/** The good gets an id of its own here, and counts once, however often the device sends it. */
function addGood(data: ZQDataSet, task: EoTaskDetails, good: EoTaskGood) {
  const key = [task.TaskId, good.GoodId, good.Barcode].join();
  const known = task.Goods.findByGoodId(data.addedGoods.get(key) ?? good.GoodId);
  const GoodId = known?.GoodId ?? data.getNextGoodId();
  const added = known ?? new EoTaskGood();
  added.assign(good);
  added.GoodId = GoodId;
  if (known) return;
  task.Goods.Items.push(added);
  data.addedGoods.set(key, GoodId);
}
