import { beforeEach, expect, test, vi } from "vitest";
import { type DumpSession, dumpDataForDebug, dumpPositionsHistory } from "./dumpData";

const stored = new Map<string, string>();
const crashReporter = { isPresent: true, captureData: vi.fn() };

function sessionWith(dumpDataTables: string[], dumpDataKey = "key1", InDebugMode = true): DumpSession {
  return {
    InDebugMode,
    FeatureFlags: { dumpDataKey, dumpDataTables },
    DataStore: { getRawAll: async (name) => [{ name }] },
    User: { Item: { Username: "anna", CompanyLoginId: "1001" } },
    BackgroundService: { loadPersistedPositionsHistory: () => ["ride"], clearPositionsHistory: vi.fn() },
  };
}

beforeEach(() => {
  stored.clear();
  crashReporter.captureData.mockClear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});

test("a new key sends the tables that were asked for once, and never one with credentials", async () => {
  const session = sessionWith(["EoUser", "EoTask", "EoGlobalSettings", "EoCompanySettings", "EoOperators"]);
  expect(await dumpDataForDebug(session, crashReporter)).toBe(true);
  expect(await dumpDataForDebug(session, crashReporter)).toBe(false);
  expect(crashReporter.captureData.mock.calls).toEqual([["key1", { EoTask: [{ name: "EoTask" }] }]]);
});

test.each([
  ["outside debug mode", sessionWith(["EoTask"], "key1", false)],
  ["without a key", sessionWith(["EoTask"], "")],
  ["without a table", sessionWith([])],
])("nothing is sent %s", async (_, session) => {
  expect(await dumpDataForDebug(session, crashReporter)).toBe(false);
  expect(crashReporter.captureData).not.toHaveBeenCalled();
});

test("the position history is sent under the UTC day and cleared", async () => {
  vi.useFakeTimers({ now: new Date("2024-03-14T00:30:00+01:00") });
  const session = sessionWith([]);
  await dumpPositionsHistory(session, crashReporter);
  expect(crashReporter.captureData).toHaveBeenCalledWith("PositionsHistory_anna@1001_2024-03-13", ["ride"]);
  expect(session.BackgroundService.clearPositionsHistory).toHaveBeenCalled();
});
