/*
 * Turns a task's type numbers into its wording and into the CSS classes of its stop's icon. Both
 * functions prefer the extended type and fall back on the plain one, but by different rules, so
 * text and icon can follow different numbers. They keep no state.
 */
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import type { EoTask } from "../../../lib/library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { TextTable } from "../../translations/textTable";

type TaskTexts = TextTable["controllers"]["TaskController"];

/**
 * A type without an entry here is drawn after its plain type.
 */
const icons: Readonly<Record<number, string>> = {
  [TaskTypesIdEx.unknown]: "fa-box unknown",
  [TaskTypesIdEx.pickup]: "fa-box pickup",
  [TaskTypesIdEx.deliver]: "fa-box deliver",
  [TaskTypesIdEx.swap]: "fa-box swap",
  [TaskTypesIdEx.return]: "fa-box retour",
  [TaskTypesIdEx.attachContainer]: "fa-truck-container attach",
  [TaskTypesIdEx.detachContainer]: "fa-truck-container detach",
  [TaskTypesIdEx.coupleTrailer]: "fa-truck couple",
  [TaskTypesIdEx.decoupleTrailer]: "fa-truck decouple",
  [TaskTypesIdEx.break]: "fa-mug pause",
  [TaskTypesIdEx.rest]: "fa-bed rest",
  [TaskTypesIdEx.depotLoad]: "fa-warehouse pickup depot",
  [TaskTypesIdEx.depotUnload]: "fa-warehouse deliver depot",
  [TaskTypesIdEx.depotRideStart]: "fa-warehouse pickup depot",
  [TaskTypesIdEx.depotRideEnd]: "fa-warehouse deliver depot",
  [TaskTypesIdEx.returnLoad]: "fa-box pickup return",
  [TaskTypesIdEx.returnUnload]: "fa-box deliver return",
  [TaskTypesIdEx.depotLoadScanning]: "fa-scanner pickup-scan",
};

/** What is done at a task, in a word or two. Its type may be one of the company's own. */
export function taskTypeText(
  { Details: { TaskTypeId, TaskTypeIdEx } }: EoTask,
  texts: TaskTexts,
  nameOfOwnType: (type: number) => string | undefined,
): string {
  // Only null or undefined gives way to the plain type: 0 is looked up as label 0. The cast hides
  // that the label may be missing.
  const ofEveryCompany = texts[`TaskTypeExLabel${TaskTypeIdEx ?? TaskTypeId}` as keyof TaskTexts];
  const ofCompany = TaskTypeIdEx ? nameOfOwnType(TaskTypeIdEx) : undefined;
  return ofEveryCompany ?? ofCompany ?? texts.TaskTypeExLabelUnknown;
}

/** The classes of a stop's sign. A type of the company's own looks like what it is to the office: load or unload. */
export function stopIconClasses({ FirstTask, TaskCount }: EoConsolidatedTask): string {
  const { TaskTypeId, TaskTypeIdEx } = FirstTask.Details;
  // Unlike in the text, 0 falls back too. Type 23 has no icon, so with plain type 2 it becomes
  // "fa-box deliver".
  const type = TaskTypeIdEx && icons[TaskTypeIdEx] ? TaskTypeIdEx : TaskTypeId;
  const state = FirstTask.IsCompleted && "completed";
  // The filter drops the false of an uncompleted task and an icon that was not found.
  return ["fal", state, TaskCount > 1 ? "multiple" : "single", icons[type]].filter(Boolean).join(" ");
}
