/**
 * Brings the driver's task list in step with the office's without undoing his work. The tasks are changed in place,
 * since stops and pages hold these very objects; what has to be stored and told is the result.
 */

import { isoDateIsValid } from "../../../helpers/dates";
import { change } from "../../../helpers/make";
import { sameContent } from "../../../helpers/sameContent";
import { sortCollection } from "../../../helpers/sorting";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { mergeForm, mergeReference } from "../entries/ownEntries";
import type { EoQVResponseTasks } from "../records/EoQVResponseTasks";
import { EoTask } from "../records/EoTask";
import type { EoTaskDetails } from "../records/EoTaskDetails";
import { reconstructTaskFlow } from "../records/taskFlow";
import { type CompanyTaskSettings, createTaskSettingsIfNeeded } from "../records/taskSettings";
import { type DepotLoadRules, insertFakeLoadTasksForUnloadOnlyGoods } from "./depotLoadTasks";
import { isCompletedAtCompany, keepDriversWork, mergeTaskCompletionStatus } from "./mergeCompletion";
import { mergeUpdatedGoods, mergeUpdatedPackageTransactions } from "./mergeGoods";
import { takeBackCompletion, takeOverCompletions } from "./officeCompletions";
import { taskHasVisibleChanges } from "./visibleChanges";
import { checkForRemovedTasks, mayLeave, takeBack } from "./withdrawnTasks";

export interface MergeRules {
  readonly companyId: number;
  readonly userId: number;
  readonly operatorId: number;
  readonly companySettings: CompanyTaskSettings;
  /** Of these fields the driver hears nothing when they change. */
  readonly silentFields?: readonly string[];
  /** Only where the company lets its drivers scan at the depot. */
  readonly depotLoad?: DepotLoadRules;
}

/** A task that came or changed. */
interface TaskUpdate {
  task: EoTask;
  isNew: boolean;
  visibleChanges: string[];
  /** The company has a completion of which this device knew nothing. */
  isCompletedAtCompany?: boolean;
}

export interface MergedTasks {
  changed: boolean;
  /** The driver's list in its new order. */
  tasks: EoTask[];
  updates: TaskUpdate[];
  /** What the office no longer lists, without what was put aside before. */
  missing: EoTask[];
  /** The missing tasks that leave the list, since nothing in them waits to be sent or finished. */
  withdrawn: EoTask[];
  /** Tasks that others have completed while the driver worked on them. Those with which he goes on are still started. */
  completedByOthers: EoTask[];
}

export function mergeTasks(
  listed: readonly EoTask[],
  answer: EoQVResponseTasks,
  rules: MergeRules,
): MergedTasks {
  const received = rules.depotLoad
    ? insertFakeLoadTasksForUnloadOnlyGoods(answer, rules.depotLoad)
    : answer.Tasks.Items;
  const { changed, updates } = mergeUpdatedTasksWithTaskList(listed, received, rules);
  const added = updates.filter((update) => update.isNew).map((update) => update.task);
  const tasks = [...listed, ...added];
  const completed = updates.filter((update) => update.isCompletedAtCompany).map((update) => update.task);
  const completedByOthers = completed.filter((task) => task.IsStarted);
  const known = answer.LacksRows ? tasks.filter((task) => !task.IsDeleted).map((task) => task.Details) : [];
  const missing = checkForRemovedTasks(tasks, [...received, ...known]);
  takeOverCompletions(completed, tasks);
  const withdrawn = missing.filter(mayLeave);
  if (!changed && !missing.length) {
    return { changed: false, tasks, updates, missing, withdrawn, completedByOthers };
  }
  const left = new Set(withdrawn);
  return {
    changed: true,
    tasks: inOrder(tasks.filter((task) => !left.has(task))),
    updates,
    missing,
    withdrawn,
    completedByOthers,
  };
}

function inOrder(tasks: EoTask[]): EoTask[] {
  sortCollection(tasks, (one, other) => one.OrderSequence <= other.OrderSequence);
  tasks.forEach((task, i) => {
    task.OrderSequence = i + 1;
  });
  return tasks;
}

/** Once a task has changed, all that follow it count as changed: it may have joined their stop, or left it. */
function mergeUpdatedTasksWithTaskList(
  listed: readonly EoTask[],
  received: EoTaskDetails[],
  rules: MergeRules,
) {
  // The first task with an id counts, so it is entered last.
  const known = new Map([...listed].reverse().map((task) => [task.TaskId, task]));
  const updates: TaskUpdate[] = [];
  let changed = false;
  received.forEach((details, i) => {
    complete(details, rules);
    const task = known.get(details.TaskId);
    if (task && (task.IsDeleted || task.OrderSequence !== i + 1)) {
      task.OrderSequence = i + 1;
      changed = true;
    }
    const update = task ? mergeTask(task, details, rules, changed) : addTask(details, rules, i + 1);
    if (!update) return;
    known.set(update.task.TaskId, update.task);
    updates.push(update);
    changed = true;
  });
  return { changed, updates };
}

/** Adds to a received record what the device makes of it. */
function complete(details: EoTaskDetails, rules: MergeRules) {
  createTaskSettingsIfNeeded(details, rules.companySettings);
  details.Flow = reconstructTaskFlow(details.Flow);
  details.OperatorId = rules.operatorId;
}

function addTask(details: EoTaskDetails, rules: MergeRules, orderSequence: number): TaskUpdate {
  const task = constructNewTaskEntity(details, rules);
  task.OrderSequence = orderSequence;
  return { task, isNew: true, visibleChanges: [] };
}

export function constructNewTaskEntity(
  details: EoTaskDetails,
  { companyId, userId }: Pick<MergeRules, "companyId" | "userId">,
): EoTask {
  const task = new EoTask();
  task.CompanyId = companyId;
  task.UserId = userId;
  task.Details.assign(details);
  const { Completion } = task.Details;
  task.IsAccepted = details.StatusAccepted === 1;
  task.IsCompleted = isoDateIsValid(Completion.DateTimeEnd);
  task.IsStarted = !task.IsCompleted && isoDateIsValid(Completion.DateTimeBegin);
  if (!task.IsCompleted) Completion.DateTimeEnd = "";
  return task;
}

function mergeTask(
  task: EoTask,
  received: EoTaskDetails,
  rules: MergeRules,
  changedBefore: boolean,
): TaskUpdate | null {
  if (isCompletedAtCompany(task, received)) {
    mergeForm(task, received);
    const changes = mergeDetails(task, received, rules);
    // Where the driver works the completion is the news, whatever else has changed.
    return { task, isNew: false, visibleChanges: task.IsStarted ? [] : changes, isCompletedAtCompany: true };
  }
  // The server doesn't know yet what the driver has finished: all that it has of the task is old.
  if (task.RM_StorePod.IsDirty && task.IsCompleted) return null;
  if (task.IsCompletedByOthers && !isoDateIsValid(received.Completion.DateTimeEnd)) takeBackCompletion(task);
  keepDriversWork(task, received);
  if (isOwnTask(task)) keepOwnTask(task.Details, received);
  if (task.IsDeleted) takeBack(task, received);
  const isUnsent = task.RM_StorePod.IsDirty;
  if (isUnsent) keepProgress(task.Details, received);
  const stateChanges = !isUnsent && mergeTaskCompletionStatus(task, received);
  // All that is left in the record is the office's.
  const visibleChanges = sameContent(task.Details, received) ? null : mergeDetails(task, received, rules);
  return visibleChanges || stateChanges || changedBefore
    ? { task, isNew: false, visibleChanges: visibleChanges ?? [] }
    : null;
}

/** Takes the office's changes into the working copy while the server's copy still tells what they are. */
function mergeDetails(task: EoTask, received: EoTaskDetails, rules: MergeRules): string[] {
  mergeUpdatedGoods(received.Goods, task);
  mergeUpdatedPackageTransactions(received, task);
  mergeReference(task, received);
  const visibleChanges = taskHasVisibleChanges(task.Details, received, rules.silentFields);
  task.Details.assign(received);
  return visibleChanges;
}

/**
 * Whether the server doesn't keep how far the driver is with the task: all line-haul tasks, and the scanning at the
 * depot once he has finished it, which he may do with goods missing.
 */
function isOwnTask({ TaskId, Details, IsCompleted, AcceptCount }: EoTask): boolean {
  const isScanning = Details.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning;
  return TaskId < 0 && (!isScanning || (IsCompleted && AcceptCount > 0));
}

/** The office hasn't heard yet that the driver has begun the task or left it. All else in its answer is new. */
function keepProgress({ Completion, StatusAccepted }: EoTaskDetails, received: EoTaskDetails) {
  change(received, { Completion, StatusAccepted });
}

function keepOwnTask({ Completion, Settings, StatusAccepted }: EoTaskDetails, received: EoTaskDetails) {
  change(received, { Completion, Settings, StatusAccepted });
}
