/*
 * Runs the traces controller in a whole session with a working driver, a store in memory and a
 * connection that can be switched on. The tests follow a scan from the barcode to the mark on its
 * good, the stored trace and the message that is sent. A restart is played by building a second
 * session on the store of the first. Time is faked, so waiting, retries and the span in which a
 * repeated scan is ignored depend on how far a test moves the clock.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../base/KVOError";
import { KVOPosition } from "../../base/KVOPosition";
import { settle } from "../../testing/memorySession";
import { workingDriver } from "../../testing/workingDriver";
import { EoPacking } from "../lookupTables/EoPacking";
import { EoQVResponseCheckBarcodeExist } from "../lookupTables/EoQVResponseCheckBarcodeExist";
import { EoTraceType } from "../lookupTables/EoTraceType";
import { Barcode } from "./Barcode";
import type { EoQVTraces } from "./EoQVTraces";

// The clock starts at a fixed noon, and stands still unless a test moves it.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 3, 1, 12) }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The ids are arbitrary but differ, so that a result in an expectation shows which setting or
 * argument it came from.
 */
const [delivered, returned, unknown] = [2, 4, 9];
const types = [
  EoTraceType.new({ TraceTypeId: delivered, Description: "Delivered", Percentage: 100, Color: 0xff }),
  EoTraceType.new({ TraceTypeId: returned, Description: "Returned", Percentage: 50, Color: 0xee }),
  EoTraceType.new({ TraceTypeId: unknown, Description: "Unknown", Percentage: 10, Color: 0xdd }),
];
const good = (GoodId: number) => ({ GoodId, Barcode: `871${GoodId}` });
/**
 * Good 10 lies in both tasks and good 20 just in the first. That shows whether a mark reaches the
 * whole stop, and in which task a good is found.
 */
const unloaded = [
  { TaskId: 1, TaskTypeId: 2, Goods: { Items: [good(10), good(20)] } },
  { TaskId: 2, TaskTypeId: 2, Goods: { Items: [good(10)] } },
];

/**
 * Without a store this is a fresh start: the tasks are received and the first is started. With the
 * store of an earlier session it is a restart, and tasks, goods and scans have to come from what
 * was stored. Result types and settings are set in both cases.
 */
async function scanning(store?: Parameters<typeof workingDriver>[0]) {
  const driver = await workingDriver(store);
  const { session, link } = driver;
  session.TraceTypes.Item.Items = types;
  await session.TraceTypes.persistSessionData();
  Object.assign(session.CompanySettings.Item, {
    TraceTypeIdReturns: returned,
    TraceTypeIdUnknownBring: unknown,
  });
  session.CompanySettings.Item.VersionKarvo = "2055.4.99.#0";
  if (!store) {
    await driver.receive(...unloaded);
    await driver.start(1);
  }
  const traces = session.Traces;
  /** Stored for the server, whatever happens to the app. */
  const stored = async () => (await session.DataStore.getRawAll("EoTrace")) as { BarcodeScanned: string }[];
  // Flattens the messages to their scans, in the order of sending, so that a test can count scans
  // without regard to messages.
  const sent = () =>
    link.sent.flatMap((message) => (message.type === "Traces" ? (message as EoQVTraces).Traces.Items : []));
  return { ...driver, traces, stored, sent };
}

test("scans made without a connection go out once after a restart, as they were made", async () => {
  const { traces, session, store, stored } = await scanning();
  // The position is 119 seconds old at the first scan, which still takes it. One second later it
  // is 120 seconds old, and the second scan goes without a position.
  const here = KVOPosition.new({ coords: { latitude: 52, longitude: 4 }, timestamp: Date.now() - 119_000 });
  session.Location.moveTo(here);
  traces.addScannedBarcode(" 87110\n", 1, 10, delivered, [1, 2]);
  const Moment = traces.Items[0]!.Moment;
  await settle(1000);
  // The type isn't in the list of results, yet the scan must be kept and sent with it.
  const typeThatNobodyKnows = 77;
  traces.addScannedBarcode("87120", 1, 20, typeThatNobodyKnows, [1, 2]);
  await settle(1000);
  expect(await stored()).toHaveLength(2);
  expect(session.DirtyObjectInfo.Traces.CountSendReady).toBe(2);

  // The connection of the first session was never up, so whatever is sent now comes from the
  // store.
  const restarted = await scanning(store);
  expect(restarted.task(1).Storage.ScannedGoodIds).toEqual([10, 20]);
  restarted.link.isUp = true;
  // An hour leaves ample room for any waiting between attempts; each scan must still go out just
  // once.
  await settle(60 * 60_000);
  expect(restarted.sent()).toMatchObject([
    {
      BarcodeScanned: "87110",
      GoodId: 10,
      TaskId: 1,
      TaskIdsConsolidated: [1, 2],
      Moment,
      Position: { Latitude: 52 },
    },
    { BarcodeScanned: "87120", GoodId: 20, TraceTypeId: typeThatNobodyKnows },
  ]);
  expect(restarted.sent()[1]?.Position).toBeUndefined();
  expect(await stored()).toEqual([]);
});

test("a scan answers when the device has it, and one that has no room stays in memory and is sent", async () => {
  const { traces, store, link, sent } = await scanning();
  const answered = vi.fn();
  // A store that doesn't finish shows that the scan waits for it before it answers.
  const slowStore = vi.spyOn(store, "persistCollection").mockReturnValue(new Promise(() => {}));
  void traces.addScannedBarcode("87110", 1, 10, delivered).then(answered);
  await settle(1000);
  expect(answered).not.toHaveBeenCalled();
  slowStore.mockRestore();
  // Now storing fails at once. The caller gets the error, but the scan isn't lost: both goods are
  // sent when the connection comes up.
  store.failure = new DeviceFullError();
  await expect(traces.addScannedBarcode("87120", 1, 20, delivered)).rejects.toThrow(DeviceFullError);
  link.isUp = true;
  await settle(30_000);
  expect(sent().map((trace) => trace.GoodId)).toEqual([10, 20]);
});

test("a scan marks its good in every task of the stop, and stays marked", async () => {
  const { traces, task, store } = await scanning();
  const added = vi.fn();
  traces.OnTraceAdded.subscribeToEvent(null, added);
  traces.addScannedBarcode("87110", 1, 10, delivered);
  const marked = { TraceTypeId: delivered, TracePercentage: 100, TraceColor: 0xff };
  expect(task(1).Goods.Items).toMatchObject([marked, {}]);
  // The neighbour in the same task must stay without a result.
  expect(task(1).Goods.Items[1]?.TraceTypeId).toBeUndefined();
  expect(added.mock.calls[0]?.[0]).toMatchObject({ GoodId: 10, TaskId: 1 });
  // Subscribers get an object of their own, not the one in the list.
  expect(added.mock.calls[0]?.[0]).not.toBe(traces.Items[0]);
  await settle(10);
  // The scan named task 1, yet after the restart good 10 is marked in task 2 as well.
  expect((await scanning(store)).task(2).Goods.Items).toMatchObject([marked]);
});

describe("the same barcode again", () => {
  // Between 8 and 11 seconds lies the limit within which a repeated barcode is ignored. A result
  // given with the scan overrides it, so two scans 8 seconds apart both count.
  test.each([
    ["a moment later is an accident", 8, undefined, 1],
    ["with a result is the driver's will", 8, delivered, 2],
    ["later counts anew", 11, undefined, 2],
  ])("%s", async (_case, seconds, traceTypeId, count) => {
    const { traces, link, sent } = await scanning();
    traces.addScannedBarcode("x", null, null, traceTypeId);
    await settle(seconds * 1000);
    traces.addScannedBarcode("x", null, null, traceTypeId);
    link.isUp = true;
    await settle(30_000);
    expect(sent()).toHaveLength(count);
  });

  // The scans come at 0, 8 and 16 seconds. The third is 16 seconds after the first but 8 after the
  // second, so it is ignored too: a scan that doesn't count still starts the span anew. This must
  // hold although the first trace has been delivered by then.
  test("counts from the last scan, also when the first was delivered in between", async () => {
    const { traces, link, sent } = await scanning();
    link.isUp = true;
    for (let scan = 0; scan < 3; scan++) {
      traces.addScannedBarcode("x");
      await settle(8000);
    }
    await settle(30_000);
    expect(sent()).toHaveLength(1);
    traces.addScannedBarcode("y");
    // The delivered trace of "x" has left the list, so "y" stands there alone.
    expect(traces.Items).toHaveLength(1);
  });

  test("counts anew after the clock was set back", async () => {
    const { traces } = await scanning();
    traces.addScannedBarcode("x");
    // The earlier scan now lies an hour in the future. A negative distance must not pass for a
    // short one, or scans would be ignored until the clock had caught up.
    vi.setSystemTime(Date.now() - 60 * 60_000);
    traces.addScannedBarcode("x");
    expect(traces.Items.map((trace) => trace.RM_SendTrace.IsDirty)).toEqual([true, true]);
  });

  test("doesn't count for a good that the task has scanned", async () => {
    const { traces, stored } = await scanning();
    traces.addScannedBarcode("87110", 1, 10, delivered);
    // A minute is far beyond the span for repeated barcodes, so what stops the second scan here is
    // that the task has already scanned good 10 and no new result is given.
    await settle(60_000);
    traces.addScannedBarcode("87110", 1, 10);
    await settle(10);
    expect(await stored()).toHaveLength(1);
  });
});

describe("a good that the office doesn't know", () => {
  test("is added below all ids, is sent, and outlives the next task list", async () => {
    const { traces, session, task, receive, stored, stops } = await scanning();
    session.CompanySettings.Item.DefaultPackageId = 6;
    session.Packing.Item.PackagingForGoodEditing = [EoPacking.new({ Id: 6, Amount: 0, Name: "XL" })];
    // Task 1 holds two goods and the new one gets -3; in task 2, with one good, it gets -2. Ids
    // below zero can't clash with those of the office.
    const { newGood, subTask } = await traces.addReturnColli("new");
    expect(subTask).toBe(task(1));
    expect(newGood).toMatchObject({
      GoodId: -3,
      Parts: 1,
      Packing: "XL",
      Barcode: "new",
      TraceTypeId: returned,
    });
    const extra = (await traces.addExtraColli("more", 2)).newGood;
    // Also in another task of the stop it must not be taken for the first one.
    traces.addExtraColli("most", 2);
    expect(extra).toMatchObject({ GoodId: -2, TraceTypeId: unknown });
    // The extra goods must not have changed the result of the returned one.
    expect(newGood.TraceTypeId).toBe(returned);
    await settle(10);
    expect((await stored()).map((trace) => trace.BarcodeScanned)).toEqual(["new", "more", "most"]);

    task(1).RM_StorePod.IsDirty = false;
    // The new list lacks good 20, which therefore goes. The good with -3 stays, though the office
    // doesn't list it.
    await receive({ ...unloaded[0], Goods: { Items: [good(10)] } }, unloaded[1] as object);
    expect(task(1).Goods.Items.map((one) => one.GoodId)).toEqual([10, -3]);
    // Completing the stop puts the driver's goods into Details, from which the task's message is
    // built, so the added good has to turn up there.
    await stops.completeCurrentConsolidatedTask();
    expect(task(1).Details.Goods.Items).toMatchObject([{}, { GoodId: -3, UpdateState: 1 }]);
  });

  test("is added also beside a good whose id is no number", async () => {
    const { traces, task } = await scanning();
    // NaN spreads through arithmetic and fails every comparison, so an id derived from it would be
    // NaN as well. The new good must still get a proper number.
    task(1).Goods.Items[0]!.GoodId = Number.NaN;
    expect((await traces.addReturnColli("new")).newGood.GoodId).toBe(-2);
  });

  test("isn't marked by a scan that names no good", async () => {
    const { traces, task } = await scanning();
    // In an empty task the added good gets -1, the same number that a trace carries when its scan
    // named no good. The two must not be confused, or the next unknown barcode would change this
    // good's result.
    task(2).Goods.Items = [];
    const { newGood } = await traces.addReturnColli("new", 2);
    expect(newGood.GoodId).toBe(-1);
    traces.addScannedBarcode("other", 2, null, delivered);
    expect(newGood.TraceTypeId).toBe(returned);
    expect(task(2).Storage.ScannedGoodIds).toEqual([-1]);
  });
});

describe("the last scan, whose result the driver can still change", () => {
  const scan = {
    BarcodeScanned: "87110",
    SubTaskId: 1,
    GoodId: 10,
    TaskIdsConsolidated: [1, 2],
    IsNewTrace: true,
  };

  test("becomes a trace when the app goes to the background", async () => {
    const { traces, session, stored } = await scanning();
    // A result of 0 isn't one yet, so the pause leaves the scan where it is, and the driver can go
    // on with it.
    traces.setNewPreparedScanInfo({ ...scan, TraceTypeId: 0 });
    session.OnApplicationPause.triggerEvent();
    expect(traces.getPreparedScanInfo()).toMatchObject(scan);
    traces.setNewPreparedScanInfo({ ...scan, TraceTypeId: delivered });
    session.OnApplicationPause.triggerEvent();
    // The second pause finds nothing prepared any more and must not make a second trace.
    session.OnApplicationPause.triggerEvent();
    await settle(10);
    expect([traces.getPreparedScanInfo(), session.DirtyObjectInfo.HaveUnsentItems(true)]).toEqual([
      null,
      true,
    ]);
    expect(await stored()).toMatchObject([{ BarcodeScanned: "87110", TraceTypeId: delivered }]);
  });

  test("counts and marks its good also when the driver has left the stop, and at his logoff", async () => {
    const { traces, stops, session, task, stored } = await scanning();
    await traces.setNewPreparedScanInfo({ ...scan, TraceTypeId: delivered });
    // The stop is given up and no longer current, so the scan has to find its tasks by the ids
    // that it carries.
    await stops.declineCurrentStartedTask();
    stops.Current = null;
    await traces.processPreparedScanInfo();
    // Where he goes on with it.
    expect(task(2).Storage.Goods.findByGoodId(10)?.TraceTypeId).toBe(delivered);
    // This scan is still waiting when the logoff begins, which has to turn it into a trace before
    // the session ends.
    await traces.setNewPreparedScanInfo({ ...scan, GoodId: 20, TraceTypeId: delivered });
    // The logoff is awaited after the clock has moved, because its timers would not run out by
    // themselves.
    const logoff = session.stop();
    await settle(5000);
    await logoff;
    expect(await stored()).toMatchObject([{ GoodId: 10 }, { GoodId: 20 }]);
  });

  test("goes out before a requested logoff ends", async () => {
    const { traces, session, sent, link } = await scanning();
    link.isUp = true;
    await traces.setNewPreparedScanInfo({ ...scan, TraceTypeId: delivered });
    // The count is taken at the moment the session stops; a scan that was sent afterwards would
    // not be noticed as late otherwise.
    const sentAtTheEnd = new Promise((resolve) => session.OnStopped.once(null, () => resolve(sent().length)));
    session.requestStop();
    await settle(60_000);
    expect(await sentAtTheEnd).toBe(1);
  });

  test("survives a kill like every other, with the result that it had last, and goes out once", async () => {
    const { traces, store, sent, link } = await scanning();
    link.isUp = true;
    await traces.setNewPreparedScanInfo({ ...scan, TraceTypeId: unknown });
    // Reading the state back must leave the scan open to change, so that the later result replaces
    // the first.
    await traces.loadSessionData();
    await traces.setNewPreparedScanInfo({ ...scan, TraceTypeId: delivered });
    await settle(60_000);
    // Though the connection is up, nothing goes out while the result can still be changed.
    expect(sent()).toEqual([]);
    // The restart closes the choice: the prepared scan becomes a trace with its last result, and
    // its good is marked.
    const restarted = await scanning(store);
    restarted.link.isUp = true;
    await settle(60_000);
    expect(restarted.sent()).toMatchObject([{ GoodId: 10, TraceTypeId: delivered }]);
    expect(restarted.task(1).Goods.findByGoodId(10)?.TraceTypeId).toBe(delivered);
    expect(restarted.traces.getPreparedScanInfo()).toBeNull();
    // Once the office has it, only its good still shows it.
    const again = await scanning(store);
    // The trace is deleted after delivery, while the mark is stored with the good and so outlives
    // it.
    expect(again.traces.Items).toEqual([]);
    expect(again.task(1).Goods.findByGoodId(10)?.TraceTypeId).toBe(delivered);
  });
});

test("the good of a barcode is found in the stop, by its own code or by its label", async () => {
  const { traces, task, stops } = await scanning();
  const taskIdsConsolidated = [1, 2];
  expect(traces.findGoodForScannedBarcode("87120")).toMatchObject({ subTask: task(1), taskIdsConsolidated });
  // The zeros after the prefix don't count, so this label names good 10.
  expect(traces.findGoodForScannedBarcode(new Barcode("ZQG0000000010")).good?.GoodId).toBe(10);
  // An unknown barcode still gets the task ids of the stop, which its trace needs. Without a
  // current stop the answer is empty.
  expect(traces.findGoodForScannedBarcode("?")).toEqual({ good: null, subTask: null, taskIdsConsolidated });
  stops.Current = null;
  expect(traces.findGoodForScannedBarcode("87120")).toEqual({});
});

// A good that hasn't been scanned goes before one that has: first 10, then 20. When both are
// scanned the search begins again with 10.
test("of goods with one barcode each is scanned in its turn", async () => {
  const { traces, session, task } = await scanning();
  for (const twin of task(1).Goods.Items) twin.Barcode = "TWIN";
  session.CompanySettings.Item.TraceTypeIdBring = delivered;
  const scanned = [];
  for (let scan = 0; scan < 3; scan++) {
    const { good } = traces.findGoodForScannedBarcode("TWIN");
    scanned.push(good?.GoodId);
    await traces.addScannedBarcode("TWIN", 1, good?.GoodId, delivered, [1, 2]);
  }
  expect(scanned).toEqual([10, 20, 10]);
});

// An exact match goes first, and capitals are compared after that. While "Bc7" is the sole
// candidate, "bc7" finds it; once the second good has "bc7" itself, each spelling finds its own
// good.
test("a barcode is found also when the driver types it in small letters, but first the good that has just this one", async () => {
  const { traces, task } = await scanning();
  const [first, second] = task(1).Goods.Items;
  const find = (typed: string) => traces.findGoodForScannedBarcode(typed).good;
  Object.assign(first ?? {}, { Barcode: "Bc7" });
  expect([find("bc7"), find("zqg0000000010")]).toEqual([first, first]);
  Object.assign(second ?? {}, { Barcode: "bc7" });
  expect([find("Bc7"), find("bc7")]).toEqual([first, second]);
});

// Both scans come at the same moment, well within the span for repeated barcodes. They still count
// twice, because an empty barcode matches nothing, not even another empty one.
test("scans without a text are never taken for one another", async () => {
  const { traces, stored } = await scanning();
  await traces.addScannedBarcode("", 1);
  await traces.addScannedBarcode("", 1);
  expect(await stored()).toHaveLength(2);
});

test("the server is asked whether it knows a barcode", async () => {
  const { traces, session } = await scanning();
  const answer = EoQVResponseCheckBarcodeExist.new({ BarcodeResult: "bcrExist", GoodId: 7 });
  // The answer is set for one request; the fourth and fifth arguments of the call hold the names
  // of the parameters and their values.
  const ask = vi.mocked(session.Quorva.sendRequest).mockResolvedValueOnce(answer as never);
  await expect(traces.lookupBarcode("871")).resolves.toEqual({ Found: true, GoodId: 7 });
  expect(ask.mock.lastCall?.slice(3, 5)).toEqual([["Barcode"], ["871"]]);
});
