/*
 * Decides from the kind of stop and the company's settings whether goods may be corrected.
 */
import type { EoCompanySettings } from "../../../../lib/library/session/companySettings/EoCompanySettings";
import { GoodEditingEnabledModeOption as Mode } from "../../../../lib/library/session/companySettings/options";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";

type EditingSettings = Pick<EoCompanySettings, "GoodEditingEnabled" | "GoodEditingEnabledMode">;

/** Whether the driver may correct the goods of the stop on which he works. */
export function canEditGoodsOf(started: EoConsolidatedTask | null, settings: EditingSettings): boolean {
  // Comes before the settings: no mode opens a simple task for editing.
  if (!started || started.isSimpleTask()) return false;
  const { IsLoadTask, IsUnloadTask } = started.FirstTask;
  switch (settings.GoodEditingEnabledMode) {
    // Only without a mode does the plain on/off switch count, and then for loading and unloading
    // alike.
    case undefined:
      return settings.GoodEditingEnabled;
    case Mode.AllowLoad:
      return IsLoadTask;
    case Mode.AllowUnload:
      return IsUnloadTask;
    // Both kinds are allowed in one mode only; `Undefined`, `AllowNone` and unfamiliar values all
    // end in false.
    default:
      return settings.GoodEditingEnabledMode === Mode.AllowLoadAndUnload;
  }
}
