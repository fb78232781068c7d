/** Which results a scan can have in a task, which one is preselected, and which one a good without a task gets. */

import type { EoTraceType } from "../lookupTables/EoTraceType";
import { TaskTypesIdEx } from "../lookupTables/TaskTypesIdEx";
import type { ExtendedTraceTypes } from "../session/featureFlagDefaults";
import type { EoTask } from "../tasks/records/EoTask";
import type { EoTaskDetails } from "../tasks/records/EoTaskDetails";

/**
 * The alternatives are ids as text, separated by commas. In the list for a task, an id of 0 or
 * less and a part that isn't a number are left out.
 */
export interface TraceTypeSettings {
  readonly TraceTypeIdGet: number;
  readonly TraceTypeIdBring: number;
  readonly TraceTypeIdDepotLoad: number;
  readonly TraceTypeIdReturns: number;
  readonly AlternativeTraceTypeIdsGet: string;
  readonly AlternativeTraceTypeIdsBring: string;
  readonly AlternativeTraceTypeIdsDepotLoad: string;
  readonly TraceTypeIdUnknownGetVersionChecked: number;
  readonly TraceTypeIdUnknownBringVersionChecked: number;
}

/** What the company and its office say about trace types. */
export interface TraceTypeRules {
  readonly settings: TraceTypeSettings;
  /** The office's own table by task type, which nobody has checked. */
  readonly extended: unknown;
  readonly types: readonly EoTraceType[];
}

/** What is asked for: without the standard type, with that of returned goods, with all that count as done. */
export type TraceTypeSwitches = [
  onlyAlternativeTraceTypes: boolean,
  includeReturnTask: boolean,
  includeAllTracesForCompletion: boolean,
];

/** For a barcode that no good has. */
export function giveTraceTypeIdUnknownForTask({ settings }: TraceTypeRules, task: EoTask): number {
  if (task.IsUnloadTask) return settings.TraceTypeIdUnknownBringVersionChecked;
  return task.IsLoadTask ? settings.TraceTypeIdUnknownGetVersionChecked : -1;
}

/**
 * The office's entry wins before the task's kind is looked at, so it applies even to a task that
 * neither loads nor unloads. Without an entry such a task gets -1.
 */
export function giveDefaultTraceTypeIdForTask(
  { settings, extended: table }: TraceTypeRules,
  { Details }: EoTask,
): number {
  const extended = extendedTraceTypes(table, Details.TaskTypeIdEx);
  if (extended) return extended.standard;
  if (Details.IsUnloadTask) return settings.TraceTypeIdBring;
  if (!Details.IsLoadTask) return -1;
  return isDepotLoadScanning(Details) ? settings.TraceTypeIdDepotLoad : settings.TraceTypeIdGet;
}

export function validateExtendedTraceTypesPerTaskType(
  { extended }: TraceTypeRules,
  taskTypeIdEx: number | null | undefined,
): boolean {
  return extendedTraceTypes(extended, taskTypeIdEx) !== null;
}

/** The office's entry for the task type, or null where it has none that can be used. */
export function extendedTraceTypes(
  table: unknown,
  taskTypeIdEx: number | null | undefined,
): ExtendedTraceTypes | null {
  if (!taskTypeIdEx || typeof table !== "object" || table === null) return null;
  const entry = (table as Record<number, Partial<ExtendedTraceTypes> | null>)[taskTypeIdEx];
  // Checks the shape only: a standard that isn't 0 and two arrays. What the arrays hold is not
  // looked at, so zeros and duplicates in them reach the caller.
  const isUsable = entry?.standard && Array.isArray(entry.alternative) && Array.isArray(entry.completion);
  return isUsable ? (entry as ExtendedTraceTypes) : null;
}

/**
 * Gives null, not an empty list, where the office has no usable entry; giveTraceTypeIdsForTask
 * needs the difference to know when to turn to the settings.
 */
export function giveExtendedTraceTypesPerTaskType(
  rules: TraceTypeRules,
  details: EoTaskDetails,
  ...[onlyAlternatives, withReturns, allForCompletion]: TraceTypeSwitches
): number[] | null {
  const extended = extendedTraceTypes(rules.extended, details.TaskTypeIdEx);
  if (!extended) return null;
  // Replaces everything else, whatever the other two switches say. This is the table's own array
  // and no copy, so a caller that changed it would change the table.
  if (allForCompletion) return extended.completion;
  return [
    ...(onlyAlternatives ? [] : [extended.standard]),
    ...extended.alternative,
    ...(withReturns && details.IsUnloadTask ? [rules.settings.TraceTypeIdReturns] : []),
  ];
}

export function giveTraceTypeIdsForTask(
  rules: TraceTypeRules,
  details: EoTaskDetails,
  ...switches: TraceTypeSwitches
): number[] {
  const extended = giveExtendedTraceTypesPerTaskType(rules, details, ...switches);
  // An empty completion list from the office stands, since only null leads on to the settings.
  return extended ?? companyTraceTypeIds(rules.settings, details, ...switches);
}

function companyTraceTypeIds(
  settings: TraceTypeSettings,
  details: EoTaskDetails,
  ...[onlyAlternatives, withReturns, allForCompletion]: TraceTypeSwitches
): number[] {
  const standard = (id: number) => (onlyAlternatives ? [] : [id]);
  const ids: number[] = [];
  // Asked first, because a depot load is a load task as well and would otherwise get the ordinary
  // ids for loading.
  if (isDepotLoadScanning(details)) {
    ids.push(...standard(settings.TraceTypeIdDepotLoad), ...idsIn(settings.AlternativeTraceTypeIdsDepotLoad));
  } else if (details.IsLoadTask) {
    ids.push(...standard(settings.TraceTypeIdGet), ...idsIn(settings.AlternativeTraceTypeIdsGet));
  }
  // Not an else: where all for completion are wanted, a load task takes the unload ids on top of
  // its own, as in 1, 11, 2, 4, 5, 7.
  if (details.IsUnloadTask || (details.IsLoadTask && allForCompletion)) {
    const returns = withReturns ? [settings.TraceTypeIdReturns] : [];
    const alternatives = idsIn(settings.AlternativeTraceTypeIdsBring);
    ids.push(...standard(settings.TraceTypeIdBring), ...returns, ...alternatives);
  }
  // Also drops the NaN that idsIn gives for a part without a number, since NaN > 0 is false: 5,
  // NaN, 0, 7 becomes 5, 7.
  return ids.filter((id) => id > 0);
}

function idsIn(list: string): number[] {
  return list.split(",").map((id) => Number.parseInt(id, 10));
}

export function giveTraceTypesForTask(
  rules: TraceTypeRules,
  details: EoTaskDetails,
  ...switches: TraceTypeSwitches
): EoTraceType[] {
  // The ids only select. The order of the result is that of the company's types, duplicates
  // vanish, and an id without a type yields nothing.
  const ids = new Set(giveTraceTypeIdsForTask(rules, details, ...switches));
  return rules.types.filter((type) => ids.has(type.TraceTypeId));
}

/** The results with which a good counts as scanned; none where the company gives scans no results. */
export function traceTypesOfScanned(rules: TraceTypeRules, task: EoTask): EoTraceType[] {
  const ids = giveTraceTypeIdsForTask(rules, task.Details, false, true, true);
  // The id for returns is added here because the office's completion list may lack it. Having it
  // twice does no harm, as the ids only filter.
  const ofForeignGoods = [
    giveTraceTypeIdUnknownForTask(rules, task),
    ...(task.IsUnloadTask ? [rules.settings.TraceTypeIdReturns] : []),
  ];
  const typesOf = (wanted: readonly number[]) =>
    rules.types.filter(({ TraceTypeId }) => wanted.includes(TraceTypeId));
  // The task's own ids decide first. If they are 2, 4, 5, 7 and the company has just the types 92
  // and 99, the result is empty, although 92 is the one for unknown goods. With type 2 present, 92
  // is let in as well.
  return typesOf(ids).length ? typesOf([...ids, ...ofForeignGoods]) : [];
}

function isDepotLoadScanning(details: EoTaskDetails): boolean {
  return details.IsLoadTask && details.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning;
}
