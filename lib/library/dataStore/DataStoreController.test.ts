/*
 * Checks which store the facade opens for a name and a kind, what it answers in tutorial mode, and
 * who hears of a failure. The tests begin with a new session, store and facade, and the store gets
 * in through the factory given to initialize. The makers of older kinds and the flag for a test
 * run are shared by the whole module, so they are put back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../base/KVOError";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { testRunState } from "../../base/testRunState";
import { _kvoNS } from "../../helpers/context";
import { FakeDataStore } from "../../testing/fakeDataStore";
import { FakeSession } from "../../testing/fakeSession";
import { DataStoreController } from "./DataStoreController";
import { addLegacyStore } from "./legacyStores";

class EoStop extends PersistedEntityBase {}

class FakeStore extends FakeDataStore {
  /**
   * Opening and deleting succeed at once; the older kinds further down replace one of them with a
   * failure.
   */
  initialize = async () => true;
  deleteStore = async () => {};
}

let session: FakeSession;
let store: FakeStore;
let facade: DataStoreController;
const onFailure = vi.fn();

beforeEach(() => {
  session = new FakeSession();
  session.OnCatastrophicFailure.subscribeToEvent(null, onFailure);
  store = new FakeStore();
  facade = new DataStoreController(session.LoggingTransportHandler, session);
});

// Left on by a test that breaks off, the flag would keep later failures from the session, and
// calls left in onFailure would be counted again.
afterEach(() => {
  testRunState.IsRunning = false;
  onFailure.mockClear();
});

test("records go to the store that the factory made", async () => {
  expect(await facade.initialize("Karvo_Mobile", undefined, () => store)).toBe(true);
  const stop = new EoStop();
  await facade.persistObject(stop);
  expect(await facade.loadObject(EoStop, stop.Id)).toEqual(stop);
  expect(facade).toMatchObject({
    dataStoreName: "Karvo_Mobile",
    dataStoreType: "none",
    IsDefaultDataStoreType: true,
  });
});

// No store is opened here: the facade answers before it looks for one, so the missing store
// doesn't matter, and the record keeps Id 0.
test("tutorial mode answers without a store", async () => {
  session.InTutorialMode = true;
  const stop = new EoStop();
  await facade.persistObject(stop);
  expect(stop.Id).toBe(0);
  expect(await facade.loadCollection(EoStop)).toEqual([]);
  expect(await facade.loadObject(EoStop, 1)).toBeNull();
});

// The missing store is noticed before the part that reports failures, so the session isn't told.
// deleteStore logs the same error and swallows it, because no store of an older kind is open.
test("an operation before the store is open fails, and no more than that", async () => {
  await expect(facade.loadCollection(EoStop)).rejects.toThrow("datastore not initialized");
  await facade.deleteStore();
  expect(onFailure).not.toHaveBeenCalled();
});

test("a failure of the store reaches the log, the session and the caller; the session not during a test run", async () => {
  await facade.initialize("Karvo_Mobile", undefined, () => store);
  const failure = new Error("broken");
  store.persistObject = () => Promise.reject(failure);
  await expect(facade.persistObject(new EoStop())).rejects.toBe(failure);
  expect(session.LoggingTransportHandler.exceptions).toMatchObject([
    { error: failure, location: "persistObject" },
  ]);
  expect(onFailure.mock.calls).toEqual([[failure]]);

  // During a test run the caller still gets the error, but the count stays at the one call from
  // before.
  testRunState.IsRunning = true;
  await expect(facade.persistObject(new EoStop())).rejects.toBe(failure);
  expect(onFailure).toHaveBeenCalledTimes(1);
});

test("a full device is no failure of the store: nobody has to start the app again", async () => {
  await facade.initialize("Karvo_Mobile", undefined, () => store);
  const onFull = vi.fn();
  session.OnDeviceFull.subscribeToEvent(null, onFull);
  store.failure = new DeviceFullError();
  await expect(facade.persistObject(new EoStop())).rejects.toBe(store.failure);
  // One call without arguments for the full device, and none for the failure.
  expect([onFull.mock.calls, onFailure.mock.calls]).toEqual([[[]], []]);
});

test("another store is opened by name with the first factory; a legacy kind is refused", async () => {
  await facade.initialize("Karvo_Mobile", undefined, () => store);
  // Without a factory of its own this call uses the one remembered from the first.
  await facade.initialize("Karvo_Mobile_Test", "ObjectDatabase");
  expect(facade).toMatchObject({ dataStoreName: "Karvo_Mobile_Test", dataStoreType: "ObjectDatabase" });
  await expect(facade.initialize("Karvo_Mobile", "SqlDatabase")).rejects.toThrow(/None of the supported/);
  // Name and kind are reset before an older store is opened, so a refused one doesn't leave those
  // of the store before it.
  expect(facade).toMatchObject({ dataStoreName: "", dataStoreType: "none", IsDefaultDataStoreType: true });
});

test("without a factory the app looks for a store of an older kind", async () => {
  class WebStorage extends FakeStore {
    override deleteStore = () => Promise.reject(new Error("in use"));
  }
  class SqlDatabase extends FakeStore {
    override initialize = () => Promise.reject(new Error("locked"));
  }
  addLegacyStore("SqlDatabase", async () => new SqlDatabase());
  addLegacyStore("WebStorage", async () => new WebStorage());
  const setItem = vi.fn();
  vi.stubGlobal("localStorage", { setItem });
  vi.stubGlobal("openDatabase", () => {});
  expect(await facade.initialize("Karvo_Mobile")).toBe(true);
  // The SQL kind is tried first and fails with "locked". As that isn't a SECURITY_ERR, the web
  // storage that takes over no longer counts as the default.
  expect(facade).toMatchObject({
    Initialized: true,
    dataStoreType: "WebStorage",
    IsDefaultDataStoreType: false,
  });
  expect(setItem).toHaveBeenCalledWith("Karvo_Mobile_useLS", "1");
  // With an older store open, a failed deletion reaches the caller and is not just logged.
  await expect(facade.deleteStore()).rejects.toThrow("in use");
  // Asked for by name, the kind has no substitute: its own error comes through.
  await expect(facade.initialize("Karvo_Mobile", "SqlDatabase")).rejects.toThrow("locked");
  expect(facade).toMatchObject({ Initialized: false, dataStoreType: "none", dataStoreName: "" });

  // A page that starts anew in the middle of a test run opens the run's store, and has the driver's at its end.
  await facade.initialize("Karvo_Mobile_Test", "WebStorage", () => store);
  expect(facade.dataStoreType).toBe("WebStorage");
  // The call before opened the older kind although it was given a factory, but the facade kept
  // that factory. Now it is used, as the row in store shows.
  await facade.initialize("Karvo_Mobile");
  await facade.persistObject(new EoStop());
  expect(store.rows(EoStop)).toHaveLength(1);
  vi.unstubAllGlobals();
  // The makers outlive the test; a later one would find these kinds where it expects none.
  _kvoNS("kvo.persistency").stores = {};
});
