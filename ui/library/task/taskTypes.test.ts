import { expect, test } from "vitest";
import { make } from "../../../lib/helpers/make";
import { EoTask } from "../../../lib/library/tasks/records/EoTask";
import { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { english } from "../../translations/textTable";
import { stopIconClasses, taskTypeText } from "./taskTypes";

test.each<[type: number | null, plainType: number, text: string, icon: string]>([
  [null, 2, "unload", "fa-box deliver"],
  [0, 1, "unknown", "fa-box pickup"],
  [100, 1, "load scanning", "fa-scanner pickup-scan"],
  [9, 0, "break", "fa-mug pause"],
  [23, 2, "Washing", "fa-box deliver"],
  [24, 7, "unknown", "fa-truck couple"],
])("a task of type %s (%i) reads '%s' and looks like '%s'", (TaskTypeIdEx, TaskTypeId, text, icon) => {
  const task = new EoTask();
  Object.assign(task.Details, { TaskTypeId, TaskTypeIdEx });
  const nameOfOwnType = (type: number) => (type === 23 ? "Washing" : undefined);
  expect(taskTypeText(task, english.controllers.TaskController, nameOfOwnType)).toBe(text);
  expect(stopIconClasses(EoConsolidatedTask.new(task))).toBe(`fal single ${icon}`);
});

test("a stop's sign shows that it has several tasks and that they are done", () => {
  const stop = EoConsolidatedTask.new(make(EoTask, { IsCompleted: true }));
  stop.addTask(new EoTask());
  expect(stopIconClasses(stop)).toBe("fal completed multiple fa-box unknown");
});
