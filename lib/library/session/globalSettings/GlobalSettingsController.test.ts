/*
 * Checks which of the device's settings outlast a logoff, a restart, a new version and the
 * tutorial. A second `DeviceSession` on the same `DataStore`, or another load, plays the restart.
 * `stored` shows the written rows as opposed to the record in memory, and `texts` the local store,
 * where the hardware code is kept a second time.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { buildSettings } from "../../../base/buildSettings";
import { DeviceSession } from "../../../testing/deviceSession";
import { eventually } from "../../../testing/eventually";
import { stubLocalStore } from "../../../testing/localStore";
import { EoGlobalSettings } from "./EoGlobalSettings";

let texts: Map<string, string>;

beforeEach(() => {
  texts = stubLocalStore();
});

const stored = ({ DataStore }: DeviceSession) => DataStore.rows(EoGlobalSettings);

test("a logoff forgets the session to restore and keeps everything else about the device", async () => {
  const session = new DeviceSession();
  const { GlobalSettings } = session;
  await GlobalSettings.loadSessionData();
  GlobalSettings.setHardwareCode("123456789012345");
  GlobalSettings.setLastUserId(7);
  GlobalSettings.updateLastUserProperties();
  // Writes the whole record, so the code and the user id set above reach the store together with
  // the emptied session.
  await GlobalSettings.clearSession();

  const restarted = new DeviceSession(session.DataStore).GlobalSettings;
  await restarted.loadSessionData();
  const expected = { HardwareCode: "123456789012345", LastUserId: 7, StoredSessionPassword: "" };
  expect(restarted.Item).toMatchObject(expected);
  // The record is stored under the same `Id` each time, so it replaces its row instead of adding
  // one.
  expect(stored(session)).toHaveLength(1);
});

test("a first start invents no hardware code; a stored one is kept under its own key again", async () => {
  const session = new DeviceSession();
  await session.GlobalSettings.loadSessionData();
  // The setter ignores an empty code, so nothing is written to the local store either.
  expect([session.GlobalSettings.HardwareCode, texts.size]).toEqual(["", 0]);

  // A new record takes its code from this key, and an empty stored code wouldn't replace it.
  texts.set("_HWC", "12");
  await session.GlobalSettings.loadSessionData();
  expect([session.GlobalSettings.HardwareCode, texts.get("_HWC")]).toEqual(["12", "12"]);

  session.GlobalSettings.setHardwareCode("123456789012345");
  await session.GlobalSettings.persistSessionData();
  // Spoils the second copy only. Loading passes the stored code through the setter, which writes
  // it back under this key.
  texts.set("_HWC", "other");
  await session.GlobalSettings.loadSessionData();
  expect(texts.get("_HWC")).toBe("123456789012345");
});

test("the install date is that of the first start of the running version", async () => {
  vi.useFakeTimers({ now: new Date("2024-03-14T09:00:00Z") });
  const { GlobalSettings } = new DeviceSession();
  await GlobalSettings.loadSessionData();
  const installed = GlobalSettings.Item.InstallDate;
  vi.setSystemTime(new Date("2024-05-01T09:00:00Z"));
  // The version is the same as before, so the later clock must not move the date.
  await GlobalSettings.loadSessionData();
  expect(GlobalSettings.Item.InstallDate).toBe(installed);

  const { kvoVersion } = buildSettings;
  // The record now names another version than the running one, which makes the setter of
  // `LastVersion` renew the date.
  buildSettings.kvoVersion = "99.1.0";
  await GlobalSettings.loadSessionData();
  // Put back at once, because the other tests share this object.
  buildSettings.kvoVersion = kvoVersion;
  expect(new Date(GlobalSettings.Item.InstallDate)).toEqual(new Date("2024-05-01T09:00:00Z"));
  vi.useRealTimers();
});

test("the company switches the device's debug mode; in the tutorial nothing is stored", async () => {
  const session = await new DeviceSession().login();
  const { Item, OnCompanySettingChanged } = session.CompanySettings;
  // The handler copies the value from the record and not from the event's arguments, so both have
  // to be given.
  Item.DebugMode = true;
  OnCompanySettingChanged.triggerEvent(Item, "DebugMode", false, true);
  // Triggering the event doesn't wait for the store, hence the repeated look.
  await eventually(() => expect(stored(session)).toMatchObject([{ DebugMode: true }]));

  session.InTutorialMode = true;
  Item.DebugMode = false;
  OnCompanySettingChanged.triggerEvent(Item, "DebugMode", true, false);
  // Memory still follows the company in the tutorial; just the write is left out, and the row
  // keeps its `true`.
  expect(session.GlobalSettings.Item.DebugMode).toBe(false);
  expect(stored(session)).toMatchObject([{ DebugMode: true }]);
});
