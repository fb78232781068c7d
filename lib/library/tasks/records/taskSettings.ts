/*
 * Derives settings from the company's for a task that has none. The photo depends on the company's
 * rule and the kind of task, while the other two values are picked by whether it is a load or an
 * unload task. The result is stored in the task's details, so a later call finds it there and
 * leaves it alone.
 */
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { MandatoryForTaskOption } from "../../session/companySettings/options";
import type { EoTaskDetails } from "./EoTaskDetails";
import {
  EoTaskSettings,
  MandatoryFillOption,
  MandatoryPhotoForTaskOption,
  ScanContinueWhileIncompleteOption,
} from "./EoTaskSettings";

/** What a company asks of its drivers where the tasks themselves don't say it. */
export interface CompanyTaskSettings {
  /**
   * A rule about kinds of tasks, not the yes or no that the task's field of the same name holds.
   */
  readonly PhotoMandatoryForTaskCompletion: number;
  readonly MandatoryFillPop: number;
  readonly MandatoryFillPod: number;
  readonly ScanContinueWhileIncompleteLoad: number;
  readonly ScanContinueWhileIncompleteUnload: number;
}

/** Answers whether the task had no settings and took the company's. */
export function createTaskSettingsIfNeeded(details: EoTaskDetails, company: CompanyTaskSettings): boolean {
  // A task's own settings win as a whole; single values aren't merged with the company's.
  if (details.HaveSettingsDefined) return false;
  const settings = new EoTaskSettings();
  if (needsPhoto(details, company)) {
    settings.PhotoMandatoryForTaskCompletion = MandatoryPhotoForTaskOption.Mandatory;
  }
  settings.MandatoryFillPopOrPod = byKind(
    details,
    company.MandatoryFillPop,
    company.MandatoryFillPod,
    MandatoryFillOption.NoRequirements,
  );
  settings.ScanContinueWhileIncomplete = byKind(
    details,
    company.ScanContinueWhileIncompleteLoad,
    company.ScanContinueWhileIncompleteUnload,
    ScanContinueWhileIncompleteOption.DoNothing,
  );
  details.Settings = settings;
  return true;
}

function byKind(
  details: EoTaskDetails,
  ofLoadTasks: number,
  ofUnloadTasks: number,
  ofOthers: number,
): number {
  // With 1 for load and 2 for unload tasks, an unload task gets 2 and a task of neither kind gets
  // `ofOthers`.
  if (details.IsLoadTask) return ofLoadTasks;
  return details.IsUnloadTask ? ofUnloadTasks : ofOthers;
}

function needsPhoto(details: EoTaskDetails, company: CompanyTaskSettings): boolean {
  const { TaskTypeIdEx: type } = details;
  // Has to come before the rule: depot tasks are exempt even from ForAllTasks.
  if (type === TaskTypesIdEx.depotLoad || type === TaskTypesIdEx.depotUnload) return false;
  switch (company.PhotoMandatoryForTaskCompletion) {
    case MandatoryForTaskOption.ForAllTasks:
      return true;
    case MandatoryForTaskOption.ForLoadTasks:
      return details.IsLoadTask;
    case MandatoryForTaskOption.ForDeliveryTasks:
      return details.IsUnloadTask;
    // A value that is none of the three rules asks for no photo.
    default:
      return false;
  }
}
