/**
 * Goods that a ride delivers but none of its tasks loads are taken along from the depot. For each delivery with such
 * goods the device makes a task of its own, in which the driver scans them before the ride. The server never sees it.
 */

import { isoDateIsValid } from "../../../helpers/dates";
import { make } from "../../../helpers/make";
import type { EoRide } from "../../lookupTables/EoRide";
import { TaskKind } from "../../lookupTables/EoTaskTypeEx";
import type { EoTraceType } from "../../lookupTables/EoTraceType";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { EoGoodCounterPartAddress } from "../records/EoGoodCounterPartAddress";
import type { EoQVResponseTasks } from "../records/EoQVResponseTasks";
import { EoTaskDetails } from "../records/EoTaskDetails";
import type { EoTaskGood } from "../records/EoTaskGood";
import { EoTaskPlanned } from "../records/EoTaskPlanned";
import { EoTaskRequested } from "../records/EoTaskRequested";
import { EoTaskSettings } from "../records/EoTaskSettings";

export interface DepotLoadRules {
  /** What happens when the driver goes on with goods unscanned. */
  readonly scanContinueWhileIncomplete: number;
  /** The trace types with which a good of the task counts as loaded. */
  traceTypesOf(details: EoTaskDetails): readonly EoTraceType[];
  /** The driver has finished this ride's scanning, whatever the goods say. */
  isScanningFinished(rideId: number): boolean;
}

/** The answer's tasks with the device's own before the first task of their ride. */
export function insertFakeLoadTasksForUnloadOnlyGoods(
  answer: EoQVResponseTasks,
  rules: DepotLoadRules,
): EoTaskDetails[] {
  const tasksOfRide = new Map<number, EoTaskDetails[]>(answer.Rides.Items.map((ride) => [ride.RideId, []]));
  for (const details of answer.Tasks.Items) tasksOfRide.get(details.RideId)?.push(details);
  const toInsert = new Map(
    answer.Rides.Items.map((ride) => [
      ride.RideId,
      depotLoadTasksOf(ride, tasksOfRide.get(ride.RideId) ?? [], rules),
    ]),
  );
  return answer.Tasks.Items.flatMap((details) => {
    const own = toInsert.get(details.RideId) ?? [];
    toInsert.delete(details.RideId);
    return [...own, details];
  });
}

/** The scanning for the last delivery comes first, as the goods go into the vehicle. */
function depotLoadTasksOf(ride: EoRide, tasks: EoTaskDetails[], rules: DepotLoadRules): EoTaskDetails[] {
  const loaded = tasks.filter((details) => details.IsLoadTask).flatMap((details) => details.Goods.Items);
  const loadedGoodIds = new Set(loaded.map((good) => good.GoodId));
  return tasks
    .filter((details) => details.IsUnloadTask)
    .map((details) => createDepotLoadTaskFromUnloadTask(details, ride, loadedGoodIds, rules))
    .filter((details) => details !== null)
    .reverse();
}

export function createDepotLoadTaskFromUnloadTask(
  unloadTask: EoTaskDetails,
  ride: EoRide,
  loadedGoodIds: ReadonlySet<number>,
  rules: DepotLoadRules,
): EoTaskDetails | null {
  const goods = unloadTask.Goods.Items.filter((good) => !loadedGoodIds.has(good.GoodId));
  if (!goods.length) return null;
  const details = new EoTaskDetails();
  details.TaskId = -unloadTask.TaskId;
  details.OrderId = unloadTask.OrderId;
  details.RideId = ride.RideId;
  details.Address = ride.AddressStart;
  details.TaskTypeId = TaskKind.load;
  details.TaskTypeIdEx = TaskTypesIdEx.depotLoadScanning;
  details.StatusAccepted = 1;
  details.Requested = EoTaskRequested.new({
    DateTimeBegin: ride.StartMomentPta,
    DateTimeEnd: ride.EndMomentPta,
  });
  details.Planned = EoTaskPlanned.new({ DateTimeBegin: ride.StartMomentPta });
  details.Goods.Items = goods.map((good) => createDepotLoadGoodFromUnloadGood(good, unloadTask)).reverse();
  details.Settings = make(EoTaskSettings, {
    ScanContinueWhileIncomplete: rules.scanContinueWhileIncomplete,
  });
  const isDelivered = isoDateIsValid(unloadTask.Completion.DateTimeEnd);
  if (isDelivered || rules.isScanningFinished(ride.RideId) || isLoaded(details, rules)) {
    details.Completion.DateTimeBegin = ride.StartMomentPta;
    details.Completion.DateTimeEnd = ride.StartMomentPta;
  }
  return details;
}

function isLoaded(details: EoTaskDetails, rules: DepotLoadRules): boolean {
  const loadedTypes = new Set(rules.traceTypesOf(details).map((type) => type.TraceTypeId));
  return details.Goods.Items.every(
    (good) => good.TracePercentage === 100 || loadedTypes.has(good.TraceTypeId ?? Number.NaN),
  );
}

export function createDepotLoadGoodFromUnloadGood(good: EoTaskGood, unloadTask: EoTaskDetails): EoTaskGood {
  const depotGood = good.clone();
  const sender = depotGood.CounterpartAddress;
  depotGood.SenderAddress = sender?.Name === "" ? clientAsSender(unloadTask) : sender;
  depotGood.CounterpartAddress = new EoGoodCounterPartAddress();
  depotGood.CounterpartAddress.assign(unloadTask.Address);
  return depotGood;
}

function clientAsSender({ Client }: EoTaskDetails): EoGoodCounterPartAddress {
  return make(EoGoodCounterPartAddress, { Name: Client.Name, Phone: Client.Phone });
}
