/*
 * Checks which trace type ids a task gets from the company's settings, and how a table of the
 * office takes their place. The tests share the settings and the ready-made tasks and only read
 * them, so their order doesn't matter.
 */
import { expect, test } from "vitest";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import { EoTask } from "../tasks/records/EoTask";
import {
  giveDefaultTraceTypeIdForTask,
  giveTraceTypeIdsForTask,
  giveTraceTypeIdUnknownForTask,
  giveTraceTypesForTask,
  type TraceTypeRules,
  traceTypesOfScanned,
} from "./traceTypesPerTask";

/**
 * Each setting has an id of its own, so an expected list shows where it came from. Of "5, x,0,7"
 * only 5 and 7 survive.
 */
const settings = {
  TraceTypeIdGet: 1,
  TraceTypeIdBring: 2,
  TraceTypeIdDepotLoad: 3,
  TraceTypeIdReturns: 4,
  AlternativeTraceTypeIdsGet: "11",
  AlternativeTraceTypeIdsBring: "5, x,0,7",
  AlternativeTraceTypeIdsDepotLoad: "33",
  TraceTypeIdUnknownGetVersionChecked: 91,
  TraceTypeIdUnknownBringVersionChecked: 92,
};
/**
 * The zero and the repeated 50 show that the office's lists are passed on unfiltered, unlike the
 * company's ids.
 */
const extended = { standard: 50, alternative: [51, 0], completion: [50, 50, 52] };
const rules = (table: unknown = false): TraceTypeRules => ({
  settings,
  extended: table,
  types: [7, 2, 99].map((TraceTypeId) => ({ TraceTypeId }) as EoTraceType),
});

const task = (TaskTypeId: number, TaskTypeIdEx: number | null = null) => {
  const made = new EoTask();
  Object.assign(made.Details, { TaskTypeId, TaskTypeIdEx });
  return made;
};
const load = task(1);
const unload = task(2);
const depot = task(1, 100);
const other = task(3);

// The switches mean: only alternatives, with returns, all for completion. The fourth case gets 1
// and 11 first, then the whole unload list 2, 4, 5, 7.
test.each<[string, EoTask, [boolean, boolean, boolean], number[]]>([
  ["unload", unload, [false, true, false], [2, 4, 5, 7]],
  ["unload, alternatives", unload, [true, false, false], [5, 7]],
  ["load", load, [false, true, false], [1, 11]],
  ["load, all that count", load, [false, true, true], [1, 11, 2, 4, 5, 7]],
  ["depot scanning", depot, [false, false, false], [3, 33]],
  ["other", other, [false, true, true], []],
])("trace types of a task: %s", (_case, { Details }, switches, ids) => {
  expect(giveTraceTypeIdsForTask(rules(), Details, ...switches)).toEqual(ids);
});

test("the office's own table for a task type takes the place of the settings", () => {
  const special = task(2, 8);
  const own = rules({ 8: extended });
  expect(giveTraceTypeIdsForTask(own, special.Details, false, true, false)).toEqual([50, 51, 0, 4]);
  // With the last switch on, the completion list wins over the other two: no 4 for returns is
  // added.
  expect(giveTraceTypeIdsForTask(own, special.Details, true, true, true)).toEqual([50, 50, 52]);
  expect(giveDefaultTraceTypeIdForTask(own, special)).toBe(50);
});

// One table for each way to fail: not an object, no entry, a null entry, a standard of 0, a list
// missing. Each falls back to 2, the company's id for unloading.
test.each([
  true,
  {},
  { 8: null },
  { 8: { ...extended, standard: 0 } },
  { 8: { ...extended, completion: undefined } },
])("the table %j counts for nothing", (table) =>
  expect(giveDefaultTraceTypeIdForTask(rules(table), task(2, 8))).toBe(2),
);

test("the preselected type, and the one of an unknown barcode", () => {
  const tasks = [load, unload, depot, other];
  expect(tasks.map((one) => giveDefaultTraceTypeIdForTask(rules(), one))).toEqual([1, 2, 3, -1]);
  expect(tasks.map((one) => giveTraceTypeIdUnknownForTask(rules(), one))).toEqual([91, 92, 91, -1]);
});

test("a good counts as scanned also with the result of one that nobody announced", () => {
  const types = [2, 92, 99].map((TraceTypeId) => ({ TraceTypeId }) as EoTraceType);
  // 2 is in the task's own list, so 92 for unknown goods counts too; 99 is in neither.
  expect(traceTypesOfScanned({ ...rules(), types }, unload)).toEqual(types.slice(0, 2));
  // The company gives scans no results.
  expect(traceTypesOfScanned({ ...rules(), types: types.slice(1) }, unload)).toEqual([]);
  // The office's own table need not list returned goods.
  const own = {
    ...rules({ 8: extended }),
    types: [4, 52].map((TraceTypeId) => ({ TraceTypeId }) as EoTraceType),
  };
  expect(traceTypesOfScanned(own, task(2, 8))).toEqual(own.types);
});

test("the types themselves come in the company's order; an unknown id has none", () => {
  const types = giveTraceTypesForTask(rules(), unload.Details, false, true, false);
  // Ids 4 and 5 are asked for too, but no type in the rules has them.
  expect(types.map((type) => type.TraceTypeId)).toEqual([7, 2]);
});
