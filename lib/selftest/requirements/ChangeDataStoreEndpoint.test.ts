import { beforeEach, expect, test, vi } from "vitest";
import { addLegacyStore } from "../../library/dataStore/legacyStores";
import type { SessionController } from "../../library/session/SessionController";
import { EoUser } from "../../library/session/user/EoUser";
import { stubLocalStore } from "../../testing/localStore";
import { logOn, MemoryStore, memorySession, settle } from "../../testing/memorySession";
import { ChangeDataStoreEndpoint } from "./ChangeDataStoreEndpoint";

/** Forgets everything when it is deleted, as the real one does. */
class NamedStore extends MemoryStore {
  constructor(
    private readonly stores: Map<string, MemoryStore>,
    readonly name: string,
  ) {
    super();
  }
  override async deleteStore() {
    this.stores.delete(this.name);
  }
}

let session: SessionController;
let stores: Map<string, MemoryStore>;
let ofWindow: Map<string, string>;

/** A driver has logged in on this phone. */
beforeEach(async () => {
  vi.useFakeTimers();
  ofWindow = stubLocalStore("sessionStorage");
  stores = new Map();
  session = await memorySession();
  await session.DataStore.initialize("memory", undefined, (name) => {
    const store = stores.get(name) ?? new NamedStore(stores, name);
    stores.set(name, store);
    return store;
  });
  await logOn(session);
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  };
});

async function done<T>(work: Promise<T>): Promise<T> {
  const answer = work.catch((error) => error);
  await settle(10_000);
  return answer;
}

function requirement(...args: ConstructorParameters<typeof ChangeDataStoreEndpoint>) {
  return Object.assign(new ChangeDataStoreEndpoint(...args), { _Session: session });
}

const usersIn = (name: string) =>
  stores
    .get(name)
    ?.rows(EoUser)
    .map(({ Username }) => Username);

test("tests get a store of their own, and the driver finds his as he left it", async () => {
  const own = requirement();
  await done(own.prepare());
  expect(session.Started).toBe(false);
  await logOn(session, "tester");
  expect([usersIn("memory"), usersIn("Karvo_Mobile_Test")]).toEqual([["jan"], ["tester"]]);
  expect(Object.fromEntries(ofWindow)).toMatchObject({ DataStore_EndPoint: "Karvo_Mobile_Test" });

  await done(own.cleanup(false));
  await done(own.cleanup(false));
  expect([usersIn("memory"), usersIn("Karvo_Mobile_Test")]).toEqual([["jan"], undefined]);
  expect(session.Users.Items.map(({ Username }) => Username)).toEqual(["jan"]);
  expect([...ofWindow.keys()].filter((key) => key.startsWith("DataStore"))).toEqual([]);
});

test("a store can stay for the next test, which goes on with it or empties it; a failed test ends it", async () => {
  const first = requirement("recreate", "leaveActive");
  await done(first.prepare());
  await logOn(session, "tester");
  await done(first.cleanup(false));
  await done(requirement("openOnly", "leaveActive", true, false).prepare());
  expect([session.Started, usersIn("Karvo_Mobile_Test")]).toEqual([true, ["tester"]]);
  await done(first.prepare());
  expect(usersIn("Karvo_Mobile_Test")).toEqual([]);
  await done(first.cleanup(true));
  expect(session.DataStore.dataStoreName).toBe("memory");
});

test("a store that can't be opened leaves the app on the driver's", async () => {
  const refuse = vi.spyOn(MemoryStore.prototype, "initialize").mockRejectedValueOnce(new Error("refused"));
  expect(await done(requirement().prepare())).toEqual(new Error("refused"));
  expect(refuse).toHaveBeenCalledTimes(2);
  expect([session.DataStore.dataStoreName, [...ofWindow.keys()]]).toEqual(["memory", []]);
});

test("a store that can't be deleted leaves the app on the driver's as well", async () => {
  const store = new MemoryStore();
  vi.spyOn(store, "deleteStore").mockRejectedValue(new Error("in use"));
  stubLocalStore();
  addLegacyStore("WebStorage", async () => store);
  const own = requirement("openOnly", "deleteAndRestore", true, true, "WebStorage");
  await done(own.prepare());
  expect(session.DataStore.dataStoreType).toBe("WebStorage");
  expect(await done(own.cleanup(false))).toEqual(new Error("in use"));
  expect([session.DataStore.dataStoreName, usersIn("memory")]).toEqual(["memory", ["jan"]]);
});

test("a test that was given up leaves the driver's store alone when it goes on after all", async () => {
  let open = () => {};
  const opening = new Promise<boolean>((resolve) => {
    open = () => resolve(true);
  });
  vi.spyOn(MemoryStore.prototype, "initialize").mockReturnValueOnce(opening);
  const givenUp = requirement();
  const prepared = done(givenUp.prepare());
  await settle(10_000);
  await done(givenUp.cleanup(true));
  open();
  expect(await prepared).toMatchObject({ message: "No test deletes the driver's data store" });
  expect([session.DataStore.dataStoreName, usersIn("memory")]).toEqual(["memory", ["jan"]]);
});
