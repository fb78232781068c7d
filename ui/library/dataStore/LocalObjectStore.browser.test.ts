/*
 * Runs LocalObjectStore against the browser's real IndexedDB, with small entity classes declared
 * here. Each test begins with an empty database "Test", whose keys start at 1, and the database is
 * deleted afterwards. Opening the store again within a test acts like a restart of the app: a new
 * store finds the rows of the former one. Where results alone can't show how the store works,
 * spies on IndexedDB count requests, read their options or make them fail.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { CompanyBasedQVRetryableEntity } from "../../../lib/base/CompanyBasedQVRetryableEntity";
import { EntityBase } from "../../../lib/base/EntityBase";
import { persisted } from "../../../lib/base/entityRegistry";
import { KVOError } from "../../../lib/base/KVOError";
import { PersistedEntityBase } from "../../../lib/base/PersistedEntityBase";
import type { DataFilter, DataOrder } from "../../../lib/base/Session";
import { globalObject } from "../../../lib/helpers/context";
import { field, sensitiveField } from "../../../lib/helpers/fieldRegistry";
import { make } from "../../../lib/helpers/make";
import { answerOf, DatabasesLostError, openDatabase } from "../../../lib/platform/databases";
import { FakeSession } from "../../../lib/testing/fakeSession";
import { LocalObjectStore } from "./LocalObjectStore";
import { addressOfReload } from "./reloadAfterFailedOpen";

/**
 * It is not registered as persisted, because it has no table: its values are stored within the row
 * of the stop that holds it.
 */
class EoGood extends EntityBase {
  @field("int") Amount = 1;
  @sensitiveField("string") Code = "";
}

@persisted
class EoStop extends CompanyBasedQVRetryableEntity {
  override CompanyId = 1;
  @field("int") TaskId = 0;
  @field("string") Remark = "";
  @field("double?") Speed: number | null = null;
  @field(EoGood) Goods: EoGood[] = [];

  constructor() {
    super([["CompanyId", "Id"]]);
  }
}

/**
 * The table accepts a company and name only once. The tests of failing writes use this to provoke
 * a ConstraintError with a second account of the same name.
 */
@persisted
class EoAccount extends PersistedEntityBase {
  @field("string") Company = "";
  @field("string") Name = "";

  constructor() {
    super([["Company", "Name"]], ["Company", "Name"]);
  }
}

const stop = (values: Partial<EoStop> = {}) => make(EoStop, values);
const account = (Name: string) => make(EoAccount, { Company: "1001", Name });
const taskIds = (stops: EoStop[]) => stops.map((one) => one.TaskId);

const session = new FakeSession();
let store: LocalObjectStore;

async function openStore() {
  store = new LocalObjectStore("Test", session);
  // Nobody has to wait for a second attempt.
  vi.spyOn(store, "delayMilliseconds").mockResolvedValue();
  await store.initialize();
}

beforeEach(async () => {
  // Which tables get no index, and why an operation is tried again.
  vi.spyOn(console, "warn").mockReturnValue();
  await openStore();
});
afterEach(async () => {
  await store.deleteStore();
  vi.restoreAllMocks();
});

test("a record that was stored, loaded again and merged keeps every field", async () => {
  const good = make(EoGood, { Amount: 3, Code: "s3cret" });
  // These values are easily damaged on the way to a row and back: a letter outside ASCII, a
  // backslash, quotes, a line feed, a number written with an exponent and a nested list.
  const original = stop({ TaskId: 7, Remark: 'Röntgen \\ "x"\n', Speed: 1e-7, Goods: [good] });
  await store.persistObject(original);
  expect(JSON.stringify(await store.getRawAll("EoStop"))).not.toContain("s3cret");

  await openStore();
  const loaded = (await store.loadObject(EoStop, original.Id)) as EoStop;
  expect(loaded.toJSON()).toBe(original.toJSON());
  const update = original.clone();
  update.Remark = "changed by the office";
  // The original is the common base, the update differs from it in Remark, and the loaded copy
  // receives the result. It must then equal the update in every field, the sensitive one included.
  EntityBase.mergeFieldProperties(original, update, loaded);
  await store.persistObject(loaded);
  const merged = await store.loadObjectByCustomFilter(EoStop, [["TaskId", "==", 7]]);
  expect(merged?.toJSON()).toBe(update.toJSON());
});

test("each record has one row, whose key it gets once and loses with the row", async () => {
  const [first, second] = [stop(), stop()];
  // Without waiting: the second store and the delete come while the first store is still under way.
  await Promise.all([store.persistObject(first), store.persistObject(first), store.persistObject(second)]);
  // Two overlapping stores of the first record must agree on key 1; if each added a row, the
  // second record would not get 2.
  expect([first.Id, second.Id]).toEqual([1, 2]);
  await Promise.all([store.deleteObject(second), store.persistCollection([first, account("anna")])]);
  expect([first.Id, second.Id]).toEqual([1, 0]);
  await store.persistObject(second);
  // The deleted record went back to Id 0 and is therefore added as a new row. IndexedDB's key
  // generator doesn't hand out 2 again.
  expect(second.Id).toBe(3);
  expect(await store.getRawAll("EoStop")).toHaveLength(2);
  expect(await store.loadObject(EoStop, 2)).toBeNull();
});

/** Tasks 1, 3 and 5 belong to company 1, the others to company 2; 1 to 4 to user 7, the others to user 8. */
async function storeSixStops() {
  const stops = [1, 2, 3, 4, 5, 6].map((TaskId) =>
    stop({ TaskId, CompanyId: TaskId % 2 ? 1 : 2, UserId: TaskId > 4 ? 8 : 7 }),
  );
  // They are stored in this order into an empty table, so the key of each row equals its TaskId.
  // The expectations on Ids rely on that.
  await store.persistCollection(stops);
  return stops as [EoStop, EoStop];
}

const ofCompany1: DataFilter = [["CompanyId", "==", 1]];
const ofUser7: DataFilter = [...ofCompany1, ["UserId", "==", 7]];

test("thousands of old rows go at once", async () => {
  const old = Array.from({ length: 1000 }, () => stop({ CompanyId: 1 }));
  const kept = stop({ CompanyId: 2 });
  await store.persistCollection([...old.slice(0, 500), kept, ...old.slice(500)]);
  const deletions = vi.spyOn(IDBObjectStore.prototype, "delete");
  await store.deleteObjectsByTypeAndFilter(EoStop, ofCompany1);
  // The kept row has key 501, so the old ones form two unbroken runs, 1 to 500 and 502 to 1001.
  // Each run goes with one delete of a key range.
  expect(deletions).toHaveBeenCalledTimes(2);
  expect(await store.getRawAll("EoStop")).toHaveLength(1);
});

/** Six stops in a database as earlier versions made it, without an index on the driver. */
async function openOldDatabase() {
  await storeSixStops();
  const rows = await store.getRawAll("EoStop");
  await store.deleteStore();
  // A newly made database has version 2 as well, so the number alone doesn't tell that an index is
  // absent here.
  const request = indexedDB.open("Test", 2);
  request.onupgradeneeded = () => {
    const table = request.result.createObjectStore("EoStop", { autoIncrement: true });
    table.createIndex("IX_EoStop_1", "CompanyId");
    for (const row of rows) table.add(row);
  };
  // The caller must close this connection, or it would stand in the way of the store's upgrade.
  return answerOf(request);
}

/** How many rows the store fetches for it. */
async function rowsReadBy(action: () => Promise<unknown>): Promise<number> {
  // Both prototypes are needed, as rows can be fetched from a table or through an index. Rows read
  // one by one or by a cursor would not be counted.
  const reads = [IDBObjectStore, IDBIndex].map(({ prototype }) => vi.spyOn(prototype, "getAll"));
  await action();
  const requests = reads.flatMap(({ mock }) => mock.results.map(({ value }) => value as IDBRequest));
  for (const read of reads) read.mockRestore();
  // The action must have waited for its requests: reading the result of a pending one throws.
  return requests.reduce((count, { result }) => count + result.length, 0);
}

test("a driver's rows are found and replaced without a look at those of others, in an older database too", async () => {
  (await openOldDatabase()).close();
  await openStore();
  let own: EoStop[] = [];
  const load = async () => {
    own = await store.loadCollection(EoStop, ofUser7);
  };
  // The array is evaluated from left to right, so the load has filled the list of own stops before
  // their tasks are read. Of the six rows only 1 and 3 match, and no other is fetched.
  expect([await rowsReadBy(load), taskIds(own)]).toEqual([2, [1, 3]]);
  // Task 1 is left out and so deleted. The replacement needs the keys of the old rows but not
  // their contents, hence no row is fetched.
  expect(await rowsReadBy(() => store.replaceWithCollection(EoStop, ofUser7, own.slice(1)))).toBe(0);
  const ofOthers: DataFilter = [...ofCompany1, ["UserId", "!=", 7]];
  // Company 1 has tasks 1, 3 and 5, and only 5 belongs to another user. An inequality on the user
  // must not fetch 1 and 3 either.
  expect(await rowsReadBy(() => store.loadCollection(EoStop, ofOthers))).toBe(1);
  expect(taskIds(await store.loadCollection(EoStop))).toEqual([2, 3, 4, 5, 6]);
});

test("a database that can't get its index, on a full device for instance, opens as it is until it can", async () => {
  (await openOldDatabase()).close();
  // The first attempt to create an index aborts the whole upgrade, as a browser does when it runs
  // out of space. Later calls reach the real method.
  vi.spyOn(IDBObjectStore.prototype, "createIndex").mockImplementationOnce(function (this: IDBObjectStore) {
    queueMicrotask(() => this.transaction.abort());
    return {} as IDBIndex;
  });
  await openStore();
  expect(taskIds(await store.loadCollection(EoStop, ofUser7))).toEqual([1, 3]);

  // Another window still has the database open.
  const other = await answerOf(indexedDB.open("Test"));
  // It isn't awaited yet, because the upgrade can't go on until the other connection closes, 100
  // ms after it has been told.
  const opening = openStore();
  other.onversionchange = () => setTimeout(() => other.close(), 100);
  await opening;
  // Two rows instead of six prove that the index now exists.
  expect(await rowsReadBy(() => store.loadCollection(EoStop, ofUser7))).toBe(2);
  expect(await store.loadCollection(EoStop)).toHaveLength(6);
});

// Without an order, rows come as the index gives them: by company, then by key, so a limit of 4
// takes 1, 3, 5 and then 2. The limit applies before the sorting. In the last case it takes 1 and
// 3 of company 1, and the descending order turns them into 3, 1; sorting first would give 5, 3.
test.each<[DataFilter, DataOrder, number, number[]]>([
  [[["Id", ">", 4]], [], 0, [5, 6]],
  [ofUser7, [], 0, [1, 3]],
  [[["CompanyId", "!=", 1]], [], 0, [2, 4, 6]],
  [[["CompanyId", ">=", 1]], [], 4, [1, 3, 5, 2]],
  [[["CompanyId", "<", 2]], [["TaskId", "DESC"]], 2, [3, 1]],
])("the filter %j in the order %j with the limit %d selects %j", async (filter, order, limit, expected) => {
  await storeSixStops();
  expect(taskIds(await store.loadCollection(EoStop, filter, order, limit))).toEqual(expected);
});

test("a replaced list keeps the keys of its records, and other rows stay", async () => {
  const [first] = await storeSixStops();
  // An empty list is no request to delete: tasks 1 and 3 match the filter, and both stay.
  await store.replaceWithCollection(EoStop, ofUser7, []);
  expect(await store.getRawAll("EoStop")).toHaveLength(6);

  const added = stop({ TaskId: 9, UserId: 7 });
  await store.replaceWithCollection(EoStop, ofUser7, [first, added]);
  // The first record keeps its row, the added one gets the next key after 6, and task 3 is deleted
  // because the new list lacks it.
  expect([first.Id, added.Id]).toEqual([1, 7]);
  expect(taskIds(await store.loadCollection(EoStop))).toEqual([1, 2, 4, 5, 6, 9]);

  session.FeatureFlags = { createNewRecordsInReplaceWithCollection: true };
  onTestFinished(() => {
    session.FeatureFlags = {};
  });
  // With this flag even a record that has a row is added anew, here under key 8, and its old row
  // goes.
  await store.replaceWithCollection(EoStop, ofUser7, [first]);
  expect(first.Id).toBe(8);
  await store.deleteObjectsByTypeAndFilter(EoStop, ofCompany1);
  expect(taskIds(await store.loadCollection(EoStop))).toEqual([2, 4, 6]);
});

test("a row that can't be read costs only itself, and stays", async () => {
  const [first] = await storeSixStops();
  const database = await answerOf(indexedDB.open("Test"));
  const table = () => database.transaction("EoStop", "readwrite").objectStore("EoStop");
  // So the browser gives out what it can't decode.
  await answerOf(table().put(null, 2));
  expect(taskIds(await store.loadCollection(EoStop))).toEqual([1, 3, 4, 5, 6]);
  // The unreadable row doesn't use up the limit: 2 is skipped, and 3 fills its place.
  expect(taskIds(await store.loadCollection(EoStop, [], [], 2))).toEqual([1, 3]);
  await store.replaceWithCollection(EoStop, [], [first]);
  // The empty filter covers the whole table, yet beside the kept record the row that can't be read
  // survives.
  expect(await answerOf(table().getAllKeys())).toEqual([1, 2]);
  // An open connection would hold up the deletion of the database after the test.
  database.close();
});

test("a write that fails at its second attempt too leaves rows and keys as they were", async () => {
  const [anna, bert] = [account("anna"), account("bert")];
  await store.persistObject(anna);
  // Bert alone could be stored, but the second Anna fails, and both share one transaction. So
  // Bert's row is undone and he must not keep a key.
  await expect(store.persistCollection([bert, account("anna")])).rejects.toMatchObject({
    name: "ConstraintError",
  });
  expect(bert.Id).toBe(0);
  // By the time the second Bert fails, Anna's row may already be deleted; undoing the transaction
  // has to bring it back.
  const replaced = store.replaceWithCollection(EoAccount, [["Id", "==", anna.Id]], [bert, account("bert")]);
  await expect(replaced).rejects.toMatchObject({ name: "ConstraintError" });
  expect(await store.loadCollection(EoAccount)).toEqual([anna]);
});

test("only unsent changes wait for the disk itself", async () => {
  const start = vi.spyOn(IDBDatabase.prototype, "transaction");
  const unsent = stop();
  vi.spyOn(unsent, "HasUnsentChanges", "get").mockReturnValue(true);
  // One record with unsent changes is enough to make the transaction of the whole collection
  // strict.
  await store.persistCollection([stop(), unsent]);
  await store.persistObject(stop());
  expect(start.mock.calls.map(([, , options]) => options?.durability)).toEqual(["strict", "default"]);
});

test("operations that meet a lost connection run in the order of their calls after one reconnect", async () => {
  const [one, two] = await storeSixStops();
  const reconnect = vi.spyOn(store, "reconnect");
  // Another window opens the database in a newer version: this one has to let go of it.
  (await answerOf(indexedDB.open("Test", 7))).close();
  // The order matters: if the deletion ran first, storing the collection would bring task 1 back.
  await Promise.all([store.persistCollection([one, two]), store.deleteObject(one)]);
  expect(taskIds(await store.loadCollection(EoStop))).toEqual([2, 3, 4, 5, 6]);
  expect(reconnect).toHaveBeenCalledTimes(1);
});

test("a stored class that an update brings gets its table, and all data stay", async () => {
  // The store opened before this test made version 2. The new class is registered only after that,
  // so its table needs a further upgrade.
  expect((await indexedDB.databases()).find(({ name }) => name === "Test")?.version).toBe(2);
  await storeSixStops();
  class EoLate extends PersistedEntityBase {}
  persisted(EoLate);
  await openStore();
  await store.persistObject(new EoLate());
  expect(await store.loadCollection(EoStop)).toHaveLength(6);
  // And the next start finds the version that this one made.
  await openStore();
  expect(await store.loadCollection(EoLate)).toHaveLength(1);
});

test("a database that can't be opened reloads the page three times in a row, then the caller hears of it", async () => {
  sessionStorage.clear();
  // The colon and the ampersand must be encoded, or the text would not survive as one piece in the
  // address.
  globalObject.lastWSError = "1006:a&b";
  const error = new KVOError("broken");
  // The attempts are counted in sessionStorage, which outlives a reload. The fourth call in a row
  // yields no address, and the caller gets the error instead.
  const addresses = [1, 2, 3, 4].map(() => addressOfReload(error));
  expect(addresses).toEqual([...Array(3).fill(`${location.pathname}?1006%3Aa%26b`), undefined]);

  const open = vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw error;
  });
  await expect(store.initialize()).rejects.toBe(error);
  // Never while that would lose work, however seldom it has been tried.
  sessionStorage.clear();
  session.hasUnstoredWork = true;
  onTestFinished(() => {
    session.hasUnstoredWork = false;
  });
  await expect(store.persistObject(stop())).rejects.toBe(error);
  open.mockRestore();
  await store.initialize();
  expect(addressOfReload(error)).toBeDefined();
});

// The last one: from then on this page's own databases are not asked any more.
test("when the browser has lost its databases, all is read and written as before", async () => {
  const secret = make(EoGood, { Code: "s3cret" });
  const original = stop({ Goods: [secret] });
  await store.persistCollection([original, account("anna")]);
  vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new DOMException("", "UnknownError");
  });
  const noWay = { DOMException: class {}, Uint8Array: class {}, indexedDB } as unknown as Window;
  const frame = vi.spyOn(HTMLIFrameElement.prototype, "contentWindow", "get").mockReturnValue(noWay);
  await expect(openDatabase("Test")).rejects.toBeInstanceOf(DatabasesLostError);
  frame.mockRestore();
  // With the real frame back, the store reaches the same rows through the frame's own indexedDB,
  // while open on this page still throws.
  await openStore();
  expect((await store.loadObject(EoStop, original.Id))?.toJSON()).toBe(original.toJSON());
  const failure = await store.persistObject(account("anna")).catch((error) => error);
  // A frame has its own DOMException class, and its errors are no instances of this page's.
  // Callers that test for the class need the error in the page's terms.
  expect(failure).toBeInstanceOf(DOMException);
  expect(failure.name).toBe("ConstraintError");
});
