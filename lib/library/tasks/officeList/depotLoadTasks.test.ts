/*
 * Checks how the device's own depot tasks are made from the deliveries of a ride: where they land
 * in the list, which addresses their goods get and when they count as done. Each test builds an
 * answer with the single ride 5 from plain objects and runs it through the insertion, replacing
 * only the rules it is about.
 */
import { expect, test } from "vitest";
import { taskListAnswer } from "../../../testing/fakeTasksSession";
import { type DepotLoadRules, insertFakeLoadTasksForUnloadOnlyGoods } from "./depotLoadTasks";

const rules: DepotLoadRules = {
  scanContinueWhileIncomplete: 2,
  traceTypesOf: () => [],
  isScanningFinished: () => false,
};
const ride = { RideId: 5, StartMomentPta: "2027-03-01T06:00:00+01:00", AddressStartCity: "Depot" };
const task = (TaskId: number, TaskTypeId: number, goods: object[], values: object = {}) => ({
  TaskId,
  TaskTypeId,
  RideId: 5,
  Goods: { Items: goods },
  ...values,
});
const goods = (...ids: number[]) => ids.map((GoodId) => ({ GoodId }));
const insert = (tasks: object[], other: Partial<DepotLoadRules> = {}) =>
  insertFakeLoadTasksForUnloadOnlyGoods(taskListAnswer(tasks, [ride]), { ...rules, ...other });

// Task 1 loads goods 1 and 2, so delivery 2 still needs 3, delivery 3 needs 4 and 5, and delivery
// 4 needs nothing and gets no task. Task 9 belongs to ride 4, which the answer doesn't list, and
// passes through untouched.
test("what a ride delivers without loading it is scanned at the depot first, the last delivery's goods before all", () => {
  const tasks = [
    task(9, 2, goods(1), { RideId: 4 }),
    task(1, 1, goods(1, 2)),
    task(2, 2, goods(1, 3)),
    task(3, 2, goods(4, 5)),
    task(4, 2, goods(2)),
  ];
  const result = insert(tasks);
  expect(result.map((details) => details.TaskId)).toEqual([9, -3, -2, 1, 2, 3, 4]);
  const [, forThree, forTwo] = result;
  // The goods within a task are turned round as well, like the deliveries.
  expect(forThree?.Goods.Items.map((good) => good.GoodId)).toEqual([5, 4]);
  expect(forTwo?.Goods.Items.map((good) => good.GoodId)).toEqual([3]);
  expect(forTwo).toMatchObject({
    TaskTypeId: 1,
    TaskTypeIdEx: 100,
    StatusAccepted: 1,
    Address: { City: "Depot" },
    Requested: { DateTimeBegin: ride.StartMomentPta },
    Settings: { ScanContinueWhileIncomplete: 2 },
    Completion: { DateTimeEnd: "1899-12-30T00:00:00+01:00" },
  });
});

// The goods come out reversed, so the senders read from good 3 to good 1. Only an empty name
// brings in the client; a good without any counterpart address keeps none.
test("a depot good comes from its sender, or from the client where that has no name, and goes to the delivery", () => {
  const sent = [
    { GoodId: 1, CounterpartAddress: { Name: "Mill" } },
    { GoodId: 2, CounterpartAddress: {} },
    { GoodId: 3 },
  ];
  const delivery = task(2, 2, sent, {
    Client: { Name: "Ann", Phone: "12" },
    Address: { City: "Hill", Region: "North" },
  });
  const [depotTask, original] = insert([delivery]);
  const senders = depotTask?.Goods.Items.map((good) => good.SenderAddress);
  expect(senders?.map((sender) => sender?.Name)).toEqual([undefined, "Ann", "Mill"]);
  expect(depotTask?.Goods.Items.map((good) => good.CounterpartAddress?.City)).toEqual([
    "Hill",
    "Hill",
    "Hill",
  ]);
  // The depot good is a clone, so the delivery's own good must still show its sender.
  expect(original?.Goods.Items[0]?.CounterpartAddress?.Name).toBe("Mill");
});

// One reason is enough to be done. In the fourth row none applies: no trace type counts as loaded.
test.each<[string, object, Partial<DepotLoadRules>, boolean]>([
  ["everything is loaded", { TracePercentage: 100 }, {}, true],
  ["the scans say so", { TraceTypeId: 8 }, { traceTypesOf: () => [{ TraceTypeId: 8 }] as never }, true],
  ["the driver has finished it", {}, { isScanningFinished: (rideId) => rideId === 5 }, true],
  ["a good was never scanned", {}, {}, false],
  ["it is delivered already", {}, {}, true],
])("depot scanning is done or not when %s", (name, good, other, isDone) => {
  // The row's name decides here whether the delivery has an end, so renaming that row changes what
  // it tests.
  const Completion = name.includes("delivered") ? { DateTimeEnd: "2027-03-01T09:00:00+01:00" } : {};
  const [depotTask] = insert([task(2, 2, [{ GoodId: 1, ...good }], { Completion })], other);
  // A finished depot task bears the ride's planned start as its end.
  expect(depotTask?.Completion.DateTimeEnd === ride.StartMomentPta).toBe(isDone);
});
