/*
 * Turns the session's settings and user into the plain rules that a merge of the task list works
 * with. Depot load rules are included only while the company has that trace type setting on;
 * otherwise that member is undefined. Its functions ask the session's traces and rides at the
 * moment they are called, not when the rules are made.
 */
import type { MergeRules } from "./mergeTasks";
import type { TasksSession } from "./TasksSession";

/** What the company, its office and the driver's own settings say about merging a task list now. */
export function mergeRulesOf(session: TasksSession): MergeRules {
  const { User, CompanySettings, FeatureFlags } = session;
  const settings = CompanySettings.Item;
  return {
    companyId: settings.Id,
    userId: User.Item.Id,
    operatorId: User.CurrentUserOperatorId,
    companySettings: settings,
    silentFields: FeatureFlags.disableNotificationFromInformationFromTemplate
      ? ["InformationFromTemplate"]
      : [],
    depotLoad: settings.EnableTraceTypeDepotLoad ? depotLoadRulesOf(session) : undefined,
  };
}

function depotLoadRulesOf({
  CompanySettings,
  FeatureFlags,
  Traces,
  Rides,
}: TasksSession): MergeRules["depotLoad"] {
  return {
    scanContinueWhileIncomplete: CompanySettings.Item.ScanContinueWhileIncompleteDepotLoad,
    traceTypesOf: (details) => Traces.giveTraceTypesForTask(details, false, true, true),
    // With the flag off or unset this answers false for every ride, whatever the ride itself has
    // recorded.
    isScanningFinished: (rideId) =>
      FeatureFlags.enableRememberLoadScanningTaskFinished === true &&
      Rides.isDepotLoadScanningFinished(rideId),
  };
}
