/*
 * Hands the crash reporter a snapshot for a time that ends before it begins: both moments as ISO
 * dates, the two debug logs and the raw rows of two tables.
 */
import { unixTimestampToISODate } from "../../helpers/dates";
import { getActivityLog, getDebugFunctionCallLog } from "../../helpers/debugLog";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import { crashReporter } from "../session/logging/CrashReporter";

interface Device {
  readonly FeatureFlags: FeatureFlags;
  readonly DataStore: { getRawAll(tableName: string): Promise<object[]> };
}

/** The driver is asked about a time that ends before it begins: the makers get what led to that. */
export async function reportReversedTimes({ FeatureFlags, DataStore }: Device, from: number, until: number) {
  // Equal moments count as in order: with from = until = 1000 nothing is sent. Leaving here also
  // spares reading the tables.
  if (FeatureFlags.disableReversedTimeLogging || until >= from || !crashReporter.isPresent) return;
  // The results come in the order of the table names, so both lists must be changed together.
  const [EoActivityHistory, EoCompanySettings] = await Promise.all(
    ["EoActivityHistory", "EoCompanySettings"].map((table) => DataStore.getRawAll(table)),
  );
  crashReporter.captureData(`QueryPreviousActivityReversedTime_${Date.now()}`, {
    from: unixTimestampToISODate(from),
    until: unixTimestampToISODate(until),
    functionCallLog: getDebugFunctionCallLog(),
    activityLog: getActivityLog(),
    EoActivityHistory,
    EoCompanySettings,
  });
}
