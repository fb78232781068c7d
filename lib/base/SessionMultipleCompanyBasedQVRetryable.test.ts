/*
 * Exercises a send queue from the scan to the server's answer, with a fake session, store and link
 * in place of the real ones. A small controller puts scans in its list and flags them. Passes
 * driven by fake timers send them, and the answers take them out of the list and the store. The
 * helper login builds a session, loads the queue and hands out what was sent, what is stored and
 * the live counters, which the tests compare after letting time pass. Handing the store of one
 * login to the next plays a restart of the app.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { field } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { cancelTimers } from "../helpers/timers";
import type { FakeDataStore } from "../testing/fakeDataStore";
import { FakeServerLink } from "../testing/fakeServerLink";
import { FakeSession } from "../testing/fakeSession";
import { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { EoQVResult } from "./EoQVResult";
import { PersistedEntityBase } from "./PersistedEntityBase";
import { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";
import { PostItemSendAction, QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "./Session";
import { SessionMultipleCompanyBasedQVRetryable } from "./SessionMultipleCompanyBasedQVRetryable";

class EoQVScan extends QuorvaMsgEntityBase {
  @field("string") Code = "";
}

/** Whether the queue holds only some of its rows at a time. */
let rowsAtATime = 0;

/**
 * The one message type of the tests. Its record is purged once it counts as delivered, which is
 * why an empty store stands for "the server has it" in the tests below.
 */
class QVMsgScan extends QuorvaRetryableMsgDefinitionBase<EoScan> {
  override get PostSendAction() {
    return PostItemSendAction.Delete;
  }
  /**
   * Queues that name the same group share one set of counters, so a second ScansController on the
   * same session adds to the same numbers.
   */
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Traces";
  }
  /**
   * With two messages unacknowledged a pass only checks: of A, B and C the first two leave, and C
   * waits until there is room.
   */
  override get SendBatchSize() {
    return 2;
  }
  /**
   * Read after the answers: when nothing is unacknowledged or ready any more, true makes the queue
   * load its next rows. With the whole list in memory there is nothing more to fetch.
   */
  override get LoadMoreSessionDataAfterAllSend() {
    return rowsAtATime > 0;
  }
  override getQuorvaMessage() {
    // Thrown inside the sender's #send before its first await, so the place that the message took
    // in the batch is given back before the next record is looked at.
    if (this.Item.Code === "broken") throw new Error("no message for this scan");
    return make(EoQVScan, { Code: this.Item.Code });
  }
}

class EoScan extends CompanyBasedQVRetryableEntity {
  @field("string") Code = "";
  /**
   * Each scan owns its message, whose Item leads back to the scan. The dirty flag is stored with
   * the row, so a restart finds out what is still to be sent.
   */
  @field() readonly RM_Scan = new QVMsgScan(this);
}

/**
 * It adds no field to its base, so the controller doesn't read a state from the store at all. The
 * test that lists the loads of a login counts on this.
 */
class EoScansState extends PersistedEntityBase {}

class ScansController extends SessionMultipleCompanyBasedQVRetryable<EoScan> {
  constructor(session: FakeSession) {
    super(EoScansState, session, EoScan);
  }

  /**
   * The limit is read at each load, also at those that the sender starts by itself after a batch.
   * A test must therefore set rowsAtATime before it logs in.
   */
  override loadSessionData() {
    return super.loadSessionData(rowsAtATime);
  }

  /**
   * Lists the scans before flagging them, because a pass walks the listed items. The promise is
   * that of the storing: it rejects when the store refuses, while the scans stay in the list.
   */
  scan(...codes: string[]): Promise<void> {
    const scans = codes.map((Code) => make(EoScan, { Code }));
    this.Items.push(...scans);
    return this.flagDirtyAndScheduleSending(QVMsgScan, true, scans);
  }
}

const confirmed = EoQVResult.new(1, true);
/**
 * Keeps a message in transit: the sender waits for this promise until the connection is dropped
 * and the queue forgets what it was waiting for.
 */
const neverAnswered = () => new Promise<never>(() => {});

/** A driver logs in; give the store of an earlier session to log in on the same device. */
async function login(settings: Partial<FakeSession> = {}, store?: FakeDataStore, userId = 7) {
  const session = Object.assign(new FakeSession(store), settings);
  // Must come before the load, which selects rows by the user's id.
  session.User.Item.Id = userId;
  const queue = new ScansController(session);
  await queue.initialize();
  // The flag is down during the load and up before the event, so listeners find a session whose
  // data is complete.
  session.SessionDataLoaded = false;
  await queue.loadSessionData();
  session.SessionDataLoaded = true;
  session.OnSessionDataLoaded.triggerEvent();
  // A function, so that each call sees the present state. The codes come in the order of sending,
  // and a repeated message shows up twice.
  const sentCodes = () => session.Quorva.sent.map(({ message }) => (message as EoQVScan).Code);
  const storedCodes = () => session.DataStore.rows(EoScan).map((row) => row.Code);
  return { session, queue, sentCodes, storedCodes, counters: session.DirtyObjectInfo.Traces };
}

/**
 * Runs the promise callbacks between the timers too. With 0 it lets pending promises and timers
 * that are already due finish without moving the clock.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

// Date.now() is faked along with the timers, so the waiting time since the last attempt grows only
// by what a test passes.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 5, 1, 12) }));
// rowsAtATime belongs to the module and outlives a test: a 2 left behind would make the following
// queues load in pages.
afterEach(() => {
  rowsAtATime = 0;
  cancelTimers("");
  vi.useRealTimers();
});

test("a scan made without a connection survives a restart, goes out once and then leaves the device", async () => {
  const offline = await login();
  offline.session.Quorva.disconnect();
  await offline.queue.scan("A", "B");
  await pass(60_000);
  expect(offline.sentCodes()).toEqual([]);
  // Without an authenticated link a pass only checks, so both scans are counted as ready and
  // neither is sent.
  expect(offline.counters.CountSendReady).toBe(2);

  const { sentCodes, storedCodes, counters } = await login({}, offline.session.DataStore);
  await pass(60_000);
  expect(sentCodes()).toEqual(["A", "B"]);
  expect(storedCodes()).toEqual([]);
  expect(counters).toEqual({ CountSendReady: 0, CountHeldBack: 0, CountUnacknowledged: 0 });
});

test("a queue with nothing to send wakes nobody, and goes on with the next change", async () => {
  const { queue, sentCodes } = await login();
  await queue.scan("A");
  await pass(20_000);
  // No timer keeps polling an empty queue. The next scan has to start the sending itself, which B
  // proves.
  expect(vi.getTimerCount()).toBe(0);
  await queue.scan("B");
  await pass(20_000);
  expect(sentCodes()).toEqual(["A", "B"]);
});

test("a message whose answer was lost with the line goes out again as soon as that is back", async () => {
  const { session, queue, sentCodes, storedCodes, counters } = await login();
  session.Quorva.answer = neverAnswered;
  await queue.scan("A");
  await pass(1000);
  session.Quorva.disconnect();
  session.Quorva.answer = () => confirmed;
  await pass(60_000);
  // Dropping the connection sets the unacknowledged count to 0. Otherwise the lost message would
  // hold its place in the batch for good.
  expect(counters).toEqual({ CountSendReady: 1, CountHeldBack: 0, CountUnacknowledged: 0 });
  session.Quorva.authenticate();
  await pass(100);
  // The server may get a message twice: when an answer is lost, nobody here can tell whether the
  // message arrived.
  expect(sentCodes()).toEqual(["A", "A"]);
  expect(session.LoggingTransportHandler.exceptions).toEqual([]);
  expect(storedCodes()).toEqual([]);
});

test("a change made while the first one is in transit goes out after the answer to the first", async () => {
  const { session, queue, sentCodes, storedCodes } = await login();
  let answerFirst = (_: EoQVResult) => {};
  session.Quorva.answer = () => new Promise((resolve) => (answerFirst = resolve));
  await queue.scan("A");
  await pass(1000);
  const scan = queue.Items[0] as EoScan;
  scan.Code = "A, corrected";
  // Flagging again changes the record's sequence. The answer to the first message carries the old
  // one, so it can't clear the flag, and the correction goes out in a second message.
  await queue.flagDirtyAndScheduleSending(scan.RM_Scan);
  await pass(20_000);
  expect(sentCodes()).toEqual(["A"]);

  // Has to be set before the first answer is given, because processing that answer sends the
  // correction at once.
  session.Quorva.answer = () => confirmed;
  answerFirst(confirmed);
  await pass(0);
  expect(sentCodes()).toEqual(["A", "A, corrected"]);
  expect(storedCodes()).toEqual([]);
});

const refusal = EoQVResult.new(1, false, "unknown good");
test.each([
  [
    "that the server refuses counts as delivered",
    refusal,
    false,
    ["A"],
    "irFailure confirmation error: unknown good",
  ],
  ["that it refuses is repeated where the office asks for it", refusal, true, ["A", "A", "A"], "irFailure"],
  [
    "that it answers with nothing of use is repeated",
    new EoQVResult(),
    false,
    ["A", "A", "A"],
    "answer that is none",
  ],
])("a message %s, and is reported", async (_, answer, disableHandleIrFailureAsDone, sent, report) => {
  vi.spyOn(console, "warn").mockReturnValue();
  const captureMessage = vi.fn();
  const { session, queue, sentCodes, storedCodes } = await login({
    FeatureFlags: { disableHandleIrFailureAsDone },
  });
  Object.assign(session.LoggingTransportHandler, { getCrashReporter: () => ({ captureMessage }) });
  const processed = vi.fn();
  queue.OnItemSend.subscribeToEvent(queue, processed);
  session.Quorva.answer = () => answer;
  await queue.scan("A");
  await pass(90_000);
  expect(sentCodes()).toEqual(sent);
  // A message sent once counted as delivered and its row is gone; one that is repeated is still
  // dirty and keeps its row.
  expect(storedCodes()).toEqual(sent.length > 1 ? ["A"] : []);
  // The event stands for success only. A refusal that counts as delivered clears the flag but
  // doesn't raise it.
  expect(processed).not.toHaveBeenCalled();
  expect(captureMessage).toHaveBeenCalledWith(expect.stringContaining(report));
});

test("a record without a sendable message is logged, stays and lets the others go", async () => {
  const { session, queue, sentCodes, storedCodes, counters } = await login();
  await queue.scan("broken", "A", "B", "C");
  await pass(60_000);
  expect(sentCodes()).toEqual(["A", "B", "C"]);
  expect(storedCodes()).toEqual(["broken"]);
  // The sum is checked because a record that failed may be counted as ready or as held back,
  // depending on its delay.
  expect(counters.CountSendReady + counters.CountHeldBack).toBe(1);
  expect(session.LoggingTransportHandler.exceptions.map(({ error }) => String(error))).toContain(
    "Error: no message for this scan",
  );
});

test("no more messages are in transit at a time than the batch allows", async () => {
  const { session, queue, sentCodes, counters } = await login();
  session.Quorva.answer = neverAnswered;
  await queue.scan("A", "B", "C");
  await pass(60_000);
  expect(sentCodes()).toEqual(["A", "B"]);
  // Messages in transit are still dirty and count as ready too: A, B and C make 3, of which A and
  // B are the 2 unacknowledged.
  expect(counters).toMatchObject({ CountSendReady: 3, CountUnacknowledged: 2 });
});

test("a queue that holds only some rows at a time loses none and sends them all", async () => {
  const offline = await login();
  offline.session.Quorva.disconnect();
  await offline.queue.scan("A", "B", "C", "D", "E");

  rowsAtATime = 2;
  const { session, queue, sentCodes, storedCodes } = await login(
    { Quorva: Object.assign(new FakeServerLink(), { IsAuthenticated: false }) },
    offline.session.DataStore,
  );
  // The list holds two of the five rows here. Storing it as if it were complete would delete the
  // other three.
  await queue.scan("F");
  expect(storedCodes()).toEqual(["A", "B", "C", "D", "E", "F"]);
  session.Quorva.authenticate();
  await pass(1000);
  // Sorted, because F is in memory before the later pages are loaded and may overtake them.
  expect(sentCodes().sort()).toEqual(["A", "B", "C", "D", "E", "F"]);
  expect(storedCodes()).toEqual([]);
});

test("while the next rows are on their way to such a queue, nobody takes it for empty", async () => {
  rowsAtATime = 2;
  const { session, queue, counters, storedCodes } = await login();
  session.Quorva.disconnect();
  await queue.scan("A", "B");
  await queue.scan("C");
  // Takes C out of memory only. Its row stays, so C can be sent only after another load.
  queue.Items.pop();
  const load = session.DataStore.loadCollection.bind(session.DataStore);
  vi.spyOn(session.DataStore, "loadCollection").mockImplementation(async (...request) => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    return load(...request) as never;
  });
  session.Quorva.authenticate();
  // Looks every 10 ms, several times within the 50 ms that a load takes. A count of 0 while rows
  // are left could complete a logoff that waits for it. The limit on waited ends the loop if the
  // queue gets stuck.
  for (let waited = 0; storedCodes().length; waited += 10) {
    expect(counters.CountSendReady).toBeGreaterThan(0);
    expect(waited).toBeLessThan(20_000);
    await pass(10);
  }
  await pass(100);
  expect(counters.CountSendReady).toBe(0);
});

test("two queues that share a counter group don't erase each other's counts", async () => {
  const { session, queue, counters } = await login();
  session.Quorva.disconnect();
  await queue.scan("A", "B");
  const other = new ScansController(session);
  await other.scan("C");
  await pass(20_000);
  expect(counters.CountSendReady).toBe(3);
  // Withdraws only the one scan of the cleared queue: 3 becomes 2.
  await other.clearSession();
  expect(counters.CountSendReady).toBe(2);
});

describe("at a logoff", () => {
  test("everything goes out at once, whatever its delay", async () => {
    const { session, queue, sentCodes, counters } = await login();
    session.Quorva.answer = neverAnswered;
    await queue.scan("A", "B", "C");
    await pass(0);
    session.Quorva.disconnect();
    session.Quorva.answer = () => confirmed;
    session.Quorva.IsAuthenticated = true;
    session.LogoffPending = true;
    session.OnStopping.triggerEvent();
    await pass(0);
    // A and B go again since their answers were lost, and C goes with them: during a logoff
    // messages in transit aren't counted, so the batch size of 2 holds nothing back.
    expect(sentCodes()).toEqual(["A", "B", "A", "B", "C"]);
    expect(counters).toEqual({ CountSendReady: 0, CountHeldBack: 0, CountUnacknowledged: 0 });
  });

  test("what is unsent waits in the store, also when something is added in the last moment", async () => {
    const { session, queue, storedCodes, counters } = await login();
    session.Quorva.disconnect();
    await queue.scan("A", "B");
    await queue.stop();
    await queue.clearSession();
    expect(queue.Items).toEqual([]);
    expect(counters.CountSendReady).toBe(0);
    await queue.scan("C");
    // Clearing empties the list, not the store. C is added to the rows of A and B although memory
    // no longer knows them.
    expect(storedCodes()).toEqual(["A", "B", "C"]);
  });

  test("no timer of the queue goes on", async () => {
    const { session, queue } = await login();
    await queue.scan("A");
    await queue.stop();
    await queue.clearSession();
    session.Started = false;
    await pass(10_000);
    expect(vi.getTimerCount()).toBe(0);
  });
});

test("a colleague's unsent records go out too, where the server takes them, and stay his", async () => {
  const colleague = await login({}, undefined, 8);
  colleague.session.Quorva.disconnect();
  await colleague.queue.scan("his");

  const oldServer = new FakeSession(colleague.session.DataStore);
  oldServer.CompanySettings.Item.VersionKarvo = "2015.9.0.#0";
  const queue = new ScansController(oldServer);
  await queue.loadSessionData();
  await queue.scan("A");
  await pass(20_000);
  expect(queue.OtherCompanyUsersItems).toBeUndefined();
  // A was sent and deleted, while the colleague's row was neither loaded nor given to another
  // user.
  expect(oldServer.DataStore.rows(EoScan)).toMatchObject([{ Code: "his", UserId: 8 }]);

  const load = vi.spyOn(colleague.session.DataStore, "loadCollection");
  const { session, sentCodes, storedCodes } = await login({}, colleague.session.DataStore);
  await pass(1000);
  // Until then the driver waits for his first page.
  expect(load.mock.calls.map(([, filter]) => filter)).toEqual([
    [
      ["CompanyId", "==", 3],
      ["UserId", "==", 7],
    ],
  ]);
  await pass(2000);
  expect(sentCodes()).toEqual(["his"]);
  expect([storedCodes(), session.DirtyObjectInfo.Traces.CountSendReady]).toEqual([[], 0]);
});

test("a colleague's records that can't be read cost the driver none of his own", async () => {
  const { session } = await login();
  session.Quorva.disconnect();
  const queue = new ScansController(session);
  await queue.scan("A");
  const load = session.DataStore.loadCollection.bind(session.DataStore);
  vi.spyOn(session.DataStore, "loadCollection").mockImplementation(async (type, filter, ...rest) => {
    // The colleagues' rows are asked for with "!=" and the driver's own with "==", so only the
    // first request fails.
    if (filter?.some(([, operator]) => operator === "!=")) throw new Error("unreadable");
    return load(type, filter, ...rest) as never;
  });
  const { queue: restarted, sentCodes } = await login({}, session.DataStore);
  expect(restarted.Count).toBe(1);
  expect(sentCodes()).toEqual(["A"]);
});

test("a list that could not be loaded doesn't replace the rows that it lacks", async () => {
  const first = await login();
  first.session.Quorva.disconnect();
  await first.queue.scan("A");

  const session = new FakeSession(first.session.DataStore);
  session.Quorva.disconnect();
  const queue = new ScansController(session);
  session.DataStore.failure = new Error("the database is closing");
  await expect(queue.loadSessionData()).rejects.toThrow("closing");
  session.DataStore.failure = undefined;
  await queue.scan("B");
  expect(first.storedCodes()).toEqual(["A", "B"]);
});

test("a list that outlives a logoff doesn't replace the next driver's rows when his can't be loaded", async () => {
  const { session, queue, storedCodes } = await login();
  session.Quorva.disconnect();
  await queue.scan("A");
  // Written straight to the store with its owner, so the queue has no knowledge of this row.
  await session.DataStore.persistObject(make(EoScan, { Code: "his", CompanyId: 3, UserId: 8 }));

  session.User.Item.Id = 8;
  session.DataStore.failure = new Error("the database is closing");
  await expect(queue.loadSessionData()).rejects.toThrow("closing");
  session.DataStore.failure = undefined;
  await queue.scan("B");
  expect(storedCodes()).toEqual(["A", "his", "B"]);
});

test("a load in the middle of a session keeps what is new and every object, and brings back nothing delivered", async () => {
  const { session, queue } = await login();
  session.Quorva.disconnect();
  await queue.scan("A", "B");
  const [delivered, unsent] = queue.Items as [EoScan, EoScan];
  const shown = new EoScan();
  queue.Items.push(shown);
  await queue.persistSessionData();
  // Not awaited yet: the new record and the server's answer below arrive while the rows are still
  // being read.
  const loading = queue.loadSessionData();
  const added = new EoScan();
  queue.Items.push(added);
  queue.processSentItem(delivered.RM_Scan, delivered.RM_Scan.DirtySequence, confirmed);
  await loading;
  // Compares by identity. A reloaded copy, or the delivered scan come back, would show as -1.
  expect(queue.Items.map((scan) => [unsent, shown, added].indexOf(scan))).toEqual([0, 1, 2]);
});

test("what a listener marks on a delivered record is stored with it", async () => {
  const { session, queue } = await login();
  vi.spyOn(QVMsgScan.prototype, "PostSendAction", "get").mockReturnValue(PostItemSendAction.Persist);
  // The sender asks for the storing before it raises OnItemSend, so the change is in the row only
  // if the content is taken after that request.
  queue.OnItemSend.subscribeToEvent(queue, ({ Item }) => void Object.assign(Item, { Code: "A, sent" }));
  await queue.scan("A");
  await pass(1000);
  expect(session.DataStore.rows(EoScan)).toMatchObject([{ Code: "A, sent", RM_Scan: { IsDirty: false } }]);
  // The getter was replaced on the prototype, which all tests share. Left in place, it would keep
  // delivered scans in the store.
  vi.restoreAllMocks();
});

test("a record given up is deleted from the store, also when it was the last one", async () => {
  const { session, queue, storedCodes } = await login();
  session.Quorva.disconnect();
  await queue.scan("A");
  // With its only record given up the list becomes empty, and storing an empty list must still
  // delete the row.
  (queue.Items[0] as EoScan).CanBePurged = true;
  await queue.persistSessionData();
  expect([queue.Items, storedCodes()]).toEqual([[], []]);
});

test("flagging an empty list flags nothing, and a full disk fails the caller without losing the change", async () => {
  const { session, queue, sentCodes } = await login();
  await queue.flagDirtyAndScheduleSending(QVMsgScan, true, []);
  session.DataStore.failure = new Error("disk full");
  await expect(queue.scan("A")).rejects.toThrow("disk full");
  session.DataStore.failure = undefined;
  await pass(20_000);
  expect(sentCodes()).toEqual(["A"]);
});

test("in tutorial mode a record counts as sent after three steps, and nothing is stored or sent", async () => {
  const { session, queue, sentCodes, storedCodes } = await login({ InTutorialMode: true });
  const frames: string[] = [];
  session.Quorva.OnRawSend.subscribeToEvent(queue, () => void frames.push("sent"));
  session.Quorva.OnRawReceive.subscribeToEvent(queue, () => void frames.push("received"));
  await queue.scan("A");
  // The steps take 500 ms each: after 1400 ms two are over and the scan is still listed, and 200
  // ms later the third has ended as well.
  await pass(1400);
  expect(queue.Count).toBe(1);
  await pass(200);
  expect([queue.Count, frames, sentCodes(), storedCodes()]).toEqual([0, ["sent", "received"], [], []]);
});

test("in tutorial mode what hasn't changed goes along for show, and nobody reads of it as unsent", async () => {
  const { session, queue, counters } = await login({ InTutorialMode: true });
  const onSend = vi.fn();
  session.Quorva.OnRawSend.subscribeToEvent(queue, onSend);
  // Was never flagged, yet goes along: in tutorial mode the sender doesn't ask whether a message
  // is dirty.
  queue.Items.push(new EoScan());
  await queue.scan("A");
  await pass(1400);
  expect([onSend.mock.calls.length, counters.CountSendReady]).toEqual([2, 1]);
  await pass(200);
  expect(counters.CountSendReady).toBe(0);
});
