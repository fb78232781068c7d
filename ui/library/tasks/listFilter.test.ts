/*
 * Checks what a search through one stop finds: parts of its texts, whole barcodes, and the labels
 * made from the ids of its goods.
 */
import { expect, test } from "vitest";
import { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import { mergeTasks } from "../../../lib/library/tasks/officeList/mergeTasks";
import { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { taskListAnswer } from "../../../lib/testing/fakeTasksSession";
import { searchIn } from "./listFilter";

const rules = { companyId: 3, userId: 7, operatorId: 70, companySettings: new EoCompanySettings() };
const [first, second] = mergeTasks(
  [],
  taskListAnswer([
    { TaskId: 4711, OrderId: 88, Address: { City: "Leiden", Premise: null }, ReferenceYour: "GB-1" },
    {
      TaskId: 4712,
      Instructions: "Ring twice",
      Goods: { Items: [{ GoodId: 12 }, { GoodId: 13, Barcode: " BC7 ", Contents: "Frozen peas" }] },
    },
  ]),
  rules,
).tasks;
if (!first || !second) throw new Error("There are no tasks");
/**
 * One stop with two tasks, so matches have to come from both.
 */
const stop = EoConsolidatedTask.new(first);
stop.addTask(second);

// Zeros in a label fall away, as ids are compared as numbers: zqg0000000012 is 12, while zqg1
// matches neither 12 nor 13. The premise that is null mustn't turn into a word that can be found.
test.each([
  ["leid", true],
  ["47", true],
  ["88", true],
  ["gb-1", true],
  ["ring", true],
  ["peas", true],
  ["today, 9", true],
  ["lodz", true],
  ["istanbul", true],
  ["bc7", true],
  ["bc", false],
  ["zqg0000000012", true],
  ["zqg12", true],
  ["zqg1", false],
  ["zqg", false],
  ["null", false],
  ["peas\nbc7", false],
])("whoever looks for %s finds the stop: %s", (wanted, isFound) => {
  expect(searchIn(stop, "Leiden Today, 9:00 Łódź İstanbul")(wanted)).toBe(isFound);
});
