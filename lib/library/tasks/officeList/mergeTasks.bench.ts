/*
 * Measures mergeTasks on a long list in which one task in the middle gets other instructions at
 * each run. The first merge and the building of both answers happen before the measured function
 * is returned, so they don't count in its time.
 */
import { bench, describe } from "vitest";
import { taskListAnswer } from "../../../testing/fakeTasksSession";
import { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import { type MergeRules, mergeTasks } from "./mergeTasks";

const rules: MergeRules = {
  companyId: 3,
  userId: 7,
  operatorId: 70,
  companySettings: new EoCompanySettings(),
};
const address = { Name: "Shop", Street: "Lane 1", StreetOnly: "Lane", City: "Hill", PostalCode: "1011" };

function good(GoodId: number) {
  const PackageTransactions = { Items: [{ PackingId: 4, TransferIn: 1, GoodId }] };
  return {
    GoodId,
    Barcode: `871${GoodId}`,
    Parts: 2,
    Weight: 12.5,
    Packing: "XL",
    CounterpartAddress: address,
    PackageTransactions,
  };
}

/**
 * Good ids stay unique over the list: the task at index 3 has goods 31 to 35.
 */
function received(count: number, changed: string) {
  return taskListAnswer(
    Array.from({ length: count }, (_, i) => ({
      TaskId: i + 1,
      TaskTypeId: 2,
      StatusAccepted: 1,
      Client: { Name: `Client ${i}` },
      Address: { ...address, HouseNumber: `${i}` },
      Instructions: i === Math.floor(count / 2) ? changed : "Ring twice",
      Goods: { Items: [1, 2, 3, 4, 5].map((nr) => good(i * 10 + nr)) },
    })),
  );
}

/** Two answers that differ in one task, taken in turn: each brings one change. */
function mergeOneChange(count: number) {
  const answers = [received(count, "one"), received(count, "other")] as const;
  const { tasks } = mergeTasks([], received(count, "one"), rules);
  let turn = 0;
  return () => {
    // The list starts with "one", so turn 1 has to bring "other"; beginning with "one" would
    // change nothing and throw.
    turn += 1;
    const { updates } = mergeTasks(tasks, answers[turn % 2 === 0 ? 0 : 1], rules);
    // Tasks behind the changed one are reported too, but after it: of 500 tasks updates[0] is the
    // one at index 250.
    if (!updates[0]?.visibleChanges.length) throw new Error("The change was not found");
  };
}

describe("an answer in which one task changed", () => {
  bench("500 tasks, within a frame of 16 ms", mergeOneChange(500));
  bench("5000 tasks, at most 12 times as long", mergeOneChange(5000));
});
