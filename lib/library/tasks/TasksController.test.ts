/*
 * Runs a TasksController against a fake session, store and link, and checks what it stores, sends,
 * confirms and tells. The login helper builds the controller and records its events in told, while
 * receive plays an office answer through the link's event, so that the controller's own handlers
 * do the work. A login with the store of an earlier one imitates a restart of the app. Timers are
 * faked, so delays and retries happen when a test lets time pass.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../base/KVOError";
import { markDirty } from "../../base/sendQueue/messages";
import { make } from "../../helpers/make";
import { cancelTimers } from "../../helpers/timers";
import { FakeDataStore } from "../../testing/fakeDataStore";
import { fakeTasksSession, taskListAnswer } from "../../testing/fakeTasksSession";
import { EoOperator } from "../lookupTables/EoOperator";
import { EoTraceType } from "../lookupTables/EoTraceType";
import { readMessage } from "../quorva/receivedMessages";
import { loadTutorialRecords } from "../session/tutorialData/loadTutorialRecords";
import { EoUser } from "../session/user/EoUser";
import { EoTrace } from "../traces/EoTrace";
import { EoQVNotifyGoodsChanged } from "./records/EoQVNotifyGoodsChanged";
import { EoQVResponseTasks } from "./records/EoQVResponseTasks";
import type { EoQVStorePod } from "./records/EoQVStorePod";
import { EoTask } from "./records/EoTask";
import { EoTaskGoods } from "./records/EoTaskGoods";
import { EoConsolidatedTask } from "./stops/EoConsolidatedTask";
import { TasksController } from "./TasksController";

/**
 * Moves the fake clock and lets pending promises settle on the way. With 0 it runs only what is
 * already due, so a retry that is set for later stays pending.
 */
const pass = (milliseconds = 1) => vi.advanceTimersByTimeAsync(milliseconds);

/**
 * Subscribes before initialize and loadSessionData, because loading already announces a list and
 * told has to contain that too. Tests that need another user or unreadable rows change the
 * returned session afterwards or build the controller themselves.
 */
async function login(store?: FakeDataStore, session = fakeTasksSession(store)) {
  const tasks = new TasksController(session);
  const told: unknown[][] = [];
  tasks.OnTaskAdded.subscribeToEvent(tasks, (task) => told.push(["added", task.TaskId]));
  tasks.OnTaskChanged.subscribeToEvent(tasks, (task, byDriver, changes) =>
    told.push(["changed", task.TaskId, byDriver, ...changes]),
  );
  tasks.OnTaskDeleted.subscribeToEvent(tasks, (task) => told.push(["deleted", task.TaskId]));
  tasks.OnTasksChanged.subscribeToEvent(tasks, (list, received) =>
    told.push(["list", list.length, received]),
  );
  await tasks.initialize();
  await tasks.loadSessionData();
  await pass();
  /** The office sends its list; the app has dealt with it when this resolves. */
  const receive = async (...received: object[]) => {
    // Emptied before each answer, so told holds just what the latest list caused and not what
    // earlier ones did.
    told.length = 0;
    session.Quorva.OnTasksChanged.triggerEvent(taskListAnswer(received));
    await pass(0);
  };
  // Reads the rows of the store and not the controller's Items, since the two differ while the
  // device is full or a list is still being stored.
  const stored = () => session.DataStore.rows(EoTask).map((task) => task.TaskId);
  return { session, tasks, told, receive, stored, link: session.Quorva };
}

beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 2, 1, 12) }));
afterEach(() => {
  cancelTimers("");
  vi.useRealTimers();
});

describe("a task list from the office", () => {
  test("is stored, confirmed and told, in this order, and only when it changes anything", async () => {
    const { session, told, receive, stored, link } = await login();
    // The first announcement comes from loading the store, hence false for received, and it comes
    // for an empty list as well.
    expect(told).toEqual([["list", 0, false]]);
    await receive({ TaskId: 1 }, { TaskId: 2 });
    expect(told).toEqual([
      ["added", 1],
      ["added", 2],
      ["list", 2, true],
    ]);
    expect(stored()).toEqual([1, 2]);
    expect(link.confirmed).toHaveLength(1);
    // The same list again merges without a change, and processChangedTasks returns before it
    // stores, confirms or tells. The count of confirmations therefore stays at 1.
    await receive({ TaskId: 1 }, { TaskId: 2 });
    expect(told).toEqual([]);
    expect(link.confirmed).toHaveLength(1);

    // Rows that were loaded from the store have to compare equal to the office's list too, or
    // every restart would announce all tasks as changed.
    const restarted = await login(session.DataStore);
    await restarted.receive({ TaskId: 1 }, { TaskId: 2 });
    expect(restarted.told).toEqual([]);
  });

  test("takes withdrawn tasks out of the store, the last one too", async () => {
    const { receive, stored, told } = await login();
    await receive({ TaskId: 1 }, { TaskId: 2 });
    await receive({ TaskId: 2 });
    expect(stored()).toEqual([2]);
    // An empty list is the special case: storing an empty collection removes no rows, so the
    // withdrawn tasks have to be deleted by name. Without that, task 2 would be back at the next
    // login.
    await receive();
    expect(stored()).toEqual([]);
    expect(told).toEqual([
      ["deleted", 2],
      ["list", 0, true],
    ]);
  });

  test("is shown also on a full phone, and stored as soon as there is room", async () => {
    const { session, receive, stored, told, link } = await login();
    // The store refuses everything from here on. The controller waits for its writes to settle,
    // whether they fail or not, then announces the list but withholds the confirmation.
    session.DataStore.failure = new DeviceFullError();
    await receive({ TaskId: 1 });
    expect(told).toEqual([
      ["added", 1],
      ["list", 1, true],
    ]);
    expect(link.confirmed).toHaveLength(0);
    session.DataStore.failure = undefined;
    // Nothing new arrives in this time; the refused task is written by a later attempt of the
    // controller's own.
    await pass(10_000);
    expect(stored()).toEqual([1]);
  });

  test("waits for the stored tasks when those could not be loaded, and doesn't double them", async () => {
    const first = await login();
    await first.receive({ TaskId: 1 }, { TaskId: 2 });
    const session = fakeTasksSession(first.session.DataStore);
    const tasks = new TasksController(session);
    await tasks.initialize();
    // Both the load at login and the one that is repeated when a list arrives fail this way.
    // Merging now would take tasks 1 and 2 for new ones and give them second rows.
    const load = vi.spyOn(session.DataStore, "loadCollection").mockRejectedValue(new Error("unreadable"));
    await expect(tasks.loadSessionData()).rejects.toThrow("unreadable");
    session.Quorva.OnTasksChanged.triggerEvent(taskListAnswer([{ TaskId: 2 }, { TaskId: 1 }]));
    await pass();
    expect(tasks.Items).toEqual([]);
    load.mockRestore();
    // The answer is kept and tried again after 10,000 ms. Together with the 1 ms above the clock
    // has then passed that moment.
    await pass(10_000);
    // The order is that of the office's list, while the store still has its two old rows, which
    // shows that the loaded tasks were matched and not added.
    expect(tasks.Items.map((task) => task.TaskId)).toEqual([2, 1]);
    expect(first.stored()).toEqual([1, 2]);
  });

  test.each([
    ["without tasks", {}],
    ["without a list", { Tasks: {} }],
    ["with a list that is none", { Tasks: { Items: null } }],
    ["with things that are no tasks", { Tasks: { Items: [null, "x", {}] } }],
  ])("%s changes nothing", async (_case, message) => {
    const { tasks, receive, session } = await login();
    await receive({ TaskId: 1 }, { TaskId: 2 });
    expect(() => readMessage(EoQVResponseTasks, { type: "ResponseTasks", Id: 1, ...message })).toThrow();
    // Task 2 is absent here, but a row without an id makes the list incomplete. Being absent from
    // such a list doesn't count as withdrawn, so both tasks stay.
    session.Quorva.OnTasksChanged.triggerEvent(taskListAnswer([{ TaskId: 1 }, {}]));
    await pass();
    expect(tasks.Items).toHaveLength(2);
  });

  test("with a row that is no task brings the others, and takes none away", async () => {
    const { tasks, receive, session } = await login();
    await receive({ TaskId: 1 }, { TaskId: 2 });
    // Null and id 0 are dropped and task 3 is added. Task 2 isn't named, yet it stays, because one
    // of the dropped rows might have been meant for it.
    const Items = [{ TaskId: 1 }, null, { TaskId: 0 }, { TaskId: 3 }];
    const answer = readMessage(EoQVResponseTasks, { type: "ResponseTasks", Id: 1, Tasks: { Items } });
    session.Quorva.OnTasksChanged.triggerEvent(answer);
    await pass();
    expect(tasks.Items.map(({ TaskId }) => TaskId).sort()).toEqual([1, 2, 3]);
  });
});

describe("what the driver does", () => {
  // Two changes are flagged without a connection, first busy and then completed. The queue keeps
  // the state of a task and not a history, so one message is enough for both.
  test("goes out once with the last state, after a restart too", async () => {
    const offline = await login();
    offline.link.IsAuthenticated = false;
    await offline.receive({ TaskId: 1 }, { TaskId: 2 });
    const [task] = offline.tasks.Items as [EoTask];
    task.IsBusy = true;
    await offline.tasks.persistAndSendToQuorva(task);
    task.IsCompleted = true;
    task.MomentSendTaskCompletion = Date.now();
    task.Details.Completion.assign({ DateTimeEnd: "2027-03-01T08:00:00+01:00", Signature: "drawn" });
    await offline.tasks.persistAndSendToQuorva([task]);
    expect(offline.link.sent).toEqual([]);
    await pass(3 * 60 * 60_000);

    const { tasks, receive, link } = await login(offline.session.DataStore);
    // No list has come over the new connection yet. A completed task doesn't wait for one, since
    // it can't open anything again at the company.
    await pass(20_000);
    // The office has not looked at it yet.
    await receive({ TaskId: 2 }, { TaskId: 1 });
    expect(link.sent.map(({ message }) => (message as EoQVStorePod).TaskStateId)).toEqual([1800]);
    // The list gives task 1 the second place but knows nothing of its completion. Order comes from
    // the office, the driver's finished work from the device.
    expect(tasks.byTaskId(1)).toMatchObject({ IsCompleted: true, OrderSequence: 2 });
    expect(tasks.byTaskId(1)?.Details.Completion.Signature).toBe("drawn");
  });

  test("waits for the office's list after each login of the link: what that has as completed is not opened", async () => {
    // What a colleague has begun on this phone, only he himself tells.
    const store = new FakeDataStore();
    // Belongs to user 8, so it isn't among this driver's Items, and delayOf holds it back for its
    // own driver. The exact lists of sent messages below would show it if it went out.
    const his = make(EoTask, { CompanyId: 3, UserId: 8, IsStarted: true });
    markDirty(his.RM_StorePod, 1);
    await store.persistObject(his);
    const { tasks, receive, link } = await login(store);
    await receive({ TaskId: 1 }, { TaskId: 2 }, { TaskId: 3 }, { TaskId: 4 });
    link.disconnect();
    for (const task of tasks.Items) {
      Object.assign(task, { IsAccepted: true, IsBusy: true, IsStarted: true });
      task.Details.Completion.DateTimeBegin = new Date().toISOString();
    }
    // The one task of the four that is finished; the other three are merely started, and their
    // messages would open them at the company.
    tasks.byTaskId(4)?.markCompleted();
    await tasks.persistAndSendToQuorva(tasks.Items);
    await pass(60_000);
    link.authenticate();
    // Stays below the 30 seconds after which the queue goes on without a list, so only the
    // completed task may have left by now.
    await pass(5000);
    const finished = { message: { TaskId: 4, TaskStateId: 1800 } };
    expect(link.sent).toMatchObject([finished]);
    // By telephone, and then the office lists what it has completed no longer.
    const Completion = { DateTimeEnd: new Date().toISOString() };
    // Task 1 is still open, task 2 was completed by the office, and task 3 is not listed any more.
    // Of the three starts that were held back, only that of task 1 may go out.
    await receive({ TaskId: 1, Instructions: "new" }, { TaskId: 2, StatusAccepted: 1, Completion });
    await pass(60_000);
    expect(link.sent).toMatchObject([finished, { message: { TaskId: 1, TaskStateId: 1600 } }]);
    expect(tasks.byTaskId(1)).toMatchObject({ IsStarted: true, Details: { Instructions: "new" } });
    // The office's completion wins over the start that the driver made without a connection,
    // because that start was never sent.
    expect(tasks.byTaskId(2)).toMatchObject({ IsStarted: false, IsCompleted: true });
  });

  test("a correction is opened at the company once the device has what was finished there, a new stop at once", async () => {
    const { session, tasks, receive, link } = await login();
    await receive({ TaskId: 1 }, { TaskId: 2 });
    for (const task of tasks.Items) task.IsStarted = true;
    // Marks task 1 as a correction of finished work, while task 2 is a plain start. Both are
    // refused by the full store, but only the correction has to wait for it: the device alone has
    // what was finished before.
    tasks.byTaskId(1)!.Storage.IsReopened = true;
    session.DataStore.isFull = true;
    await tasks.persistAndSendToQuorva(tasks.Items).catch(() => {});
    await pass(20_000);
    const sent = () => link.sent.map(({ message }) => (message as EoQVStorePod).TaskId);
    expect(sent()).toEqual([2]);
    session.DataStore.isFull = false;
    // Leaves time for two things in a row: the store has to accept the task, and then the queue
    // has to look at it again.
    await pass(120_000);
    expect(sent()).toEqual([2, 1]);
  });

  test("opens nothing again that is only in memory, and a logoff doesn't wait for that", async () => {
    const { session, tasks, receive, link } = await login();
    await receive({ TaskId: 1 });
    const [task] = tasks.Items as [EoTask];
    task.Storage.IsReopened = true;
    session.DataStore.failure = new DeviceFullError();
    await tasks.persistAndSendToQuorva(task).catch(() => {});
    await pass(20_000);
    const counters = session.DirtyObjectInfo.Tasks;
    // Nothing was sent, but the task still counts as ready to be sent, and that count is what a
    // logoff would wait for.
    expect([link.sent, counters.CountSendReady]).toEqual([[], 1]);
    session.LogoffPending = true;
    // With a logoff pending and a store that has refused, delayOf changes its answer from "soon"
    // to "driver". The task leaves the count without being sent.
    session.OnStopping.triggerEvent();
    expect([link.sent, counters.CountSendReady]).toEqual([[], 0]);
    // The logoff is called off and there is room again, so the same task becomes due once more and
    // goes out a single time.
    session.LogoffPending = false;
    session.DataStore.failure = undefined;
    await pass(20_000);
    expect(link.sent).toHaveLength(1);
  });

  test("goes out also when the office withdrew the task in this moment", async () => {
    const { tasks, receive, link, stored } = await login();
    await receive({ TaskId: 1 });
    const [task] = tasks.Items as [EoTask];
    // Withdraws the task while the test still holds the object, as a screen would on which the
    // driver is just finishing it.
    await receive();
    task.IsCompleted = true;
    // Puts the task back into Items before flagging it, otherwise the queue would have nothing to
    // send for it.
    await tasks.persistAndSendToQuorva(task);
    expect(stored()).toEqual([1]);
    await pass(20_000);
    expect(link.sent.map(({ message }) => (message as EoQVStorePod).TaskStateId)).toEqual([1800]);
    // The completion has been delivered, so nothing protects the task any longer and the next list
    // without it removes it.
    await receive();
    expect(tasks.Items).toEqual([]);
  });

  test("a completion is pending until the office has processed it", async () => {
    const { session, tasks, receive, link } = await login();
    await receive({ TaskId: 1 });
    const [task] = tasks.Items as [EoTask];
    task.MomentSendTaskCompletion = Date.now();
    // No task has id 99, so the handler returns early. The notice for task 1 then clears the
    // moment, and the row is stored with 0.
    link.OnNotifyTaskCompletionProcessed.triggerEvent(99);
    link.OnNotifyTaskCompletionProcessed.triggerEvent(1);
    await pass();
    expect(session.DataStore.rows(EoTask)).toMatchObject([{ MomentSendTaskCompletion: 0 }]);
  });
});

describe("the task list is asked for after a login of the link", () => {
  // With the unknown version it can't be decided yet whether the server has a trace type table, so
  // a request has to wait until the setting changes.
  const versions = { old: "2014.1.0.#0", current: "2055.4.99.#0", unknown: "0.0.0.0" };
  const neverAnswered = () => new Promise<never>(() => {});

  // The columns are the case, the server's version, the company's sequence number of the trace
  // types, the trace types on the device and the expected delay of the request in milliseconds.
  test.each([
    ["with both tables there", versions.current, 9, [new EoTraceType()], 0],
    ["when the missing table doesn't come", versions.current, 9, [], 20_000],
    ["as soon as the server has said that a table is empty", versions.current, 9, [], 0],
    ["at once where the server has no such table", versions.old, 9, [], 0],
    ["at once where the company has none", versions.current, 0, [], 0],
  ])("%s", async (_case, version, sequence, types, delay) => {
    const warn = vi.spyOn(console, "warn").mockReturnValue();
    const { session, link } = await login();
    session.CompanySettings.Item.VersionKarvo = version;
    session.TraceTypes.Item.Items = types;
    session.CompanySettings.Item.TraceTypesSequence = sequence;
    // An answer that never settles leaves the time limit as the only way out. In the other cases
    // the fake link replies, or nothing has to be asked.
    if (delay) link.answer = neverAnswered;
    const asked = Date.now();
    link.authenticate();
    // Longer than the limit of 20 seconds, so a second request or a late one would be seen as
    // well.
    await pass(25_000);
    expect(link.taskRequests).toEqual([asked + delay]);
    expect(warn).toHaveBeenCalledTimes(delay ? 1 : 0);
    // Whoever waited for the table has to unsubscribe in each case, or every login of the link
    // would leave a subscriber behind.
    expect(session.TraceTypes.OnChanged.SubscriberCount).toBe(0);
    warn.mockRestore();
  });

  test("as soon as the table or the server's version is known", async () => {
    const { session, link } = await login();
    const { Item, OnCompanySettingChanged } = session.CompanySettings;
    session.TraceTypes.Item.Items = [];
    Item.TraceTypesSequence = 9;
    link.authenticate();
    await pass(100);
    session.TraceTypes.OnChanged.triggerEvent([]);
    await pass();
    expect(link.taskRequests).toHaveLength(1);
    Item.VersionKarvo = versions.unknown;
    link.authenticate();
    await pass(100);
    Item.VersionKarvo = versions.old;
    // The item is changed before the event is raised, so a listener that reads the settings again
    // finds the new version.
    OnCompanySettingChanged.triggerEvent(Item, "VersionKarvo", versions.unknown, versions.old);
    await pass();
    expect(link.taskRequests).toHaveLength(2);
  });

  // The columns are the case, whether the task is unsent, whether it is completed and the expected
  // number of requests. While he logs off, a list is worth asking for only if a task that isn't
  // completed waits for it.
  test.each([
    ["a start", true, false, 1],
    ["a completion", true, true, 0],
    ["nothing", false, false, 0],
  ])("while he logs off, with %s still to be sent", async (_, IsDirty, IsCompleted, requests) => {
    const { session, tasks, receive, link } = await login();
    await receive({ TaskId: 1 });
    const [task] = tasks.Items as [EoTask];
    task.IsCompleted = IsCompleted;
    task.RM_StorePod.IsDirty = IsDirty;
    session.LogoffPending = true;
    link.authenticate();
    await pass(100);
    expect(link.taskRequests).toHaveLength(requests);
  });

  test("unless the driver has logged off meanwhile", async () => {
    const { session, link } = await login();
    link.answer = neverAnswered;
    session.TraceTypes.Item.Items = [];
    session.CompanySettings.Item.TraceTypesSequence = 9;
    link.authenticate();
    await pass(100);
    session.Started = false;
    session.OnStopped.triggerEvent();
    // Goes past the limit of 20 seconds, so a wait that had survived the logoff would have made
    // its request by now.
    await pass(30_000);
    expect(link.taskRequests).toEqual([]);
    expect(session.TraceTypes.OnChanged.SubscriberCount).toBe(0);
  });

  test("three times when the session doesn't get ready", async () => {
    const { session, link } = await login();
    // Rejects each time, so every attempt to ask for the list fails before it reaches the link.
    session.whenReady = vi.fn(() => Promise.reject("stopped"));
    link.authenticate();
    // The queue waits for the session as well.
    const waits = () => vi.mocked(session.whenReady).mock.calls.length - 1;
    await pass(0);
    expect(waits()).toBe(1);
    await pass(10_000);
    // The first attempt comes at once and two more follow within 10 seconds; the log entry
    // confirms that it ends there.
    expect(waits()).toBe(3);
    expect(session.LoggingTransportHandler.entries.at(-1)?.text).toContain("tried 3 times in total.");
  });
});

describe("changed goods", () => {
  const goods = (...items: object[]) => {
    const notice = new EoTaskGoods();
    notice.assign({ Items: items });
    return EoQVNotifyGoodsChanged.new({ Goods: notice });
  };
  const holding = (TaskId: number, ...Items: object[]) => ({ TaskId, Goods: { Items } });

  test("reach every task that holds them, in both copies, and each gets its own", async () => {
    const { session, tasks, told, receive, link } = await login();
    const box = { GoodId: 1, Parts: 1, Weight: 5 };
    // The same good as box, but with an address at the other end. Task 1 has none and can take the
    // one from the notice, whereas task 2 has one to lose.
    const fromDock = { ...box, CounterpartAddress: { Name: "Dock" } };
    await receive(holding(1, box), holding(2, fromDock), holding(3, { GoodId: 2 }));
    const [idle, current] = tasks.Items as [EoTask, EoTask];
    current.IsStarted = true;
    // Gives the current task a working copy of its goods, which its Goods then reads instead of
    // those in Details. Parts 9 stands for a count that the driver entered there.
    current.Storage.StorageInitState = "FirstTask";
    current.Storage.Goods.assign(current.Details.Goods);
    Object.assign(current.Storage.Goods.Items[0] as object, { Parts: 9 });
    session.ConsolidatedTasks.Current = EoConsolidatedTask.new(current);
    told.length = 0;
    // Good 7 is held by no task and must cause nothing. Task 3 holds only good 2 and isn't told
    // either.
    link.OnNotifyGoodsChanged.triggerEvent(
      goods({ GoodId: 1, Parts: 2, Weight: 6, CounterpartAddress: { Name: "Mill" } }, { GoodId: 7 }),
    );
    await pass();
    // The stop in work is handled first, so task 2 comes before task 1. It is in that stop and in
    // Items, but a Set holds it once and it is told once.
    expect(told).toEqual([
      ["changed", 2, false, "goodsChanged"],
      ["changed", 1, false, "goodsChanged"],
    ]);
    // The driver's 9 parts survive in the working copy while the weight goes from 5 to 6. The
    // office's copy takes both values, 2 parts and weight 6.
    expect(current.Goods.Items).toMatchObject([{ Parts: 9, Weight: 6 }]);
    expect(current.Details.Goods.Items).toMatchObject([{ Parts: 2, Weight: 6 }]);
    expect(idle.Goods.Items).toMatchObject([{ Parts: 2, CounterpartAddress: { Name: "Mill" } }]);
    expect(idle.Storage.Goods.Items).toEqual([]);
    const addresses = [idle.Details, current.Details, current.Storage].map(
      ({ Goods }) => Goods.Items[0]?.CounterpartAddress,
    );
    // Three different objects, so a later change to the address in one copy can't reach another
    // task or the other copy.
    expect(new Set(addresses).size).toBe(3);
    // The other end of the transport is not the same for a task that loads and one that unloads.
    expect(addresses.map((address) => address?.Name)).toEqual(["Mill", "Dock", "Dock"]);
    // One confirmation is for the task list and one for the notice; the unknown good doesn't
    // prevent the second.
    expect(link.confirmed).toHaveLength(2);
  });

  test("don't touch finished work that the server doesn't know yet", async () => {
    const { tasks, told, receive, link } = await login();
    await receive(holding(1, { GoodId: 1, Parts: 1 }));
    const [task] = tasks.Items as [EoTask];
    task.IsCompleted = true;
    task.Details.Completion.DateTimeEnd = "2027-03-01T08:00:00+01:00";
    // Completed and still unsent together protect the task. If the notice were merged, the 9 parts
    // of the finished work would become 2 before the server had heard of them.
    task.RM_StorePod.IsDirty = true;
    Object.assign(task.Details.Goods.Items[0] as object, { Parts: 9 });
    told.length = 0;
    link.OnNotifyGoodsChanged.triggerEvent(goods({ GoodId: 1, Parts: 2 }));
    await pass();
    expect(task.Goods.Items).toMatchObject([{ Parts: 9 }]);
    expect(told).toEqual([]);
  });

  test("keep what the office doesn't name", async () => {
    const { tasks, receive, link } = await login();
    const good = { GoodId: 1, Parts: 56, Barcode: "BC1", Packing: "Pallet", Contents: "Tea" };
    await receive(holding(1, good));
    const scanned = { GoodId: 1, TraceTypeId: 2, TracePercentage: 100 };
    const notice = { type: "NotifyGoodsChanged", Goods: { Items: [scanned] } };
    // Read like a message from the link, so it is known which fields the office named. The trace
    // type and percentage are added, and the 56 parts, barcode, packing and contents stay instead
    // of falling back to defaults.
    link.OnNotifyGoodsChanged.triggerEvent(readMessage(EoQVNotifyGoodsChanged, notice));
    await pass();
    expect(tasks.Items[0]?.Details.Goods.Items).toMatchObject([{ ...good, ...scanned }]);
  });

  test("without any good nothing is confirmed", async () => {
    const { link } = await login();
    // The handler returns on a notice without goods before it gets to the confirmation.
    link.OnNotifyGoodsChanged.triggerEvent(new EoQVNotifyGoodsChanged());
    await pass();
    expect(link.confirmed).toEqual([]);
  });
});

describe("a scan", () => {
  const packaging = {
    Items: [
      { PackingId: 4, TransferIn: 3 },
      { PackingId: 5, TransferOut: 1 },
    ],
  };
  const loaded = { TaskId: 1, Goods: { Items: [{ GoodId: 1, PackageTransactions: packaging }] } };
  // Has to be the trace type that the controller takes for delivered with this fake session, which
  // is either the company's TraceTypeIdBring or the standard one of the task type.
  const delivered = 2;

  async function scan(...traceTypeIds: number[]) {
    const logged = await login();
    await logged.receive(loaded);
    // Without a current stop the controller ignores scans altogether.
    logged.session.ConsolidatedTasks.Current = EoConsolidatedTask.new(logged.tasks.Items[0] as EoTask);
    logged.told.length = 0;
    for (const TraceTypeId of traceTypeIds) {
      const trace = make(EoTrace, { TaskId: 1, GoodId: 1, TraceTypeId });
      logged.session.Traces.OnTraceAdded.triggerEvent(trace);
      // Lets each scan be dealt with before the next, so the second one meets the result of the
      // first.
      await pass();
    }
    return logged;
  }

  test("of a delivered good hands over its packaging, once", async () => {
    const { tasks, told, session } = await scan(delivered, delivered);
    // The 3 pieces of packing 4 came in with the good and now go out with it, so they change from
    // TransferIn to TransferOut. Packing 5 has nothing incoming and gets no entry, hence the
    // length of 1.
    const expected = [{ PackingId: 4, GoodId: 1, TransferIn: 0, TransferOut: 3 }];
    expect(tasks.Items[0]?.Storage.PackageTransactions.Items).toMatchObject(expected);
    expect(tasks.Items[0]?.Storage.PackageTransactions.Items).toHaveLength(1);
    expect(session.DataStore.rows(EoTask)[0]?.Storage.PackageTransactions.Items).toMatchObject(expected);
    // No changes are listed, because the scan is the driver's own doing and no news to him.
    expect(told[0]).toEqual(["changed", 1, false]);
  });

  test("with any other result takes it back", async () => {
    // The first scan creates the entry for packing 4, and the second, with a type other than
    // delivered, removes it again.
    const { tasks } = await scan(delivered, 8);
    expect(tasks.Items[0]?.Storage.PackageTransactions.Items).toEqual([]);
  });
});

test("tasks without settings take the company's after they changed, once for several changes", async () => {
  const { session, tasks, told, receive } = await login();
  await receive({ TaskId: 1, TaskTypeId: 2 });
  (tasks.Items[0] as EoTask).Details.Settings = null;
  const { Item, OnCompanySettingChanged } = session.CompanySettings;
  Item.MandatoryFillPod = 2;
  told.length = 0;
  // The first change sets a check for 2000 ms, and the second at 1500 ms moves it to 3500 ms. The
  // third name isn't among those watched. The clock ends at 5500 ms, after one check.
  for (const name of ["MandatoryFillPop", "MandatoryFillPod", "HideTasksInMinutes"]) {
    OnCompanySettingChanged.triggerEvent(Item, name, 0, 2);
    await pass(1500);
  }
  await pass(1000);
  expect(told).toEqual([["list", 1, false]]);
  expect(tasks.Items[0]?.Details.Settings?.MandatoryFillPopOrPod).toBe(2);
});

test("a colleague's task is found when it is asked for, with the operator who works on it", async () => {
  const { session, receive } = await login();
  await receive({ TaskId: 1 });
  session.User.Item.Id = 8;
  const colleague = await login(session.DataStore);
  colleague.session.User.Item.Id = 8;
  // Loads again now that the session belongs to user 8, so the task of user 7 moves to the items
  // of other users.
  await colleague.tasks.loadSessionData();
  expect(colleague.tasks.byTaskId(1)).toBeUndefined();
  const task = colleague.tasks.byTaskId(1, true);
  expect(colleague.tasks.otherUsersIndexByTaskId(1)).toBe(0);
  // Before the users and operators are known there is only a fallback number. Afterwards user 7
  // leads to the name ann, and the operator with that login name gives 71.
  expect(colleague.tasks.getTaskOperatorId(task)).toBe(70);
  const ann = make(EoUser, { Username: "ann" });
  colleague.session.Users.ByUserId = (id) => (id === 7 ? ann : undefined);
  colleague.session.Operators.Item.Items = [EoOperator.new({ Cypher: "", LoginName: "ann", OperatorId: 71 })];
  expect(colleague.tasks.getTaskOperatorId(task)).toBe(71);
});

test("the tutorial shows its own tasks, and how a start is sent", async () => {
  const { session, tasks, told } = await login();
  session.InTutorialMode = true;
  session.loadTutorialRecords = loadTutorialRecords;
  told.length = 0;
  await tasks.loadSessionData();
  expect(told).toEqual([["list", tasks.Items.length, false]]);
  expect(tasks.Items[0]?.TaskId).toBe(1000);
  const [task] = tasks.Items as [EoTask];
  // A tutorial task can be persisted like any other without an error, so screens need no special
  // case for it.
  await expect(task.persist()).resolves.toBeUndefined();
  task.IsStarted = true;
  await tasks.persistAndSendToQuorva(task);
  await pass(2000);
  // Loading the tutorial counts as having the office's list, so the start doesn't wait for one and
  // is no longer marked as unsent after two seconds.
  expect(task.RM_StorePod.IsDirty).toBe(false);
});
