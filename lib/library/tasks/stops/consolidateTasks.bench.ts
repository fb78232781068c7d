/*
 * Measures how long it takes to make the stops again from an unchanged task list, for two sizes of
 * list. The tasks are merged and grouped once beforehand, so that only the repeated grouping is
 * timed.
 */
import { bench, describe } from "vitest";
import { make } from "../../../helpers/make";
import { taskListAnswer } from "../../../testing/fakeTasksSession";
import { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import { mergeTasks } from "../officeList/mergeTasks";
import { type ConsolidationRules, consolidateTasks } from "./consolidateTasks";

const rules: ConsolidationRules = {
  settings: make(EoCompanySettings, { ConsolidateTasks: true }),
  startedTaskId: 2,
  currentTaskId: 2,
  completing: new Set(),
};
const window = { DateTimeBegin: "2027-01-01T08:00:00+01:00", DateTimeEnd: "2027-01-01T12:00:00+01:00" };

/** Two tasks at each address, with five goods each. */
function rebuild(count: number) {
  // Shifting the index right by one pairs neighbours: 0 and 1 both get Lane 0, 2 and 3 get Lane 1.
  const answer = taskListAnswer(
    Array.from({ length: count }, (_, i) => ({
      TaskId: i + 1,
      Address: { Name: "Shop", Street: `Lane ${i >> 1}`, City: "Hill" },
      Requested: window,
      Planned: window,
      Goods: { Items: [1, 2, 3, 4, 5].map((nr) => ({ GoodId: i * 10 + nr, Parts: nr, Packing: "XL" })) },
    })),
  );
  const { tasks } = mergeTasks([], answer, {
    companyId: 3,
    userId: 7,
    operatorId: 70,
    companySettings: new EoCompanySettings(),
  });
  let { stops } = consolidateTasks(tasks, [], rules);
  // Without this a grouping that had failed would still yield a time, but for other work.
  if (stops.length !== count / 2) throw new Error(`${stops.length} stops`);
  return () => {
    // Each round gets the stops of the round before.
    stops = consolidateTasks(tasks, stops, rules).stops;
  };
}

describe("the stops are made again", () => {
  bench("500 tasks, within a frame of 16 ms", rebuild(500));
  bench("5000 tasks, at most 12 times as long", rebuild(5000));
});
