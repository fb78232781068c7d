/*
 * Checks that the built-in tasks of ZQDataSet fit together, and what a test can replace in them.
 * The first test reads a fresh set; the second changes a good in one set, hands the tasks to
 * another and follows how its good ids go on.
 */
import { expect, test } from "vitest";
import type { EoTaskDetails } from "../../library/tasks/records/EoTaskDetails";
import { SimulatedZQVersion, ZQDataSet } from "./ZQDataSet";

const company = { DefaultEndPoint: ["office", 5263] as const, CompanyId: "example" };

const goodIds = (tasks: EoTaskDetails[]) =>
  tasks.flatMap((task) => task.Goods.Items.map((good) => good.GoodId)).sort((a, b) => a - b);

test("whatever an order loads is unloaded, and every ride has room for its tasks", () => {
  const { Tasks } = new ZQDataSet(company);
  const tasks = Tasks.Tasks.Items;
  for (const order of new Set(tasks.map((task) => task.OrderId))) {
    const ofOrder = tasks.filter((task) => task.OrderId === order);
    const unloaded = goodIds(ofOrder.filter((task) => task.IsUnloadTask));
    expect(unloaded).toEqual(goodIds(ofOrder.filter((task) => task.IsLoadTask)));
  }
  const loaded = goodIds(tasks.filter((task) => task.IsLoadTask));
  // The set drops repeats, so equal sizes mean that no good is loaded twice.
  expect(new Set(loaded).size).toBe(loaded.length);

  const begins = tasks.map((task) => task.Planned.DateTimeBegin);
  // Compared as texts, which is the order of time only while all have the same offset.
  expect(begins).toEqual(begins.toSorted());
  for (const ride of Tasks.Rides.Items) {
    const ofRide = tasks.filter((task) => task.RideId === ride.RideId);
    expect(ofRide).toHaveLength(5);
    expect(Date.parse(ofRide[0]?.Planned.DateTimeBegin ?? "")).toBeGreaterThanOrEqual(
      Date.parse(ride.StartMomentAta),
    );
    expect(ofRide.at(-1)?.Planned.DateTimeEnd).toBe(ride.EndMomentAtd);
  }
});

test("a test can bring data of its own, but no other version of the server", () => {
  const { Tasks } = new ZQDataSet(company);
  const last = Tasks.Tasks.Items.at(-1)?.Goods.Items[0];
  Object.assign(last ?? {}, { GoodId: 500 });
  const data = new ZQDataSet(company, { Operators: [], Tasks }, ({ CompanySettings }) =>
    CompanySettings.assign({ VersionKarvo: "2055.1.0.#0", DebugMode: true }),
  );
  expect(data.Operators).toEqual([]);
  expect(data.CompanySettings).toMatchObject({ VersionKarvo: SimulatedZQVersion, DebugMode: true });
  // getNextGoodId starts after the highest id in the tasks, here 500, and gives 501; createGoods
  // goes on to 502. The order counts: called first, createGoods would start from 0.
  expect([data.getNextGoodId(), data.createGoods(1).Items[0]?.Barcode]).toEqual([501, "BC00000502"]);
});
