/*
 * Builds three days of work from a table of stops, counted from the moment of the call. Each stop
 * becomes one task, whose id is its place in the table; then it gets its times and its goods.
 * Stops that unload refer to the ids of the tasks that loaded, so they must stand after those, and
 * a stop inserted halfway shifts the ids that later stops rely on. Sorting by time comes last,
 * when the ids have been given out.
 */
import { lastWholeHourAsUnixUTC, unixTimestampToISODate } from "../../helpers/dates";
import { sortCollection } from "../../helpers/sorting";
import { EoRide } from "../../library/lookupTables/EoRide";
import { EoQVResponseTasks } from "../../library/tasks/records/EoQVResponseTasks";
import { EoTaskDetails } from "../../library/tasks/records/EoTaskDetails";
import type { EoTaskGoods } from "../../library/tasks/records/EoTaskGoods";
import { EoTaskPackageTransaction } from "../../library/tasks/records/EoTaskPackageTransaction";
import { MandatoryFillOption } from "../../library/tasks/records/EoTaskSettings";
import { tableSequence } from "./defaultCompanySettings";
import { type Customer, defaultCustomers } from "./defaultCustomers";
import { defaultVehicles } from "./referenceData";

/** Ids in the company's list of task types. */
const load = 1;
/**
 * The four numbers must occur as task type ids in referenceData, where 12 and 13 are the depot
 * kinds of loading and unloading.
 */
const unload = 2;
const depotLoad = 12;
const depotUnload = 13;

/** The days begin at the next whole hour. */
type Day = 1 | 2 | 3;

/**
 * One stop becomes one task. The stops of one order share its number, which is how loading and
 * unloading belong together.
 */
interface Stop {
  order: number;
  /**
   * Left out when the order isn't part of a ride. Otherwise it must be 1 or 2, the rides that
   * defaultTasks makes.
   */
  ride?: number;
  /** Customer and address, both counted from 1. */
  at: readonly [customer: number, address: number];
  /**
   * One of the four constants above. newTask treats any number other than load and depotLoad as
   * unloading.
   */
  type: number;
  /** How many new goods are loaded, or which tasks have loaded what is unloaded. */
  goods: number | readonly number[];
  /** Units picked up and delivered, and the packing. */
  packages?: readonly (readonly [transferIn: number, transferOut: number, packingId: number])[];
  /** The hours of the day. */
  time: readonly [day: Day, begin: number, end: number];
}

/** Task 1 stands first. */
const stops: readonly Stop[] = [
  { order: 1, ride: 1, at: [1, 1], type: depotLoad, goods: 5, packages: [[10, 2, 3]], time: [1, 0, 1] },
  { order: 1, ride: 1, at: [1, 2], type: load, goods: 3, packages: [[1, 0, 3]], time: [1, 1, 2] },
  { order: 1, ride: 1, at: [1, 3], type: unload, goods: [1, 2], time: [1, 2, 3] },
  { order: 2, ride: 1, at: [1, 3], type: load, goods: 3, packages: [[0, 2, 3]], time: [1, 3, 4] },
  { order: 2, ride: 1, at: [1, 4], type: unload, goods: [4], time: [1, 4, 5] },
  {
    order: 3,
    at: [1, 5],
    type: load,
    goods: 7,
    packages: [
      [2, 3, 3],
      [1, 1, 4],
    ],
    time: [1, 5, 6],
  },
  { order: 3, at: [1, 1], type: depotUnload, goods: [6], time: [1, 6, 7] },
  { order: 4, at: [1, 6], type: load, goods: 2, time: [1, 7, 8] },
  { order: 4, at: [1, 1], type: depotUnload, goods: [8], time: [1, 7, 8] },
  { order: 5, at: [1, 1], type: depotLoad, goods: 3, packages: [[2, 4, 3]], time: [1, 8, 9] },
  { order: 5, at: [1, 7], type: unload, goods: [10], time: [1, 9, 10] },
  { order: 6, ride: 2, at: [2, 1], type: depotLoad, goods: 12, time: [2, 1, 1] },
  { order: 6, ride: 2, at: [2, 2], type: load, goods: 2, time: [2, 1, 2] },
  { order: 6, ride: 2, at: [2, 3], type: load, goods: 2, time: [2, 2, 3] },
  { order: 6, ride: 2, at: [2, 4], type: unload, goods: [12, 13], time: [2, 3, 4] },
  { order: 6, ride: 2, at: [2, 5], type: unload, goods: [14], time: [2, 4, 5] },
  { order: 7, at: [3, 1], type: depotLoad, goods: 3, packages: [[8, 0, 3]], time: [3, 0, 1] },
  { order: 7, at: [3, 2], type: unload, goods: [17], time: [3, 1, 1] },
  { order: 8, at: [3, 1], type: depotLoad, goods: 10, packages: [[4, 1, 2]], time: [3, 0, 1] },
  { order: 8, at: [3, 2], type: unload, goods: [19], time: [3, 1, 2] },
  { order: 8, at: [3, 1], type: depotLoad, goods: 1, time: [3, 0, 1] },
  { order: 8, at: [3, 4], type: unload, goods: [21], time: [3, 2, 3] },
  { order: 9, at: [3, 1], type: depotLoad, goods: 10, time: [3, 0, 1] },
  { order: 9, at: [3, 5], type: unload, goods: [23], time: [3, 3, 4] },
  { order: 10, at: [3, 6], type: load, goods: 5, packages: [[2, 1, 3]], time: [3, 6, 7] },
  { order: 10, at: [3, 1], type: depotUnload, goods: [25], time: [3, 7, 8] },
];

/** The work of three days: 26 tasks of 10 orders, two of them planned as rides. */
export function defaultTasks(createGoods: (count: number) => EoTaskGoods): EoQVResponseTasks {
  // In milliseconds. A call at 10:20 lets the first day begin at 11:00, so no task has begun yet
  // when the data are made.
  const firstDay = lastWholeHourAsUnixUTC() + 3_600_000;
  // Day 2, hour 3 is (1 * 24 + 3) = 27 hours after the start. The days are stretches of 24 hours
  // from that start, not calendar days.
  const at = (day: Day, hour: number) =>
    unixTimestampToISODate(firstDay + ((day - 1) * 24 + hour) * 3_600_000);
  const customers = defaultCustomers();
  const answer = new EoQVResponseTasks();
  const tasks = answer.Tasks.Items;

  for (const stop of stops) {
    // The length grows only at the push below, so the first task gets id 1 and the ids follow the
    // table.
    const task = newTask(tasks.length + 1, stop, customers);
    const [day, begin, end] = stop.time;
    task.Planned.assign({ DateTimeBegin: at(day, begin), DateTimeEnd: at(day, end) });
    // Requested starts out with the same times as Planned.
    task.Requested.assign(task.Planned);
    // The very same records: what becomes of a good shows where it is unloaded too.
    task.Goods =
      typeof stop.goods === "number"
        ? createGoods(stop.goods)
        : Object.assign(createGoods(0), {
            Items: stop.goods.flatMap((taskId) => answer.byTaskId(taskId)?.Goods.Items ?? []),
          });
    // Pushed at the end of the round, so byTaskId finds only earlier tasks. Task 3 unloads [1, 2]
    // and gets the 5 goods of task 1 and the 3 of task 2, eight in all. An id that isn't there yet
    // adds no goods and raises no error.
    tasks.push(task);
  }
  // The dates are compared as text, which gives the order of time because they are all written in
  // the same ISO form. From here on the position no longer tells the id: task 19 begins at hour 0
  // of the third day and comes before task 18, which begins at hour 1.
  sortCollection(tasks, (a, b) => a.Planned.DateTimeBegin <= b.Planned.DateTimeBegin);
  // These hours are written out by hand and not taken from the stops. Both rides run until hour 5,
  // when their last stops end, so a change of those times has to be made here as well.
  answer.Rides.Items = [
    EoRide.new({ RideId: 1, StartMomentAta: at(1, 0), EndMomentAtd: at(1, 5), VehicleName: vehicle() }),
    EoRide.new({ RideId: 2, StartMomentAta: at(2, 0), EndMomentAtd: at(2, 5), VehicleName: vehicle() }),
  ];
  return answer;
}

/**
 * Both rides get the first vehicle, as brand, model and the licence number in brackets. With no
 * vehicles at all the name is empty.
 */
function vehicle(): string {
  const [first] = defaultVehicles();
  return first ? `${first.Brand} ${first.Model} (${first.LicenceNumber})` : "";
}

function newTask(taskId: number, { order, ride, at, type, packages }: Stop, customers: Customer[]) {
  const [customerNumber, addressNumber] = at;
  // The table counts from 1 and the arrays from 0, so [2, 1] is customers[1] with Addresses[0].
  // The cast silences the compiler about a missing customer, so stops may only name customers 1 to
  // 3.
  const customer = customers[customerNumber - 1] as Customer;
  const task = new EoTaskDetails();
  // Operator 1 is the driver in defaultOperators; with another number requestTasks would leave the
  // task out of his list. TaskTypeId tells only loading from unloading, so type 12 becomes 1 and
  // 13 becomes 2, while TaskTypeIdEx keeps the exact type.
  task.assign({
    TaskId: taskId,
    OrderId: order,
    RideId: ride,
    OperatorId: 1,
    Sequence: tableSequence,
    TaskTypeId: type === load || type === depotLoad ? 1 : 2,
    TaskTypeIdEx: type,
    LogoId: customer.LogoId,
    LogoSeq: 5,
    Client: customer,
    Address: customer.Addresses[addressNumber - 1],
    Completion: { DateTimeBegin: "", DateTimeEnd: "" },
    Settings: { MandatoryFillPopOrPod: MandatoryFillOption.NameRequired },
  });
  // [10, 2, 3] means 10 units in, 2 out, of packing 3 in the company's list. A stop without
  // packages gets an empty list.
  task.PackageTransactions.Items = (packages ?? []).map(([TransferIn, TransferOut, PackingId]) =>
    EoTaskPackageTransaction.new({ TransferIn, TransferOut, PackingId }),
  );
  return task;
}
