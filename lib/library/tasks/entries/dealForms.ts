import type { EoTask } from "../records/EoTask";
import { dropTheirEntries, hasOwnEntries } from "./ownEntries";
import { type DriversTasks, heirOf, type Stop } from "./stopHeir";
import {
  adoptBegin,
  emptyWorkingCopy,
  holdsFilledForm,
  isBegun,
  isFormTask,
  isWorkedOn,
  moveForm,
  shareForm,
} from "./workingCopy";

/**
 * Gives each open stop one form after the office has regrouped, withdrawn or completed orders. The stops in which a form
 * lies come first; the others get the form of an order that has left them. A form that stands behind another one waits
 * with its order. Answers the tasks whose copies have changed.
 */
export function dealForms(
  tasks: readonly EoTask[],
  stops: readonly Stop[],
  { started }: DriversTasks,
): EoTask[] {
  const forms = new Set(tasks.filter(holdsFilledForm));
  const holdsOne = ({ Tasks }: Stop) => Tasks.some((task) => forms.has(task));
  const changed: EoTask[] = [];
  for (const { Tasks } of [...stops.filter(holdsOne), ...stops.filter((stop) => !holdsOne(stop))]) {
    const heir = heirOf(Tasks, { started }) as EoTask;
    // Where each order has its own, none comes from elsewhere.
    const possible = Tasks.every((task) => forms.has(task)) ? new Set(Tasks) : forms;
    const form = heir === started ? formAtWork(Tasks, heir, possible) : formLeft(Tasks, possible);
    if (!form) {
      changed.push(...shareForm(Tasks, heir.IsStarted || isFormTask(heir) ? heir : undefined));
      continue;
    }
    const formTask = placeFor(form, Tasks, heir, forms);
    if (formTask !== form) changed.push(...handOver(form, formTask, tasks));
    changed.push(...shareForm(Tasks, formTask));
    forms.delete(form);
    forms.delete(formTask);
  }
  // A correction that he left is there when he opens the stop again.
  const done = tasks.filter((task) => task.IsCompleted && isWorkedOn(task) && !hasOwnEntries(task));
  done.forEach(emptyWorkingCopy);
  return [...changed, ...done];
}

type Forms = ReadonlySet<EoTask>;

/** Where he works he goes on with the form that shows, wherever it lies by now. */
function formAtWork(tasks: readonly EoTask[], started: EoTask, forms: Forms): EoTask | undefined {
  // What the office had put beside his orders is all that is left of them.
  if (started.IsStarted && !isBegun(started)) tasks.forEach(adoptBegin);
  return formOf([started], forms) ?? formLeft(tasks, forms);
}

/** Elsewhere an order's own form counts, and then the one of an order that has left the stop. */
function formLeft(tasks: readonly EoTask[], forms: Forms): EoTask | undefined {
  const own = tasks.filter((task) => forms.has(task));
  return own.find(isFormTask) ?? own[0] ?? formOf(tasks, forms);
}

/** The form that has counted for these orders. What the office only put beside others doesn't inherit theirs. */
function formOf(tasks: readonly EoTask[], forms: Forms): EoTask | undefined {
  const ids = new Set(tasks.filter(isBegun).map(({ Storage }) => Storage.FormTaskId));
  return [...forms].find(({ TaskId }) => ids.has(TaskId));
}

/** A form that comes from elsewhere replaces no other one. */
function placeFor(form: EoTask, tasks: readonly EoTask[], heir: EoTask, forms: Forms): EoTask {
  return tasks.includes(form) ? form : ([heir, ...tasks].find((task) => !forms.has(task)) as EoTask);
}

/** What else has left the stop comes back to where its form is by then. Answers what has changed. */
function handOver(from: EoTask, to: EoTask, tasks: readonly EoTask[]): EoTask[] {
  const family = tasks.filter((task) => task.Storage.FormTaskId === from.TaskId);
  if (from.IsCompleted) dropTheirEntries(from);
  // An order that the office has only put beside his is his from now on.
  if (!isBegun(to)) to.Storage.OwnBegin = from.Storage.OwnBegin;
  moveForm(from, to);
  for (const task of family) task.Storage.FormTaskId = to.TaskId;
  return [from, to, ...family];
}
