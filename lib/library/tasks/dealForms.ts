import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { hasOwnEntries, keepOwnForm } from "./ownEntries";
import { type DriversTasks, heirOf, isBegun, isFilledIn, isHome } from "./stopHeir";
import { emptyWorkingCopy, holdsForm, isWorkedOn, moveForm, shareForm } from "./workingCopy";

/**
 * Gives each open stop one form after the office has regrouped, withdrawn or completed orders. The stop on which the
 * driver works comes first, then those in which a form lies. The others get the form of an order that has left them. One
 * that stands behind another waits with its order. Answers the tasks whose copies have changed.
 */
export function dealForms(
  tasks: readonly EoTask[],
  stops: readonly EoConsolidatedTask[],
  drivers: DriversTasks,
): EoTask[] {
  const forms = new Set(tasks.filter((task) => holdsForm(task) && isFilledIn(task)));
  const changed = new Set<EoTask>();
  for (const { Tasks } of inOrder(stops, forms, drivers)) {
    const isHis = Tasks.includes(drivers.started as EoTask);
    // What the office had put beside his orders is all that is left of them.
    if (isHis && !Tasks.some(isBegun)) Tasks.forEach(beginWithStop);
    const heir = heirOf(Tasks, drivers) as EoTask;
    const own = Tasks.filter((task) => forms.has(task));
    const counted = formOf(isHis ? [heir] : Tasks, forms);
    // Where he works he goes on with the form that shows, elsewhere with that of the order itself.
    const form = (isHis && counted) || own.find(isHome) || own[0] || counted;
    let home = form ?? Tasks.find(isHome) ?? Tasks.find(holdsForm) ?? (heir.IsStarted ? heir : undefined);
    if (form && !Tasks.includes(form)) {
      home = [heir, ...Tasks].find((task) => !forms.has(task)) ?? heir;
      for (const task of handOver(form, home, tasks)) changed.add(task);
    }
    for (const task of [form, home]) if (task) forms.delete(task);
    for (const task of shareForm(Tasks, home)) changed.add(task);
  }
  // A correction that he left is there when he opens the stop again.
  const done = tasks.filter((task) => task.IsCompleted && isWorkedOn(task) && !hasOwnEntries(task));
  done.forEach(emptyWorkingCopy);
  return [...changed, ...done];
}

function inOrder(
  stops: readonly EoConsolidatedTask[],
  forms: ReadonlySet<EoTask>,
  { started }: DriversTasks,
): EoConsolidatedTask[] {
  const rankOf = ({ Tasks }: EoConsolidatedTask) => {
    if (started && Tasks.includes(started)) return 0;
    return Tasks.some((task) => forms.has(task)) ? 1 : 2;
  };
  const ranks = new Map(stops.map((stop) => [stop, rankOf(stop)]));
  return stops.toSorted((one, other) => (ranks.get(one) ?? 0) - (ranks.get(other) ?? 0));
}

/** The form that has counted for these orders. What the office only put beside others doesn't inherit theirs. */
function formOf(tasks: readonly EoTask[], forms: ReadonlySet<EoTask>): EoTask | undefined {
  const ids = new Set(tasks.filter(isBegun).map(({ Storage }) => Storage.FormTaskId));
  return [...forms].find(({ TaskId }) => ids.has(TaskId));
}

/** What else has left the stop comes back to where its form is by then. Answers what has changed. */
function handOver(from: EoTask, to: EoTask, tasks: readonly EoTask[]): EoTask[] {
  const family = tasks.filter((task) => task.Storage.FormTaskId === from.TaskId);
  if (from.IsCompleted) keepOwnForm(from);
  moveForm(from, to);
  for (const task of family) task.Storage.FormTaskId = to.TaskId;
  return [from, to, ...family];
}

function beginWithStop({ Storage, Details }: EoTask) {
  Storage.Completion.DateTimeBegin = Details.Completion.DateTimeBegin;
}
