import { afterEach, expect, test, vi } from "vitest";
import { CompanyBasedEntity } from "../../../base/CompanyBasedEntity";
import { CompanyBasedQVRetryableEntity } from "../../../base/CompanyBasedQVRetryableEntity";
import type { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { QuorvaRetryableMsgDefinitionBase } from "../../../base/QuorvaRetryableMsgDefinitionBase";
import { field, type RecordClass, registered } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";
import { DeviceSession } from "../../../testing/deviceSession";
import { EoTask } from "../../tasks/records/EoTask";
import { EoCompanySettings } from "../companySettings/EoCompanySettings";
import { loadTutorialRecords } from "../tutorialData/loadTutorialRecords";
import { UserAtWorkError } from "./deleteUser";
import { EoUser } from "./EoUser";

@persisted
@registered
class EoTableOfCompany extends CompanyBasedEntity {}

@persisted
@registered
class EoChatMessage extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_Test = new QuorvaRetryableMsgDefinitionBase(this);
}

afterEach(() => void vi.useRealTimers());

/** Every user has logged in on the same device; the last one is logged in. */
async function deviceOf(...users: [company: string, name: string][]) {
  let session = new DeviceSession();
  for (const [CompanyId, UserName] of users) {
    session = Object.assign(new DeviceSession(session.DataStore), { CompanyId, UserName });
    await session.login();
    const ids = { CompanyId: session.CompanySettings.Item.Id, UserId: session.User.Item.Id };
    await session.DataStore.persistObject(make(EoTableOfCompany, ids));
    await session.DataStore.persistObject(make(EoChatMessage, ids));
  }
  return session;
}

const names = (session: DeviceSession) => session.Users.Items.map(({ Username }) => Username);
const idOf = (session: DeviceSession, name: string) =>
  session.Users.Items.find(({ Username }) => Username === name)!.Id;

test.each([
  ["the device", false],
  ["a full device, as soon as it has room,", true],
])("a company that forbids it makes %s forget the passwords of all its users", async (_, isFull) => {
  vi.useFakeTimers();
  const session = await deviceOf(["2002", "carl"], ["1001", "ben"], ["1001", "anna"]);
  session.CompanySettings.Item.RememberPassword = 0;
  session.DataStore.isFull = isFull;
  session.OnSessionDataLoaded.triggerEvent();
  await vi.advanceTimersByTimeAsync(1);
  session.DataStore.isFull = false;
  await vi.advanceTimersByTimeAsync(20_000);

  const passwords = () =>
    session.DataStore.rows(EoUser).map(({ Username, Password }) => [Username, Password]);
  const expected = [
    ["carl", "secret"],
    ["ben", ""],
    ["anna", ""],
  ];
  expect(passwords()).toEqual(expected);
  await session.User.persistSessionData();
  expect(passwords()).toEqual(expected);
});

test("the driver of the tutorial never joins those of the device", async () => {
  const session = await deviceOf(["1001", "anna"]);
  session.InTutorialMode = true;
  session.loadTutorialRecords = loadTutorialRecords;
  await session.User.loadSessionData();
  await session.CompanySettings.loadSessionData();
  session.OnSessionDataLoaded.triggerEvent();
  await new Promise((resolve) => setTimeout(resolve));
  expect([session.User.Item.LastUIPage, session.Users.Count]).toEqual(["tasks", 1]);
});

test("one of two users of a company goes with what is his, the last one with the company", async () => {
  const session = await deviceOf(["2002", "carl"], ["1001", "ben"], ["1001", "anna"]);
  const tables: RecordClass<EntityBase>[] = [EoTableOfCompany, EoChatMessage, EoCompanySettings, EoUser];
  const left = () => tables.map((type) => session.DataStore.rows(type).length);
  await expect(session.User.deleteUser(idOf(session, "ben"))).rejects.toThrow("while logged on");
  session.SessionDataLoaded = false;

  session.GlobalSettings.setLastUserId(idOf(session, "anna"));
  await session.User.deleteUser(idOf(session, "ben"));
  expect([names(session), left(), session.deletedFolders]).toEqual([["anna", "carl"], [3, 2, 2, 2], []]);
  expect(session.GlobalSettings.Item.LastUserId).toBe(idOf(session, "anna"));

  await session.User.deleteUser(idOf(session, "anna"));
  expect([names(session), left()]).toEqual([["carl"], [1, 1, 1, 1]]);
  expect(session.deletedFolders).toEqual(["photos 1001", "logos 1001"]);
  expect([session.GlobalSettings.Item.LastUserId, session.longRunningTasks]).toEqual([0, 0]);
});

test("what a deleted user has done and the office lacks stays, with the company's key, until it is sent", async () => {
  const session = await deviceOf(["1001", "anna"]);
  session.SessionDataLoaded = false;
  const ids = { CompanyId: session.CompanySettings.Item.Id, UserId: idOf(session, "anna") };
  const written = make(EoChatMessage, ids);
  written.RM_Test.IsDirty = true;
  await session.DataStore.persistObject(written);
  await session.User.deleteUser(ids.UserId);
  const left = [EoChatMessage, EoTableOfCompany, EoCompanySettings, EoUser].map(
    (type: RecordClass<EntityBase>) => session.DataStore.rows(type).length,
  );
  expect([left, session.deletedFolders]).toEqual([[1, 0, 1, 0], []]);
});

test("who is at a stop is deleted only once he has finished it, or hasn't been back for a day", async () => {
  const session = await deviceOf(["1001", "ben"], ["1001", "anna"]);
  session.SessionDataLoaded = false;
  const UserId = idOf(session, "ben");
  const task = make(EoTask, { UserId, IsStarted: true });
  await session.DataStore.persistObject(task);
  const user = session.Users.ByUserId(UserId) as EoUser;
  user.LastServerActivityTimestamp = Date.now() - 3_600_000;
  await expect(session.User.deleteUser(UserId)).rejects.toBeInstanceOf(UserAtWorkError);
  expect(session.DataStore.rows(EoTask)).toHaveLength(1);
  user.LastServerActivityTimestamp -= 86_400_000;
  await session.User.deleteUser(UserId);
  expect(session.DataStore.rows(EoTask)).toEqual([]);
});

test("a user who is deleted to make room on a full phone doesn't come back when there is some", async () => {
  vi.useFakeTimers();
  const session = await deviceOf(["1001", "ben"], ["1001", "anna"]);
  session.DataStore.isFull = true;
  await expect(session.User.persistSessionData()).rejects.toThrow("no room");
  session.SessionDataLoaded = false;
  session.GlobalSettings.setLastUserId(idOf(session, "anna"));
  await session.User.deleteUser(idOf(session, "anna"));
  expect(names(session)).toEqual(["ben"]);
  session.DataStore.isFull = false;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(session.DataStore.rows(EoUser).map(({ Username }) => Username)).toEqual(["ben"]);
});

test("a deletion that failed can be repeated, also when the company's record is gone already", async () => {
  const session = await deviceOf(["1001", "anna"]);
  session.SessionDataLoaded = false;
  session.DataStore.failure = new Error("disk");
  await expect(session.User.deleteUser(idOf(session, "anna"))).rejects.toThrow("disk");
  expect(session.longRunningTasks).toBe(0);

  session.DataStore.failure = undefined;
  await session.DataStore.deleteObjectsByTypeAndFilter(EoCompanySettings, []);
  await session.User.deleteUser(idOf(session, "anna"));
  expect(session.DataStore.rows(EoUser)).toEqual([]);
});
