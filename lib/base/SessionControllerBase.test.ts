import { beforeEach, expect, test, vi } from "vitest";
import { field } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { eventually } from "../testing/eventually";
import { FakeSession } from "../testing/fakeSession";
import { CompanyBasedEntity } from "./CompanyBasedEntity";
import { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { PersistedEntityBase } from "./PersistedEntityBase";
import { SessionMultipleCompanyBasedEntity } from "./SessionMultipleCompanyBasedEntity";
import { SessionSingleCompanyBasedEntity } from "./SessionSingleCompanyBasedEntity";
import { SessionSinglePersistedEntity } from "./SessionSinglePersistedEntity";

class EoState extends PersistedEntityBase {
  @field("int") Count = 0;
}
class EoUserState extends CompanyBasedQVRetryableEntity {
  @field("int") Count = 0;
}
class EoPicture extends CompanyBasedEntity {
  @field("string") Name = "";
  @field("int") UserId = 0;
}

let session: FakeSession;
beforeEach(() => {
  session = new FakeSession();
});

const picture = (values: Partial<EoPicture>) => make(EoPicture, values);
const pictures = () => new SessionMultipleCompanyBasedEntity(EoState, session, EoPicture);

test("the newest shared state is taken, and storing it leaves one", async () => {
  await session.DataStore.persistCollection([
    make(EoState, { Id: 3, Count: 3 }),
    make(EoState, { Id: 7, Count: 7 }),
  ]);
  const controller = new SessionSinglePersistedEntity(EoState, session, EoPicture);
  await controller.initialize();
  const state = controller.PersistedState;
  expect(state.Count).toBe(7);
  controller.PersistedState = Object.assign(state.clone(), { Count: 8 });
  expect(controller.PersistedState).toBe(state);
  await controller.persistState();
  expect(session.DataStore.rows(EoState).map(({ Id, Count }) => [Id, Count])).toEqual([[7, 8]]);
});

test("the table of a state without content isn't read", async () => {
  class EoEmptyState extends PersistedEntityBase {}
  session.DataStore.failure = new Error("It was read");
  const initialize = (state: typeof EoEmptyState) =>
    new SessionSinglePersistedEntity(state, session, EoPicture).initialize();
  await initialize(EoEmptyState);
  await expect(initialize(EoState)).rejects.toThrow("It was read");
});

test("a user's state is loaded at his login and never touches another's", async () => {
  await session.DataStore.persistCollection([
    make(EoUserState, { UserId: 7, Count: 1 }),
    make(EoUserState, { UserId: 8, Count: 2 }),
  ]);
  const controller = new SessionSinglePersistedEntity(EoUserState, session, EoPicture);
  await controller.initialize();
  await controller.clearSession();
  expect(controller.Initialized).toBe(false);

  session.OnSessionDataLoaded.triggerEvent();
  await eventually(() => expect(controller.Initialized).toBe(true));
  expect(controller.PersistedState.Count).toBe(1);
  await controller.clearSession();
  session.User.Item.Id = 8;
  await controller.persistState();
  expect(session.DataStore.rows(EoUserState).map(({ UserId, Count }) => [UserId, Count])).toEqual([
    [8, 2],
    [7, 0],
  ]);
});

test("a record that is not stored yet is a new one; in tutorial mode nothing is stored", async () => {
  const controller = new SessionSingleCompanyBasedEntity(EoState, session, EoPicture);
  controller.Item.Name = "of the last driver";
  await controller.loadSessionData();
  expect(controller.Item.Name).toBe("");
  await controller.persistSessionData();
  expect(controller.Item).toMatchObject({ CompanyId: 3, UserId: 7 });

  session.InTutorialMode = true;
  controller.Item.Name = "tutorial";
  await controller.persistSessionData();
  session.InTutorialMode = false;
  await controller.loadSessionData();
  expect(controller.Item.Name).toBe("");
});

test("the last state of a record outlives a logoff on a full device", async () => {
  const controller = new SessionSinglePersistedEntity(EoState, session, EoPicture);
  await controller.persistSessionData();
  session.DataStore.isFull = true;
  controller.Item.Name = "changed";
  await expect(controller.persistSessionData()).rejects.toThrow("no room");
  await controller.clearSession();
  await controller.loadSessionData();
  expect(controller.Item.Name).toBe("changed");
});

test("whoever practises never gets what the device has yet to store of a driver with the same key", async () => {
  class RideController extends SessionSinglePersistedEntity<EoPicture, EoUserState> {
    override async clearPersistedState() {
      this._PersistedState = new EoUserState();
    }
  }
  const controller = new RideController(EoUserState, session, EoPicture);
  const countAfterLogin = async (InTutorialMode: boolean) => {
    Object.assign(session, { InTutorialMode, State: { IsOver: false } });
    await controller.clearSession();
    await controller.initialize();
    session.OnSessionDataLoaded.triggerEvent();
    await new Promise((resolve) => setTimeout(resolve));
    return controller.PersistedState.Count;
  };
  await countAfterLogin(false);
  controller.PersistedState.Count = 5;
  session.DataStore.isFull = true;
  await expect(controller.persistState()).rejects.toThrow("no room");
  expect(await countAfterLogin(true)).toBe(0);
  expect(await countAfterLogin(false)).toBe(5);
});

test("a company's list keeps its object, its owners and the rows of other companies", async () => {
  await session.DataStore.persistCollection([
    picture({ Name: "colleague's", CompanyId: 3, UserId: 8 }),
    picture({ Name: "other company's", CompanyId: 4, UserId: 7 }),
  ]);
  const controller = pictures();
  const list = controller.Items;
  await controller.loadSessionData();
  list.push(picture({ Name: "new" }));
  await controller.persistSessionData();
  const owners = session.DataStore.rows(EoPicture).map(({ Name, CompanyId, UserId }) => [
    Name,
    CompanyId,
    UserId,
  ]);
  expect(owners.toSorted()).toEqual([
    ["colleague's", 3, 8],
    ["new", 3, 7],
    ["other company's", 4, 7],
  ]);
  await controller.loadSessionData(undefined, undefined, [["CompanyId", "==", 4]]);
  expect(list.map(({ Name }) => Name)).toEqual(["other company's"]);
  await controller.clearSession();
  expect(list).toEqual([]);
  expect(session.DataStore.rows(EoPicture)).toHaveLength(3);
});

test("a list that doesn't hold every row replaces none", async () => {
  await session.DataStore.persistCollection([1, 2].map((UserId) => picture({ CompanyId: 3, UserId })));
  const controller = pictures();
  session.DataStore.failure = new Error("The database is closing");
  await expect(controller.loadSessionData()).rejects.toThrow("closing");
  session.DataStore.failure = undefined;
  const load = {
    "after a failed load": () => {},
    "after a load of some rows": () => controller.loadSessionData(1),
    "after a load of other rows": () =>
      controller.loadSessionData(undefined, undefined, [["UserId", "==", 1]]),
    "after a logoff": () => controller.clearSession(),
  };
  for (const [name, prepare] of Object.entries(load)) {
    await prepare();
    controller.Items.push(picture({ Name: name }));
    await controller.persistSessionData();
  }
  const names = session.DataStore.rows(EoPicture).map(({ Name }) => Name);
  expect(names).toEqual(["", "", ...Object.keys(load)]);
});

test("a full device keeps nobody from logging off, and stores the cleared state later", async () => {
  vi.useFakeTimers();
  const controller = pictures();
  await controller.initialize();
  controller.PersistedState.Count = 5;
  await controller.persistState();
  controller.Items.push(picture({}));
  session.DataStore.isFull = true;
  await controller.clearSession();
  expect([controller.Items, controller.hasUnstoredWork]).toEqual([[], true]);
  session.DataStore.isFull = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect([session.DataStore.rows(EoState).at(-1)?.Count, controller.hasUnstoredWork]).toEqual([0, false]);
  vi.useRealTimers();
});

test("a list is stored only for a known company and user", async () => {
  const controller = pictures();
  controller.Items.push(picture({}));
  session.SessionDataLoaded = false;
  session.CompanySettings.Item.Id = 0;
  await controller.persistSessionData();
  session.SessionDataLoaded = true;
  await expect(controller.persistSessionData()).rejects.toThrow("No active company loaded");
  session.CompanySettings.Item.Id = 3;
  session.User.Item.Id = 0;
  await expect(controller.persistSessionData()).rejects.toThrow("No active user loaded");
  expect(session.DataStore.rows(EoPicture)).toEqual([]);
});
