import { localStore } from "../platform/storage";

/** What the dumps need of the session. */
export interface DumpSession {
  readonly InDebugMode: boolean;
  readonly FeatureFlags: { readonly dumpDataKey?: string; readonly dumpDataTables?: readonly string[] };
  readonly DataStore: { getRawAll(tableName: string): Promise<object[]> };
  readonly User: { readonly Item: { readonly Username: string; readonly CompanyLoginId: string } };
  readonly BackgroundService: {
    loadPersistedPositionsHistory(): unknown[];
    clearPositionsHistory(): Promise<void>;
  };
}

/** Sends data to the crash-report service. */
interface DumpReceiver {
  readonly isPresent: boolean;
  captureData(key: string, data: unknown): void;
}

const storageKey = "dumpDataKey";

/** These hold passwords, session secrets or digests of other drivers' passwords. */
const neverDumped = ["EoUser", "EoGlobalSettings", "EoCompanySettings", "EoOperators"];

/** Sends the tables that the feature flags ask for, once for each new key; false when none was due. */
export async function dumpDataForDebug(session: DumpSession, crashReporter: DumpReceiver): Promise<boolean> {
  const { dumpDataKey: key, dumpDataTables = [] } = session.FeatureFlags;
  const storage = localStore();
  if (!crashReporter.isPresent || !session.InDebugMode || !key || !dumpDataTables.length || !storage)
    return false;
  if (storage.getItem(storageKey) === String(key)) return false;
  // Before the tables are read: a dump that fails isn't tried at every start.
  storage.setItem(storageKey, String(key));

  const names = dumpDataTables.filter((name) => !neverDumped.includes(name));
  const tables = await Promise.all(
    names.map(async (name) => [name, await session.DataStore.getRawAll(name)]),
  );
  crashReporter.captureData(key, Object.fromEntries(tables));
  return true;
}

/** Sends the background service's position history and clears it. */
export async function dumpPositionsHistory(session: DumpSession, crashReporter: DumpReceiver): Promise<void> {
  const { Username, CompanyLoginId } = session.User.Item;
  const day = new Date().toISOString().slice(0, "YYYY-MM-DD".length);
  const history = session.BackgroundService.loadPersistedPositionsHistory();
  crashReporter.captureData(`PositionsHistory_${Username}@${CompanyLoginId}_${day}`, history);
  await session.BackgroundService.clearPositionsHistory();
}
