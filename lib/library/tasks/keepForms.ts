import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import type { EoTask } from "./EoTask";
import { hasOwnEntries, keepOwnForm } from "./ownEntries";
import { type DriversTasks, heirOf, homeOf, isBegun, isFilledIn } from "./stopHeir";
import { emptyWorkingCopy, holdsForm, isWorkedOn, moveForm } from "./workingCopy";

/**
 * What the driver has entered stays with the tasks for which he did when the one in whose copy it lies leaves them:
 * the office withdrew it, has it as completed or made it part of a stop with another form. Answers the tasks whose
 * copies have changed.
 */
export function keepForms(
  tasks: readonly EoTask[],
  stops: readonly EoConsolidatedTask[],
  drivers: DriversTasks,
): EoTask[] {
  const changed = tasks.filter(holdsForm).flatMap((from) => {
    const stop = stops.find(({ Tasks }) => Tasks.includes(from));
    const beside = stop?.Tasks.filter((task) => !task.IsCompleted) ?? [];
    if (homeOf(beside, drivers) === from) return [];
    return passOn(
      from,
      tasks.filter((task) => !beside.includes(task)),
      stops,
      drivers,
    );
  });
  // A correction that he left is there when he opens the stop again.
  const done = tasks.filter((task) => task.IsCompleted && isWorkedOn(task) && !hasOwnEntries(task));
  done.forEach(emptyWorkingCopy);
  return [...changed, ...done];
}

function passOn(
  from: EoTask,
  tasks: readonly EoTask[],
  stops: readonly EoConsolidatedTask[],
  drivers: DriversTasks,
): EoTask[] {
  const family = tasks.filter((task) => task.Storage.FormTaskId === from.TaskId);
  const left = family.filter((task) => !task.IsDeleted && !task.IsCompleted);
  const heir = heirOf(left, drivers);
  const isWorkedAt = heir !== undefined && heir === drivers.started;
  // What the office only put beside the form's task doesn't inherit it, unless the driver works there.
  if (!heir || !(isBegun(heir) || isWorkedAt)) return [];
  // A stop that was begun by itself goes back to its own form.
  const hasOwn = holdsForm(heir) && isFilledIn(heir) && !isWorkedAt;
  if (from.IsCompleted) keepOwnForm(from);
  if (!hasOwn) moveForm(from, heir);
  if (!isBegun(heir)) {
    // Nothing is left that he began himself: now all there is his stop, whichever of it the office takes away next.
    const stop = stops.find(({ Tasks }) => Tasks.includes(heir));
    left.filter((task) => stop?.Tasks.includes(task)).forEach(beginWithStop);
  }
  const heirs = hasOwn ? [heir] : family;
  for (const task of heirs) task.Storage.FormTaskId = heir.TaskId;
  return [from, ...heirs];
}

function beginWithStop({ Storage, Details }: EoTask) {
  Storage.Completion.DateTimeBegin = Details.Completion.DateTimeBegin;
}
