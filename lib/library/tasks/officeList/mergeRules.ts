/*
 * Turns what a session knows of the company, the user and the feature flags into the one record
 * that mergeTasks reads. The ids, the silent fields and whether there are depot rules at all are
 * settled at the call. The two depot functions ask the traces, flags and rides anew each time they
 * run.
 */
import type { HasCompanySettings } from "../../../base/Session";
import type { HasRides } from "../../rides/HasRides";
import type { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import type { FeatureFlags } from "../../session/featureFlagDefaults";
import type { HasUsers } from "../../session/user/HasUsers";
import type { HasTraces } from "../../traces/HasTraces";
import type { MergeRules } from "./mergeTasks";

export type MergeSession = HasCompanySettings<EoCompanySettings> &
  HasUsers & {
    readonly FeatureFlags: FeatureFlags;
    readonly Traces: Pick<HasTraces["Traces"], "giveTraceTypesForTask">;
    readonly Rides: Pick<HasRides["Rides"], "isDepotLoadScanningFinished">;
  };

/** What the company, its office and the driver's own settings say about merging a task list now. */
export function mergeRulesOf(session: MergeSession): MergeRules {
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

/**
 * Called only where EnableTraceTypeDepotLoad is on. Otherwise depotLoad stays undefined, and
 * mergeTasks takes the received tasks without adding load tasks.
 */
function depotLoadRulesOf({
  CompanySettings,
  FeatureFlags,
  Traces,
  Rides,
}: MergeSession): MergeRules["depotLoad"] {
  return {
    scanContinueWhileIncomplete: CompanySettings.Item.ScanContinueWhileIncompleteDepotLoad,
    traceTypesOf: (details) => Traces.giveTraceTypesForTask(details, false, true, true),
    // The flag has to be exactly true: where it is missing or off the answer is false, and Rides
    // isn't asked.
    isScanningFinished: (rideId) =>
      FeatureFlags.enableRememberLoadScanningTaskFinished === true &&
      Rides.isDepotLoadScanningFinished(rideId),
  };
}
