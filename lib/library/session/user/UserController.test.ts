import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DeviceSession } from "../../../testing/deviceSession";
import { EoOperator } from "../../lookupTables/EoOperator";
import { EoGlobalSettings } from "../globalSettings/EoGlobalSettings";
import { EoUser } from "./EoUser";

let session: DeviceSession;

beforeEach(async () => {
  vi.useFakeTimers();
  session = await new DeviceSession().login();
});
afterEach(() => session.User.stop());

const stored = () => session.DataStore.rows(EoUser);
const storedDevice = () => session.DataStore.rows(EoGlobalSettings)[0];

/** The server sends a frame, and time passes. */
async function receive(ms = 5000) {
  session.Quorva.LastServerRXTimestamp = Date.now();
  session.Quorva.OnRawReceive.triggerEvent("frame");
  await vi.advanceTimersByTimeAsync(ms);
}

test("while the server sends, the device remembers who works on it, to take the session up after a restart", async () => {
  const before = Date.now();
  await receive();
  expect(storedDevice()).toMatchObject({
    LastUserId: session.User.Item.Id,
    LastUserActivityTimestamp: before,
    StoredSessionCompany: "1001",
    StoredSessionUser: "anna",
    StoredSessionPassword: "secret",
  });
  expect(stored()).toMatchObject([{ LastServerActivityTimestamp: before }]);
});

test("the driver of the tutorial is not remembered as the last one", async () => {
  session.InTutorialMode = true;
  await receive();
  expect(session.GlobalSettings.Item.LastUserId).toBe(0);
});

test("a password that the server has not accepted is not remembered anywhere", async () => {
  session.SessionDataLoaded = false;
  session.Password = "guess";
  await receive();
  expect(storedDevice()).toBeUndefined();
  expect(stored()).toMatchObject([{ Password: "secret" }]);
});

test("frames that come during a logoff leave no timer behind", async () => {
  await receive(0);
  session.LogoffPending = true;
  await session.User.stop();
  await receive(0);
  expect(vi.getTimerCount()).toBe(0);
});

test("a change of the record reaches the store and the list of users", async () => {
  session.User.setStartedTaskId(17);
  await session.User.persistSessionData();
  expect(stored()).toMatchObject([{ StartedTaskId: 17 }]);
  expect(session.Users.Items).toMatchObject([{ StartedTaskId: 17 }]);
});

test("the interface's settings are stored when they change, and a value of the wrong kind is refused", async () => {
  await session.User.setUserSetting("DarkMode", "On");
  expect(stored()).toMatchObject([{ DarkMode: "On" }]);
  await expect(session.User.setUserSetting("HideOldTasksChecked", "true" as never)).rejects.toThrow(
    "Invalid datatype",
  );
  session.Started = false;
  await expect(session.User.setUserSetting("DarkMode", "Off")).rejects.toThrow("No session active");
});

test.each([
  ["his settings name him", 7, "anna", 7],
  ["the operators have his login name", 0, "anna", 12],
  ["only the case differs", 0, "Anna", 0],
])("the user's operator id where %s", (_, ofSettings, LoginName, expected) => {
  session.OperatorSettings.Item.OperatorId = ofSettings;
  session.Operators.Item.Items = [EoOperator.new({ Cypher: "", LoginName, OperatorId: 12 })];
  expect(session.User.CurrentUserOperatorId).toBe(expected);
});

test.each([
  ["nothing", {}, "Determined by system"],
  ["the older on/off choice", { DarkModeEnabled: true }, "On"],
  ["both", { DarkModeEnabled: true, DarkMode: "Off" }, "Off"],
])("the dark mode of a record that holds %s", (_, values, expected) => {
  const user = new EoUser();
  user.assign(values);
  expect(user.clone().DarkMode).toBe(expected);
});
