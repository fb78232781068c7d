/*
 * Checks `canEditGoodsOf` in each listed mode against three stops of one task: loading, unloading
 * and rest.
 */
import { expect, test } from "vitest";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import { GoodEditingEnabledModeOption as Mode } from "../../../../lib/library/session/companySettings/options";
import { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { canEditGoodsOf } from "./goodEditing";

/**
 * Only the task type is set, since the rule under test depends on nothing else of the stop.
 */
function stopOf(TaskTypeId: number) {
  const task = new EoTask();
  Object.assign(task.Details, { TaskTypeId });
  return EoConsolidatedTask.new(task);
}

test.each([
  [undefined, { load: true, unload: true }],
  [Mode.Undefined, { load: false, unload: false }],
  [Mode.AllowNone, { load: false, unload: false }],
  [Mode.AllowLoad, { load: true, unload: false }],
  [Mode.AllowUnload, { load: false, unload: true }],
  [Mode.AllowLoadAndUnload, { load: true, unload: true }],
])("in the mode %s goods can be corrected at stops to %j", (GoodEditingEnabledMode, expected) => {
  // The older switch stays on throughout, so the rows that expect false prove that a mode, once
  // set, outweighs it.
  const canEdit = (taskType: number) =>
    canEditGoodsOf(stopOf(taskType), { GoodEditingEnabled: true, GoodEditingEnabledMode });
  expect({ load: canEdit(1), unload: canEdit(2) }).toEqual(expected);
  // Holds in each mode, even where both loading and unloading are allowed.
  expect(canEdit(TaskTypesIdEx.rest)).toBe(false);
});
