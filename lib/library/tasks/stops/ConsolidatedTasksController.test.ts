/*
 * Runs whole working days of a driver against a session kept in memory. receive plays the office
 * sending its list, start brings a stop to the started state, and the tests then look at the
 * stops, the stored rows and link.sent, which collects what went out while link.isUp was true.
 * Handing the store of one driver to a second workingDriver imitates a restart of the app, so
 * whatever was not stored by then is lost. Time is faked: timers, delayed events and sending move
 * on only through settle, which is why most expectations follow one. Each call of receive gives
 * the complete list, so a task that is left out counts as withdrawn.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../../base/KVOError";
import { KVOPosition } from "../../../base/KVOPosition";
import { hourMs } from "../../../helpers/dates";
import { delayMilliseconds } from "../../../helpers/timers";
import { unsetDate } from "../../../helpers/unsetDate";
import { settle } from "../../../testing/memorySession";
import { sessionIn } from "../../../testing/sessionIn";
import { watchLeftovers } from "../../../testing/sessionLeftovers";
import { type WorkingDriver, workingDriver } from "../../../testing/workingDriver";
import { noActivity } from "../../activityEngine/Period";
import { EoPacking } from "../../lookupTables/EoPacking";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { SessionOperationMode } from "../../session/SessionOperationMode";
import { type EoQVStorePod, StorePodTaskState } from "../records/EoQVStorePod";
import { EoTask } from "../records/EoTask";
import { EoTaskPackageTransaction } from "../records/EoTaskPackageTransaction";
import { EoTaskPosition } from "../records/EoTaskPosition";

// A fixed noon makes differences between times exact and lets a test pass hours without waiting.
// It also puts the times of doneAt in the past, and leaves room in the same day for the tests that
// look an hour ahead or a few hours back.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 2, 1, 12) }));
// Both have to be undone, because a spy that stays on a session method, or a clock that stands
// still, would reach into the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * More is spread last, so it can add fields or replace the defaults: box(7, { Barcode: "new",
 * UpdateState: 1 }) is a good with one part that also has a barcode and a state.
 */
const box = (GoodId: number, more = {}) => ({ GoodId, Parts: 1, Packing: "box", ...more });
/**
 * Gives a row as the office lists it, without address, times or status. Tests spread it to add
 * those, as in { ...holding(5, box(5)), ReferenceOur: "five" }.
 */
const holding = (TaskId: number, ...Items: object[]) => ({ TaskId, Goods: { Items } });
/**
 * Tasks without an address agree in it and are put together into one stop. Spreading this into a
 * row parts it from them, and leaving it out of the next list joins them again, which is how the
 * tests let the office part and join stops.
 */
const otherPlace = { Address: { City: "Elsewhere" } };
/**
 * Ends half an hour after it began, in UTC. The zero before the hour is part of the text, so only
 * hours of one digit give a valid time: 8 becomes 08:00 to 08:30, while 10 would become 010:00.
 */
const doneAt = (hour: number) => ({
  StatusAccepted: 1,
  Completion: { DateTimeBegin: `2027-01-01T0${hour}:00:00Z`, DateTimeEnd: `2027-01-01T0${hour}:30:00Z` },
});

/** What the driver has typed and signed. */
function fillForm({ stops }: WorkingDriver) {
  // Needs a current stop, so start has to come first. The form is reached through the stop and not
  // through a task, because which of its tasks holds the form can change when the office sends
  // another list.
  const storage = stops.Current!.Storage;
  Object.assign(storage.Completion, { Name: "Ann", Signature: "drawn", Comment: "at the back" });
  Object.assign(storage, { IgnoreMissingScans: "1", ZIZUSigned: true });
  // The promise is handed on so that the caller can wait until the form is on the device. A test
  // that restarts without waiting might find an empty form.
  return stops.Current!.persist();
}
/**
 * What fillForm leaves behind, in the shape for toMatchObject, which ignores further fields.
 * FirstTask belongs to it because one task of a stop holds the form for all, while the others are
 * marked SubTask; a stop that shows this state has therefore found the holder.
 */
const filled = {
  Completion: { Name: "Ann", Signature: "drawn", Comment: "at the back" },
  IgnoreMissingScans: "1",
  ZIZUSigned: true,
  StorageInitState: "FirstTask",
};

/**
 * Writes to task 1, whichever stop is current, and stores nothing itself. Count is spread after
 * the packing id and can add a GoodId, which ties the packaging to a good instead of to the stop.
 */
const countPackaging = ({ task }: WorkingDriver, count: object) =>
  task(1).PackageTransactions.Items.push(EoTaskPackageTransaction.new({ PackingId: 4, ...count }));
/** Each of them alone is reason enough to keep all that he has done at a stop. */
const entries: [string, (driver: WorkingDriver) => unknown][] = [
  ["a form", fillForm],
  ["a reference", ({ stops }) => (stops.Current!.Storage.Completion.ReferenceOur = "mine")],
  ["goods", ({ task }) => (task(1).Goods.Items[0]!.Parts = 7)],
  ["packaging that he takes along", (driver) => countPackaging(driver, { TransferIn: 3 })],
  ["packaging that he leaves there", (driver) => countPackaging(driver, { TransferOut: 3 })],
];

// Tasks 1 and 2 share an address and make one stop, task 3 stands apart and stays open. The link
// is down until the third session, so all that is sent at the end has to come from what the device
// stored.
test("a stop done without a connection goes out once as the driver left it, after two restarts", async () => {
  const first = await workingDriver();
  await first.receive(holding(1, box(1)), holding(2, box(2)), { TaskId: 3, ...otherPlace });
  await first.start(1);
  await fillForm(first);
  // Kept from the first session, because the message sent two restarts later has to carry the
  // begin of the real start and not the time at which a later session loaded the stop.
  const begin = first.task(1).Details.Completion.DateTimeBegin;

  const second = await workingDriver(first.store);
  expect(second.stops.Current?.Storage).toMatchObject(filled);
  expect(second.stops.CurrentTaskIsCurrentStartedTask).toBe(true);
  second.task(2).Goods.Items[0]!.Parts = 7;
  second
    .task(2)
    .PackageTransactions.Items.push(
      EoTaskPackageTransaction.new({ TransferIn: 3, TransferOut: 0, PackingId: 4 }),
    );
  // Completing succeeds without a link, since storing on the device is enough. The short settle
  // afterwards lets the work that goes on in the background finish before the store is handed to
  // the next session.
  await second.stops.completeCurrentConsolidatedTask();
  await settle(10);
  expect(second.stops.Current).toBeNull();

  const third = await workingDriver(first.store);
  // Of the two stops only that of task 3 is left to do, which shows that the completion itself was
  // stored and not just the form.
  expect(third.stops.CountActive).toBe(1);
  third.link.isUp = true;
  await settle(30_000);
  const Completion = { Name: "Ann", Signature: "drawn", Comment: "at the back", DateTimeBegin: begin };
  // An array in toMatchObject must also agree in length. Two entries therefore mean that neither
  // the earlier start nor anything of task 3 was sent, and that the form reached both orders while
  // each kept its own goods: one part for task 1, seven for task 2.
  expect(third.link.sent).toMatchObject([
    { TaskId: 1, TaskStateId: 1800, Completion, UpdatedGoods: { Items: [{ Parts: 1 }] } },
    {
      TaskId: 2,
      TaskStateId: 1800,
      Completion,
      UpdatedGoods: { Items: [{ Parts: 7 }] },
      PackageTransactions: { Items: [{ PackingId: 4, TransferIn: 3 }] },
    },
  ]);
  // Another hour gives any repeated attempt time to run. The number stays at two only if a
  // confirmed message is no longer waiting to be sent.
  await settle(60 * 60_000);
  expect(third.link.sent).toHaveLength(2);
});

// The change is made on task 2 while the form of the stop lies with task 1, so storing just the
// first task would miss it. After the refusal nobody calls persist again: the row gets its seven
// parts only because the session tries again by itself once there is room.
test("what he enters on a full phone is stored as soon as there is room, for each order of the stop", async () => {
  const { receive, start, stops, store, task } = await workingDriver();
  await receive({ TaskId: 1 }, holding(2, box(2)));
  await start(1);
  await settle();
  store.isFull = true;
  task(2).Goods.Items[0]!.Parts = 7;
  await expect(stops.Current?.persist()).rejects.toThrow(DeviceFullError);
  store.isFull = false;
  await settle(10_000);
  expect(store.rows(EoTask)[1]?.Goods.Items).toMatchObject([{ Parts: 7 }]);
});

// Four tasks are stored before the room is cut down. What he enters at one stop must then be
// storable without writing the other three again, or the name would be lost on a phone that is
// nearly full.
test("a phone that has no room for the whole list keeps what he enters", async () => {
  const { receive, start, stops, store } = await workingDriver();
  const others = [2, 3, 4].map((TaskId) => ({ TaskId, ...otherPlace }));
  await receive({ TaskId: 1 }, ...others);
  store.room = 1;
  await start(1);
  stops.Current!.Storage.Completion.Name = "Ann";
  await stops.Current!.persist();
  expect(store.rows(EoTask)[0]?.Storage.Completion.Name).toBe("Ann");
});

// Withdrawing task 1 moves the form to task 2 while neither row can be written. Afterwards only
// task 1, now empty, is stored by hand. If that wrote its own row alone, the device would hold the
// form nowhere until task 2 followed, so both rows have to come out right together.
test("a form that went to another order on a full phone is there whichever of them is stored first", async () => {
  const driver = await workingDriver();
  const { receive, start, store, task } = driver;
  await receive({ TaskId: 1 }, { TaskId: 2 });
  await start(1);
  await fillForm(driver);
  store.isFull = true;
  await receive({ TaskId: 2 });
  store.isFull = false;
  await task(1).persist();
  expect(store.rows(EoTask).map(({ Storage }) => Storage.Completion.Name)).toEqual(["", "Ann"]);
});

// The columns are the task id, whether the link is up during the start, and how many messages
// there are in all. Id -1 belongs to a task that exists on the device alone, so its start gives
// none even with a link.
test.each([
  ["hears of a start that was still to be sent", 1, false, 1],
  ["isn't told once more what it knows", 1, true, 1],
  ["isn't told what only the device knows", -1, true, 0],
])("an office that takes an order away for a moment %s", async (_, TaskId, isUp, times) => {
  const { receive, start, link, task } = await workingDriver();
  await receive({ TaskId });
  link.isUp = isUp;
  await start(TaskId);
  await settle(10_000);
  // A company that has heard of the start lists its begin, one that hasn't lists none. With a
  // begin there is nothing left to tell, without it the start must survive the withdrawal and
  // still go out.
  const Completion = isUp ? { DateTimeBegin: task(TaskId).Details.Completion.DateTimeBegin } : {};
  // The empty list withdraws the task and the next gives it back, with no time in between. The
  // start must neither be forgotten with the withdrawn task nor be made a second time.
  for (const list of [[], [{ TaskId, Completion }]]) await receive(...list);
  link.isUp = true;
  await settle(30_000);
  expect(link.sent).toHaveLength(times);
});

describe("while the driver works on a stop", () => {
  // Brings the driver to a stop that the company already knows as started, with a filled form that
  // is stored. Task 1 has to be among the tasks. Half a minute with a link lets the messages about
  // the start go out before the list of sent messages is emptied, so that a test sees just what
  // came after.
  async function working(...tasks: object[]) {
    const driver = await workingDriver();
    driver.link.isUp = true;
    await driver.receive(...tasks);
    await driver.start(1);
    await fillForm(driver);
    await settle(30_000);
    // Emptied in place rather than replaced, so the link goes on filling the same array that the
    // tests read.
    driver.link.sent.length = 0;
    return driver;
  }

  // A stop is known by the id of its first task. Task 5 in front therefore changes the id of the
  // stop on which he works, and everything that refers to it by id, such as his own record, has to
  // follow.
  test("a task that comes to stand in front is started with the others, and only it is sent", async () => {
    const driver = await working(holding(1, box(1)), { TaskId: 2 });
    const { stops, session, task, receive } = driver;
    const changes = vi.fn();
    stops.OnCurrentTaskChanged.subscribeToEvent(null, changes);
    await receive({ ...holding(5, box(5)), ReferenceOur: "five" }, holding(1, box(1)), { TaskId: 2 });
    expect(stops.Current).toMatchObject({ TaskId: 5, IsStarted: true, IsBusy: true, HasBeenStarted: true });
    expect(stops.CurrentTaskIsCurrentStartedTask).toBe(true);
    expect(stops.isCurrentTask(5)).toBe(true);
    expect(stops.Current?.Storage).toMatchObject(filled);
    // The new first task doesn't take the form over: it is a SubTask with just its own goods, and
    // the stop still finds the form with task 1. Its begin is that of task 1, because the driver
    // has been there since then.
    expect(task(5).Storage).toMatchObject({ StorageInitState: "SubTask", Goods: { Items: [{ GoodId: 5 }] } });
    expect(task(5).Details.Completion.DateTimeBegin).toBe(task(1).Details.Completion.DateTimeBegin);
    // Whoever compares the id of his record with that of a stop finds the same.
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 5, StartedTaskId: 5 });
    await settle(30_000);
    // The builder compares the orders before and after: two were open and now there are three, so
    // it announces subTaskCount. The delay of half a second gathers what happens in a row, hence
    // one call and not several.
    expect(changes.mock.calls).toEqual([[stops.Current, ["subTaskCount"]]]);
    expect(driver.link.sent).toMatchObject([{ TaskId: 5, TaskStateId: 1600 }]);

    // His record now says 5 although he pressed start on 1. After a restart the stop must be found
    // by the new id, and the start of task 5 that was sent must not wait to be sent again.
    const restarted = await workingDriver(driver.store);
    expect(restarted.stops.Current?.Storage).toMatchObject(filled);
    expect(restarted.unsent()).toEqual([]);

    // The one in front goes again, and later the one by whose id the driver's record knows the stop.
    await restarted.receive(holding(1, box(1)), { TaskId: 2 });
    expect(restarted.stops.CurrentStarted?.Storage).toMatchObject(filled);
  });

  // After the first list the stop is called 5, and after the second the task with which he started
  // is gone. The form lay with that task, so it has to move to one that remains before the
  // withdrawn one disappears.
  test("the stop goes on when the office withdraws the task that was first at its start", async () => {
    const { receive, stops, session } = await working({ TaskId: 1 }, { TaskId: 2 });
    await receive({ TaskId: 5 }, { TaskId: 1 }, { TaskId: 2 });
    await receive({ TaskId: 5 }, { TaskId: 2 });
    expect(stops.Current?.Storage).toMatchObject(filled);
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 5, StartedTaskId: 5 });
  });

  test("a restart before the stops were made again changes nothing of that", async () => {
    const { store, session, receive } = await working({ TaskId: 1 }, { TaskId: 2 });
    // With this step doing nothing, the tasks are stored but the stops are never made again and
    // the driver's record still names the old first task. That is the state of a device on which
    // the app ended between the two, and the next session has to put it right from the stored
    // tasks.
    vi.spyOn(session.ConsolidatedTasks, "consolidateTasks").mockReturnValue();
    await receive({ TaskId: 5 }, { TaskId: 1 }, { TaskId: 2 });
    const restarted = await workingDriver(store);
    expect(restarted.ids()).toEqual([[5, 1, 2]]);
    expect(restarted.stops.CurrentStarted).toMatchObject({ TaskId: 5, IsStarted: true });
    expect(restarted.stops.CurrentStarted?.Storage).toMatchObject(filled);
  });

  // The stop on which he works and the one at which he looks are kept apart here. Changes of the
  // list have to keep the started one whole even though most of the screen is about the other.
  test("it is safe also while he looks at another stop, and when he has started that too", async () => {
    const other = { TaskId: 3, ...otherPlace };
    const { stops, receive, start, session } = await working({ TaskId: 1 }, other);
    // Taken before the lists arrive, so this object belongs to a set of stops that will be
    // replaced. It is needed below to show that whoever still holds an old stop can get from it to
    // the one that took its place.
    const former = stops.byTaskId(1)!;
    const told = vi.fn();
    session.Tasks.OnTaskChanged.subscribeToEvent(null, (task, _, changes) => told(task.TaskId, changes));
    stops.Current = stops.byTaskId(3);
    await receive({ TaskId: 5 }, { TaskId: 1 }, other);
    await receive({ TaskId: 5 }, { TaskId: 1 }, { ...other, Instructions: "Ring twice" });
    // Calls without named changes are left out. The first list adds an order to the started stop,
    // which he doesn't see, so the message comes through its first task, 5. The second list leaves
    // that stop with two orders and just changes the instructions of 3, so subTaskCount is not
    // told again.
    expect(told.mock.calls.filter(([, changes]) => changes.length)).toEqual([
      [5, ["subTaskCount"]],
      [3, ["Instructions"]],
    ]);
    expect(stops.successorOf(former)).toBe(stops.CurrentStarted);
    expect(stops.CurrentStarted).toMatchObject({ TaskId: 5, IsStarted: true });
    expect(stops.CurrentStarted?.Storage).toMatchObject(filled);
    // From here two stops are started and his record can name just one. The stop of task 1 has to
    // keep its start and its form through another change of first task without being named there.
    await start(3);
    await receive({ TaskId: 6 }, { TaskId: 5 }, { TaskId: 1 }, other);
    // The stop is asked for by task 1 but answers with id 6: byTaskId finds it by a task that
    // stands further back too.
    expect(stops.byTaskId(1)).toMatchObject({ TaskId: 6, IsStarted: true, Storage: filled });
  });

  // He only looked at task 3. When the office joins it in front, the stop that results is his
  // through task 1, and so is the form. Parted again, the form must go with task 1 and not stay
  // with the task that happened to be first.
  test("the form comes back to it when the office parts it from another one again", async () => {
    const { stops, receive, ids } = await working({ TaskId: 1 }, { TaskId: 3, ...otherPlace });
    stops.Current = stops.byTaskId(3);
    await receive({ TaskId: 3 }, { TaskId: 1 });
    expect(ids()).toEqual([[3, 1]]);
    await receive({ TaskId: 3, ...otherPlace }, { TaskId: 1 });
    expect(stops.byTaskId(1)?.Storage).toMatchObject(filled);
  });

  // Here both halves of the joined stop have a form of their own. While they are one stop just one
  // form can be shown, that of the stop he started last, but the other has to be kept with its
  // task so that it is there again after the parting.
  test("two that he has begun keep a form each when the office makes one stop of them and parts it again", async () => {
    const other = { TaskId: 3, ...otherPlace };
    const driver = await working({ TaskId: 1 }, other);
    const { stops, receive, start, task } = driver;
    countPackaging(driver, { TransferIn: 3 });
    // A minute between the two starts gives them different begins. With equal ones the last
    // expectation could not tell whether the tasks had exchanged theirs or one had been
    // overwritten.
    await settle(60_000);
    await start(3);
    stops.Current!.Storage.Completion.Name = "Bob";
    await settle(30_000);
    const begins = [1, 3].map((id) => task(id).Details.Completion.DateTimeBegin);
    await receive({ TaskId: 1 }, { TaskId: 3 });
    // The stop takes its id from the order of the list, hence 1, while the form is that of task 3.
    // Id and form come from different tasks here.
    expect(stops.CurrentStarted).toMatchObject({ TaskId: 1, Storage: { Completion: { Name: "Bob" } } });
    await receive({ TaskId: 1 }, other);
    expect(stops.CurrentStarted).toMatchObject({ TaskId: 3, Storage: { Completion: { Name: "Bob" } } });
    expect(stops.byTaskId(1)?.Storage).toMatchObject(filled);
    expect([1, 3].map((id) => task(id).Details.Completion.DateTimeBegin)).toEqual(begins);
  });

  // The stop grows to three tasks and is then split into 1, 2 and 4. Task 1 keeps the form. Task 2
  // was his from the start and stays started without a form. Task 4 joined later and leaves, with
  // no mark of his, so its start is taken back and the company is told.
  test("parted by the office it goes on in one place, and what was never his is no longer started", async () => {
    const { stops, receive, link, task, store } = await working({ TaskId: 1 }, { TaskId: 2 });
    await receive({ TaskId: 1 }, { TaskId: 2 }, { TaskId: 4 });
    expect(stops.Current?.TaskCount).toBe(3);
    // He writes it once for all of them.
    stops.Current?.fillIn("ReferenceOur", "mine");
    await settle(30_000);
    await receive({ TaskId: 1 }, { TaskId: 2, ...otherPlace }, { TaskId: 4 });
    expect(stops.CurrentStarted).toMatchObject({ TaskCount: 1, Storage: filled });
    expect(stops.byTaskId(2)).toMatchObject({ IsStarted: true, Storage: { Completion: { Name: "" } } });
    // The form must have its holder in the store as well as in memory, or a restart right after
    // the parting would show an empty form at a started stop.
    expect(store.rows(EoTask).map((row) => row.Storage.StorageInitState)).toContain("FirstTask");
    expect(task(4)).toMatchObject({ IsStarted: false, Details: { Completion: { DateTimeBegin: "" } } });
    await settle(30_000);
    expect(link.sent.at(-1)).toMatchObject({ TaskId: 4, TaskStateId: 1400 });
  });

  // Task 2 was started just because it was put beside his. Taking that start back is itself still
  // to be sent when the task is withdrawn, so it must outlast the withdrawal, a restart and some
  // hours.
  test("that holds also where the office takes such an order away before it hears so, and gives it back hours later", async () => {
    const { receive, link, task, store } = await working({ TaskId: 1 });
    await receive({ TaskId: 1 }, { TaskId: 2 });
    await settle(30_000);
    const { DateTimeBegin } = task(2).Details.Completion;
    // The begin in this row is the one that the device sent before. The office merely repeats it,
    // so it must not be taken as a sign that the driver has worked at this task.
    const parted = { TaskId: 2, ...otherPlace, StatusAccepted: 1, Completion: { DateTimeBegin } };
    link.isUp = false;
    for (const list of [[parted], []]) await receive({ TaskId: 1 }, ...list);
    const restarted = await workingDriver(store);
    await settle(3 * hourMs);
    await restarted.receive({ TaskId: 1 }, parted);
    restarted.link.isUp = true;
    await settle(30_000);
    expect(restarted.stops.byTaskId(2)).toMatchObject({ IsStarted: false, HasBeenStarted: false });
    // The new session has a link of its own with an empty list, so this one message is all that
    // was sent after the restart. The begin that the office still lists has not turned the
    // withdrawal of the start into a new start.
    expect(restarted.link.sent).toMatchObject([{ TaskId: 2, TaskStateId: 1400 }]);
  });

  // The last column names the task that holds the count in the end. Counted by order it belongs to
  // task 2, which thereby becomes work of his own and stays started. Counted by address it belongs
  // to the place, so it moves to task 1 and task 2 leaves as not started.
  test.each([
    ["makes it his", false, 2],
    ["stays at his stop where it counts for the address", true, 1],
  ])(
    "what he has counted for an order that the office had only put beside his %s",
    async (_, isByAddress, holder) => {
      const { stops, receive, session, task } = await working({ TaskId: 1 });
      const settings = { AddressPackageBalancesEnabled: isByAddress, PackageBalancesEnabled: !isByAddress };
      Object.assign(session.CompanySettings.Item, settings);
      const beside = [{ TaskId: 1 }, { TaskId: 2 }];
      await receive(...beside);
      task(2).PackageTransactions.Items.push(EoTaskPackageTransaction.new({ PackingId: 4, TransferIn: 3 }));
      const parted = [{ TaskId: 1 }, { TaskId: 2, ...otherPlace }];
      // The four lists add a stop elsewhere, part task 2, withdraw it and give it back. The count
      // has to be three after all of them: moving it again at a later list would double it, and
      // forgetting it with the withdrawn task would lose it.
      for (const list of [[...beside, { TaskId: 3, ...otherPlace }], parted, parted.slice(0, 1), parted]) {
        await receive(...list);
      }
      expect(stops.byTaskId(2)?.IsStarted).toBe(holder === 2);
      expect(task(holder).PackageTransactions.Items).toMatchObject([{ TransferIn: 3 }]);
    },
  );

  // Once task 1 is gone, neither 5 nor 6 was there when he started, yet the stop is his because he
  // went on with it. Then he starts another stop and 5, the first task, goes as well. Task 6 must
  // still have the form, though nothing but its place beside the others ties it to him.
  test("what he went on with after all of his own was withdrawn keeps his form, also while he works elsewhere", async () => {
    const other = { TaskId: 3, ...otherPlace };
    const { stops, receive, start } = await working({ TaskId: 1 }, other);
    await receive({ TaskId: 5 }, { TaskId: 6 }, { TaskId: 1 }, other);
    await receive({ TaskId: 5 }, { TaskId: 6 }, other);
    await start(3);
    await receive({ TaskId: 6 }, other);
    expect(stops.byTaskId(6)).toMatchObject({ IsStarted: true, Storage: filled });
  });

  test("he goes on with it when the office withdraws another one at which he looks", async () => {
    const { stops, receive } = await working({ TaskId: 1 }, { TaskId: 3, ...otherPlace });
    // He works at 1 and looks at 3. The first list withdraws 3, so his current task is set to none
    // and listeners are told. At the second list there is no current task any more and the check
    // ends early, which keeps the number of calls at one.
    stops.Current = stops.byTaskId(3);
    const assigned = vi.fn();
    stops.OnCurrentTaskAssignmentChanged.subscribeToEvent(null, assigned);
    await receive({ TaskId: 1 });
    await receive({ TaskId: 1, Instructions: "Ring twice" });
    expect(assigned).toHaveBeenCalledTimes(1);
    expect(stops.Current).toBeNull();
    expect(stops.CurrentStarted?.TaskId).toBe(1);
  });

  // The first task gives the stop its id and holds its form, so its withdrawal touches both.
  // Because task 2 remains, he is not sent away: the check of the current task is content with one
  // task that isn't deleted.
  test("he stays in it when the office withdraws the first task, with what he has entered", async () => {
    const { stops, receive, session, task, store } = await working(
      { TaskId: 1, ReferenceOur: "one" },
      { TaskId: 2, ReferenceOur: "two" },
    );
    const assigned = vi.fn();
    stops.OnCurrentTaskAssignmentChanged.subscribeToEvent(null, assigned);
    stops.Current!.Storage.Completion.ReferenceOur = "mine";
    // Also while the new list is still being stored.
    task(1).IsDeleted = true;
    // The mark is set by hand to look at the moment between the withdrawal and the new list of
    // stops. Until that list is made the stop keeps the id 1 and has to be found by it.
    expect(stops.checkAndGetCurrentConsolidatedTask()?.TaskId).toBe(1);
    await receive({ TaskId: 2, ReferenceOur: "two" });
    expect(assigned).not.toHaveBeenCalled();
    expect(stops.CurrentStarted?.Storage).toMatchObject(filled);
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 2, StartedTaskId: 2 });
    // The restart works on a copy, so that what the second session writes doesn't mix with the
    // session that completes the stop just below.
    expect((await workingDriver(store.copy())).stops.CurrentStarted?.Storage).toMatchObject(filled);
    await stops.completeCurrentConsolidatedTask();
    // The reference belongs to the order that has gone.
    expect(task(2).Details).toMatchObject({ ReferenceOur: "two", Completion: { Name: "Ann" } });
  });

  // Packaging that counts for an address is still owed there when one order goes, so it is added
  // to an order that stays. The 100 of task 3 was planned by the office and not counted by him,
  // and is not added.
  test("where packaging counts by address, a withdrawn order leaves its part of what he has counted to the others", async () => {
    const planned = { PackageTransactions: { Items: [{ PackingId: 4, TransferIn: 100 }] } };
    const driver = await working({ TaskId: 1 }, { TaskId: 2 }, { TaskId: 3, ...planned });
    const { stops, receive, session, task } = driver;
    const byAddress = { AddressPackageBalancesEnabled: true, PackageBalancesEnabled: false };
    Object.assign(session.CompanySettings.Item, byAddress);
    // Each row is the packing id, what he takes along and what he leaves there, the same order in
    // which counted gives the rows back below.
    const count = (taskId: number, ...rows: [number, number, number][]) => {
      const counts = rows.map(([PackingId, TransferIn, TransferOut]) => ({
        PackingId,
        TransferIn,
        TransferOut,
      }));
      task(taskId).PackageTransactions.Items.push(...counts.map(EoTaskPackageTransaction.new));
    };
    // With the row of task 2 this gives for packing 4 an in of 1 + 10 = 11 and an out of 20 + 30 =
    // 50. Packing 5 was counted for task 1 alone and moves over as 2 and 3.
    count(1, [4, 1, 20], [5, 2, 3]);
    // That of a good goes with it.
    countPackaging(driver, { TransferOut: 6, GoodId: 10 });
    count(2, [4, 10, 30]);
    await stops.Current?.persist();
    const counted = () =>
      task(2).PackageTransactions.Items.map((row) => [row.PackingId, row.TransferIn, row.TransferOut]);
    const moved = [{ TaskId: 1, ...otherPlace }, { TaskId: 2 }];
    // After the withdrawal task 1 comes back, first at the stop and then elsewhere. The sums must
    // stay as they are: adding once more would make 12 of the 11, and giving the part back would
    // leave 10.
    for (const list of [[{ TaskId: 2 }], [{ TaskId: 1 }, { TaskId: 2 }], moved]) {
      await receive(...list);
      expect(counted()).toEqual([
        [4, 11, 50],
        [5, 2, 3],
      ]);
    }
  });

  test("what the office takes away and gives back within a day is as he left it", async () => {
    const other = { TaskId: 3, ...otherPlace };
    const { store, stops, session, receive, ids } = await working(holding(1, box(1)), other);
    // Whoever hears that a stop has gone can still tell whether he worked there.
    const workedAt = vi.fn();
    // The order of steps counts here. The builder tells of deleted stops while the driver's record
    // still names task 1, and clears the record only afterwards, in the check of the current task.
    // A listener therefore sees 1, and the expectation after it sees 0.
    stops.OnTaskDeleted.subscribeToEvent(null, () => workedAt(session.User.Item.StartedTaskId));
    await receive(other);
    expect(workedAt.mock.calls).toEqual([[1]]);
    expect(ids()).toEqual([[3]]);
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 0, StartedTaskId: 0 });
    const told = vi.fn();
    stops.OnTasksChanged.subscribeToEvent(null, told);
    // The builder repeats its message about the list a second later. Waiting for that and then
    // clearing the mock makes sure that a call counted below could come only from the list that
    // follows, which changes nothing.
    await settle(2000);
    told.mockClear();
    await receive(other);
    expect(told).not.toHaveBeenCalled();

    const restarted = await workingDriver(store);
    await restarted.receive(holding(1, box(1)), other);
    expect(restarted.stops.byTaskId(1)).toMatchObject({ IsStarted: true, Storage: filled });
    await restarted.receive(other);
    // The clock jumps by 25 hours without running the timers in between. The next list then finds
    // the withdrawn task older than a day and removes its row, where the same list a moment
    // earlier had kept it for a possible return.
    vi.setSystemTime(Date.now() + 25 * 60 * 60_000);
    await restarted.receive(other);
    expect(await restarted.session.DataStore.getRawAll("EoTask")).toMatchObject([{ TaskId: 3 }]);
  });

  // The first list changes his own stop and the second just another one, so he hears once, of
  // Instructions. A pause of one second after each is longer than the half second for which such
  // changes are gathered, so a needless second message would show as a call of its own.
  test("he is told what has changed, also when another task of the stop has only moved", async () => {
    const other = { TaskId: 3, ...otherPlace };
    const { stops, receive, session } = await working({ TaskId: 1 }, { TaskId: 2 }, other);
    const changes = vi.fn();
    stops.OnCurrentTaskChanged.subscribeToEvent(null, (_stop, names) => changes(names));
    const storeUser = vi.spyOn(session.User, "persistSessionData");
    const news = { TaskId: 1, Instructions: "Ring twice" };
    await receive(news, { TaskId: 2 }, other);
    await settle(1000);
    await receive(news, { TaskId: 2 }, { ...other, Instructions: "Not his stop" });
    await settle(1000);
    expect(changes.mock.calls).toEqual([[["Instructions"]]]);
    // None of the lists changes the id of his stop, so the builder leaves his record alone.
    // Without that check each list from the office would write it again.
    expect(storeUser).not.toHaveBeenCalled();
  });

  // The counterpart of the case with a new first task: the id of the stop stays 1, so nothing has
  // to follow, but the new task still needs the start and gets it sent on its own.
  test("a task that joins behind is started with the others", async () => {
    const { receive, link, task } = await working({ TaskId: 1 });
    await receive({ TaskId: 1 }, holding(2, box(2)));
    expect(task(2).Storage).toMatchObject({ StorageInitState: "SubTask", Goods: { Items: [{ GoodId: 2 }] } });
    await settle(30_000);
    expect(link.sent).toMatchObject([{ TaskId: 2, TaskStateId: 1600 }]);
  });
});

describe("the office completes the stop on which the driver works", () => {
  // Filled by working with the begin of task 1 and read by done. A test therefore calls working
  // before it makes a list with done, or the rows would carry an empty begin or that of the test
  // before.
  let begin = "";
  /** By hand, a moment ago. */
  const done = (TaskId: number, ...Items: object[]) => ({
    ...holding(TaskId, ...Items),
    StatusAccepted: 1,
    Completion: { DateTimeBegin: begin, DateTimeEnd: new Date().toISOString(), Name: "by telephone" },
  });

  // Other than its namesake above it leaves the form empty, because what he has entered decides in
  // these tests whether the stop stays his. The messages about the start stay in link.sent as
  // well.
  async function working(...tasks: object[]) {
    const driver = await workingDriver();
    driver.link.isUp = true;
    await driver.receive(...tasks);
    await driver.start(1);
    begin = driver.task(1).Details.Completion.DateTimeBegin;
    await settle(30_000);
    const told = vi.fn();
    // The pairs are made while the event runs, because the tasks change afterwards. IsStarted
    // tells whether the stop stays with the driver: true where he has something to lose, false
    // where it is simply done.
    driver.session.Tasks.OnTasksCompletedByOthers.subscribeToEvent(null, (tasks) =>
      told(tasks.map(({ TaskId, IsStarted }) => [TaskId, IsStarted])),
    );
    return { ...driver, told };
  }

  // Runs once for each row of entries, on a good, a form or a count alone. He has to be asked what
  // shall happen, so the stop stays started and is not shown as completed although the office says
  // so.
  test.each(entries)("it stays his with %s that nobody else has, until he finishes it", async (_, enter) => {
    const driver = await working(holding(1, box(1)));
    const { stops, receive, told, task, store } = driver;
    await enter(driver);
    // Cloned before the office closes the stop, since comparing the storage with itself afterwards
    // would hold whatever had happened to it.
    const entered = task(1).Storage.clone();
    const list = done(1, box(1));
    // The same row arrives twice, as an office repeats its list, and he must be told just once. An
    // empty list follows, which elsewhere means a withdrawal but must not take away what he has
    // entered here.
    await receive(list);
    await receive(list);
    // Some offices soon no longer list what is completed.
    await receive();
    expect(told.mock.calls).toEqual([[[[1, true]]]]);
    expect(stops.CurrentStarted).toMatchObject({ TaskId: 1, IsStarted: true, IsCompleted: false });
    expect(task(1).Storage.Goods.Equals(entered.Goods)).toBe(true);
    expect(task(1).Storage.PackageTransactions.Equals(entered.PackageTransactions)).toBe(true);

    const restarted = await workingDriver(store);
    restarted.link.isUp = true;
    await restarted.receive(list);
    await restarted.stops.completeCurrentConsolidatedTask();
    await settle(30_000);
    // His completion wins over that of the company: the message has the begin of his own start,
    // his comment, his goods and his packaging, even after a restart and another list that calls
    // the stop done.
    expect(restarted.link.sent.at(-1)).toMatchObject({
      TaskStateId: 1800,
      Completion: { DateTimeBegin: begin, Comment: entered.Completion.Comment },
      UpdatedGoods: entered.Goods,
      PackageTransactions: entered.PackageTransactions,
    });
  });

  // The opposite choice. A form task of 0 means that no form is left, and when he starts the stop
  // again he finds the name the company gave and no signature, so nothing of his first form comes
  // through.
  test("he may leave it to them: then nothing of his is kept", async () => {
    const driver = await working(holding(1, box(1)));
    const { stops, receive, task, session } = driver;
    await fillForm(driver);
    await receive(done(1, box(1)));
    const cancelled = vi.fn();
    // Compares while the event runs. Listeners have to hear of the cancelled stop while it is
    // still the current one.
    stops.OnTaskCancelled.subscribeToEvent(null, (stop) => cancelled(stop === stops.Current));
    await stops.leaveStopToCompany(1);
    expect(cancelled.mock.calls).toEqual([[true]]);
    expect(session.User.Item.StartedTaskId).toBe(0);
    expect(task(1)).toMatchObject({ IsCompleted: true, IsStarted: false, Storage: { FormTaskId: 0 } });
    await driver.start(1);
    expect(stops.Current?.Storage.Completion).toMatchObject({ Name: "by telephone", Signature: "" });
  });

  test("when he turns away it is theirs, and nothing that he does opens it at the company", async () => {
    const driver = await working(holding(1, box(1)), { TaskId: 2, ...otherPlace });
    const changes = vi.fn();
    driver.stops.OnCurrentTaskChanged.subscribeToEvent(null, changes);
    await fillForm(driver);
    const list = [
      { ...done(1, box(1)), Instructions: "Ring twice" },
      { TaskId: 2, ...otherPlace },
    ];
    await driver.receive(...list);
    // A restart on a copy, with a fresh link whose list is empty. Anything that starting or
    // leaving the stop sent to the company would show up in it.
    const { stops, link, receive, start, session } = await workingDriver(driver.store.copy());
    link.isUp = true;
    await receive(...list);
    await start(1, true);
    await stops.leaveStops();
    await settle(30_000);
    // Starting a stop that the company has completed and then leaving it again must stay on the
    // device. A message about either would open the stop at the company.
    expect(link.sent).toEqual([]);
    expect(session.User.Item.StartedTaskId).toBe(0);
    expect(stops.byTaskId(1)).toMatchObject({ IsCompleted: true, IsStarted: false });
    expect(changes).not.toHaveBeenCalled();

    // What he opens again himself he works on as he has left it.
    await start(1);
    await settle(30_000);
    // Although he left the stop to them, his form was kept with it. It returns when he opens the
    // stop himself, and this time the start is sent, since now he really works on it again.
    expect(stops.Current?.Storage).toMatchObject(filled);
    expect(link.sent).toMatchObject([{ TaskId: 1, TaskStateId: 1600 }]);
  });

  test("it is theirs again when they have opened it for a moment only", async () => {
    const driver = await working(holding(1, box(1)));
    const { stops, receive, link } = driver;
    await fillForm(driver);
    link.sent.length = 0;
    // Kept as text so that the first and the third list agree to the letter, end time included,
    // while each receive gets an object of its own that nothing before it can have changed.
    const list = JSON.stringify(done(1, box(1)));
    for (const plan of [JSON.parse(list), holding(1, box(1)), JSON.parse(list)]) await receive(plan);
    await stops.leaveStops();
    await settle(30_000);
    expect([link.sent, stops.byTaskId(1)?.IsCompleted]).toEqual([[], true]);
  });

  // The paper note closes the stop at an hour before he began. An end that lies before his begin
  // must still count as completion, else the stop would look as if he had opened it again
  // afterwards.
  test.each([
    ["while he is there", false],
    ["after he has left it without a line", true],
  ])("it is theirs also by a paper note from before he came, %s", async (_, hasLeft) => {
    const { stops, receive, told, link } = await working({ TaskId: 1 });
    // Counts back from his begin and not from now, so ago(1) is earlier than his start however
    // much time the test lets pass.
    const ago = (hours: number) => new Date(Date.parse(begin) - hours * hourMs).toISOString();
    link.sent.length = 0;
    // In this case he has left the stop while the link was down, so that news is still waiting
    // when the note arrives. It has become pointless by then and must not be sent, or it would
    // open a stop that is done.
    if (hasLeft) {
      await receive({ TaskId: 1, StatusAccepted: 1, Completion: { DateTimeBegin: begin } });
      link.isUp = false;
      await stops.leaveStops();
    }
    const DateTimeBegin = hasLeft ? ago(2) : begin;
    await receive({ TaskId: 1, StatusAccepted: 1, Completion: { DateTimeBegin, DateTimeEnd: ago(1) } });
    // If he is there, he hears that the stop is done and not his. If he has already left, there is
    // nobody to tell.
    expect(told.mock.calls).toEqual(hasLeft ? [] : [[[[1, false]]]]);
    link.isUp = true;
    await stops.leaveStops();
    await settle(30_000);
    expect([link.sent, stops.byTaskId(1)?.IsCompleted]).toEqual([[], true]);
  });

  // Without anything entered there is nothing to ask him: the stop is completed at once, the form
  // is dropped, and a later empty list removes it like a task that was withdrawn.
  test("it is done when he has entered nothing", async () => {
    const { stops, receive, told, store, ids } = await working(holding(1, box(1)));
    await receive(done(1, box(1)));
    expect(told.mock.calls).toEqual([[[[1, false]]]]);
    expect(stops.CurrentStarted).toBeNull();
    expect(store.rows(EoTask)).toMatchObject([{ IsCompleted: true, Storage: { FormTaskId: 0 } }]);
    await receive();
    expect(ids()).toEqual([]);
  });

  // What he has entered in the form speaks for the orders he started with, not for one that was
  // put beside them later. So 1 stays his and 2 is done. Task 3 also comes later, but he counts
  // seven parts of its good, and that makes it his too.
  test("what they had only put beside his orders is done, whatever he has entered for those, unless he has counted its goods", async () => {
    const driver = await working({ TaskId: 1 });
    await driver.receive({ TaskId: 1 }, { TaskId: 2 });
    await fillForm(driver);
    await driver.receive(done(1), done(2));
    expect(driver.stops.Current).toMatchObject({ TaskId: 1, TaskCount: 1, IsStarted: true, Storage: filled });
    expect(driver.task(2)).toMatchObject({ IsCompleted: true, IsStarted: false });

    await driver.receive(done(1), holding(3, box(3)));
    driver.task(3).Goods.Items[0]!.Parts = 7;
    await driver.receive(done(1), done(3, box(3)));
    expect(driver.task(3)).toMatchObject({ IsStarted: true, Goods: { Items: [{ Parts: 7 }] } });
  });

  // The stop gets smaller in two steps. First the company completes task 1, which held the form,
  // so the form moves on to task 2. Then it completes task 2, which stays because he has counted
  // its good, until he leaves that to them.
  test("he goes on with the orders that are left, and keeps what he has counted for the others", async () => {
    const driver = await working({ TaskId: 1 }, holding(2, box(2)), { TaskId: 3 });
    const { stops, receive, ids, task } = driver;
    // The company has given them no reference, and so he has written it for all.
    stops.Current?.fillIn("ReferenceOur", "mine");
    await fillForm(driver);
    await receive(done(1), holding(2, box(2)), { TaskId: 3 });
    // The completed task stands in a stop of its own, apart from those still open at the same
    // address, so the stop on which he works now begins with task 2.
    expect(ids()).toEqual([[1], [2, 3]]);
    expect(stops.Current).toBe(stops.CurrentStarted);
    expect(stops.Current).toMatchObject({ TaskId: 2, IsStarted: true, Storage: filled });

    task(2).Goods.Items[0]!.Parts = 7;
    const list = [done(1), done(2, box(2)), { TaskId: 3 }];
    await receive(...list);
    expect(stops.Current).toMatchObject({ TaskId: 2, TaskCount: 2, Storage: filled });
    const cancelled = vi.fn();
    stops.OnTaskCancelled.subscribeToEvent(null, cancelled);
    await stops.leaveStopToCompany(2);
    // Leaving one order is not leaving the stop. Task 3 is still open there, so listeners hear of
    // no cancellation and he goes on under the id 3 with the same form.
    expect(cancelled).not.toHaveBeenCalled();
    expect(stops.Current).toBe(stops.CurrentStarted);
    expect(stops.Current).toMatchObject({ TaskId: 3, TaskCount: 1, IsStarted: true, Storage: filled });
    expect(task(2)).toMatchObject({ IsCompleted: true, Storage: { StorageInitState: "Uninitialized" } });
  });
});

// He names the stop by its id 1, but what the company has completed is the order 2 within it. Only
// that one is given up, with the seven parts counted for it, and task 1 stays started.
test("he works on at his stop when he leaves one of its orders to them", async () => {
  const { stops, receive, start, task } = await workingDriver();
  await receive({ TaskId: 1 }, holding(2, box(2)));
  await start(1);
  const cancelled = vi.fn();
  stops.OnTaskCancelled.subscribeToEvent(null, cancelled);
  task(2).Goods.Items[0]!.Parts = 7;
  const Completion = { DateTimeEnd: new Date().toISOString() };
  await receive({ TaskId: 1 }, { ...holding(2, box(2)), StatusAccepted: 1, Completion });
  await stops.leaveStopToCompany(1);
  expect(stops.CurrentStarted).toMatchObject({ TaskId: 1, TaskCount: 1, IsStarted: true });
  expect(cancelled).not.toHaveBeenCalled();
});

// He corrects a stop that is done and known to the company, then drops the correction. To
// everybody else the stop is as completed as before, while the device keeps the draft through
// withdrawn lists and a restart until he opens the stop again.
test.each(entries)(
  "a correction of %s that the driver leaves is there when he opens the stop again",
  async (_, enter) => {
    const driver = await workingDriver();
    const { receive, start, stops, link, task } = driver;
    link.isUp = true;
    await receive(holding(1, box(1)));
    await start(1);
    await stops.completeCurrentConsolidatedTask();
    await settle(30_000);
    // Passing the completion through JSON gives plain data such as the office would list, with no
    // tie to the live object that the driver is about to change.
    const Completion = JSON.parse(task(1).Details.Completion.toJSON());
    const list = { ...holding(1, box(1)), StatusAccepted: 1, Completion };
    await receive(list);

    await start(1);
    await enter(driver);
    const { Completion: form, Goods, PackageTransactions } = task(1).Storage.clone();
    await stops.declineCurrentStartedTask();
    await settle(30_000);
    await receive(list);
    expect(stops.byTaskId(1)).toMatchObject({ IsCompleted: true, IsStarted: false });

    // The office doesn't list what is done, and then it does.
    await receive();
    const restarted = await workingDriver(driver.store);
    await restarted.receive(list);
    await restarted.start(1);
    const { Comment, ReferenceOur } = form;
    expect(restarted.stops.Current?.Storage).toMatchObject({ Completion: { Comment, ReferenceOur } });
    expect(restarted.task(1).Goods.Equals(Goods)).toBe(true);
    expect(restarted.task(1).PackageTransactions.Equals(PackageTransactions)).toBe(true);
  },
);

// Opening a completed stop again makes it his in full. The company's completion, which comes later
// and without his reference or goods, must not write over his form, his seven parts or his
// packaging.
test("what he has opened again is his, whatever the office makes of it until he finishes or drops it", async () => {
  const driver = await workingDriver();
  const { receive, start, stops, link, task } = driver;
  link.isUp = true;
  await receive(holding(1, box(1)), { TaskId: 2 });
  await start(1);
  await fillForm(driver);
  stops.Current!.Storage.Completion.ReferenceOur = "mine";
  task(1).Goods.Items[0]!.Parts = 7;
  countPackaging(driver, { TransferIn: 3 });
  await stops.completeCurrentConsolidatedTask();
  await settle(30_000);
  await start(1);
  // To the office it looks open and empty by now.
  const { DateTimeBegin } = task(1).Details.Completion;
  // One second ahead of the clock, and so later than the end that he sent himself. The row can't
  // be mistaken for an echo of his own completion.
  const DateTimeEnd = new Date(Date.now() + 1000).toISOString();
  const Completion = { DateTimeBegin, DateTimeEnd, Name: "by telephone" };
  await receive({ ...holding(1, box(1)), StatusAccepted: 1, Completion }, { TaskId: 2 });
  expect(stops.CurrentStarted).toMatchObject({
    Storage: { Completion: { ...filled.Completion, ReferenceOur: "mine" } },
    Goods: [{ Parts: 7 }],
  });
  expect(task(1).PackageTransactions.Items).toMatchObject([{ PackingId: 4, TransferIn: 3 }]);
  await stops.leaveStopToCompany(1);
  expect(task(1)).toMatchObject({ IsCompleted: true, Storage: { StorageInitState: "Uninitialized" } });
  // Once he leaves task 1 to the company his stop goes on with task 2, and the form that was
  // filled for the stop moves there.
  expect(stops.CurrentStarted).toMatchObject({ TaskId: 2, Storage: { Completion: filled.Completion } });
});

test("the reference of an order is his also while the form that he corrects lies with another one", async () => {
  const { receive, start, stops } = await workingDriver();
  const other = { TaskId: 2, ReferenceOur: "two" };
  await receive({ TaskId: 1, ReferenceOur: "one" }, other);
  await start(1);
  stops.Current!.Storage.Completion.ReferenceOur = "mine";
  await stops.completeCurrentConsolidatedTask();
  // With the order turned round, task 2 is first, so the form that he opens next doesn't belong to
  // task 1 alone. The reference that he wrote for task 1 must still come back with that task when
  // the company closes it and it stands alone.
  await receive(other, { TaskId: 1, ReferenceOur: "one" });
  await start(1);
  await stops.declineCurrentStartedTask();
  // It has never heard of that, and closes the order by hand.
  const Completion = { DateTimeEnd: new Date(Date.now() + 1000).toISOString(), Name: "by telephone" };
  await receive(other, { TaskId: 1, ReferenceOur: "one", Completion });
  await start(1);
  expect(stops.CurrentStarted).toMatchObject({
    TaskId: 1,
    Storage: { Completion: { ReferenceOur: "mine" } },
  });
});

// Here he has entered nothing at all, which elsewhere would let the company's completion win. That
// he opened a completed stop again is enough by itself to keep it.
test("what he has opened again stays his also before he has changed anything", async () => {
  const { receive, start, stops, link } = await workingDriver();
  link.isUp = true;
  await receive({ TaskId: 1 });
  await start(1);
  await stops.completeCurrentConsolidatedTask();
  await settle(30_000);
  await start(1);
  await receive({ TaskId: 1, StatusAccepted: 1, Completion: { DateTimeEnd: new Date().toISOString() } });
  expect(stops.CurrentStarted).toMatchObject({ TaskId: 1, IsStarted: true });
});

// Twice the same empty list, with different results. Before his start has been sent, the office
// can't know that he works there and its silence means nothing. Once it has been sent, a missing
// task is a withdrawn one.
test("what he opens again without a line stays his where the office no longer lists what is completed", async () => {
  const { receive, start, stops, link } = await workingDriver();
  await receive({ TaskId: 1 });
  await start(1);
  await stops.completeCurrentConsolidatedTask();
  await start(1);
  await receive();
  expect(stops.CurrentStarted).toMatchObject({ TaskId: 1, IsStarted: true });
  // Once the office has heard of that, it lists the order or has taken it away.
  link.isUp = true;
  await settle(30_000);
  await receive();
  expect(stops.CurrentStarted).toBeNull();
});

test("a second visit counts for itself: its picture, its scans and its notes", async () => {
  const driver = await workingDriver();
  const { receive, start, stops, link, task } = driver;
  link.isUp = true;
  await receive(holding(1, box(1)));
  await start(1);
  await fillForm(driver);
  Object.assign(task(1).Storage, { ScannedGoodIds: [1], SignedFreightDocuments: ["7"] });
  await stops.completeCurrentConsolidatedTask();
  task(1).HasPicture = true;
  await settle(30_000);
  const Completion = JSON.parse(task(1).Details.Completion.toJSON());
  // The company repeats the completion he sent, so this is still the same visit and his scans,
  // signature and picture stay. The next row has no completion: the office has the stop done
  // again, and all of that must start empty.
  await receive({ ...holding(1, box(1)), StatusAccepted: 1, Completion });
  expect(task(1)).toMatchObject({ HasPicture: true, Storage: { ScannedGoodIds: [1], ZIZUSigned: true } });
  await receive(holding(1, box(1)));
  const visit = { ScannedGoodIds: [], SignedFreightDocuments: [], ZIZUSigned: false, IgnoreMissingScans: "" };
  expect(task(1)).toMatchObject({ IsCompleted: false, HasPicture: false, Storage: visit });
});

test("a parcel that he has added is new to the company until that lists it, also in a correction", async () => {
  const { receive, start, stops, link, session } = await workingDriver();
  await receive(holding(1, box(1)));
  await start(1);
  // The new parcel has no id of the company yet. UpdateState 1 marks it as new in the message, and
  // that mark must survive completing, opening and completing again before anything was sent.
  session.Traces.addColli("new", -1);
  await stops.completeCurrentConsolidatedTask();
  // Before anything of it was sent.
  await start(1);
  // So an earlier version has stored it.
  stops.Current!.Goods[1]!.UpdateState = 0;
  await stops.completeCurrentConsolidatedTask();
  link.isUp = true;
  await settle(30_000);
  // Takes the last of the messages with that state, which is the one that holds the result of both
  // completions.
  const sent = (link.sent as EoQVStorePod[]).findLast(({ TaskStateId }) => TaskStateId === 1800);
  expect(sent?.UpdatedGoods?.Items).toMatchObject([{ GoodId: 1 }, { Barcode: "new", UpdateState: 1 }]);
  await start(1);
  stops.Current!.Goods[1]!.Parts = 7;
  const Completion = { DateTimeEnd: sent?.Completion?.DateTimeEnd };
  // The company now lists the parcel under id 7. It is recognised by its barcode, so his
  // correction to seven parts is kept, no second parcel appears, and the mark for new is gone
  // because the company knows it.
  await receive({ ...holding(1, box(1), box(7, { Barcode: "new", UpdateState: 1 })), Completion });
  expect(stops.Current?.Goods).toMatchObject([{ GoodId: 1 }, { GoodId: 7, Parts: 7, UpdateState: 0 }]);
});

// Task 2 becomes accepted because the stop shares one state. That follows from what the server has
// said itself, so it is no news, and sending it would answer each such list with a message.
test("what the tasks of a stop agree in for the server is not sent", async () => {
  const { receive, task, unsent } = await workingDriver();
  await receive({ TaskId: 1, StatusAccepted: 1 }, { TaskId: 2 });
  expect(task(2).IsAccepted).toBe(true);
  expect(unsent()).toEqual([]);
});

// Open tasks at one address make one stop, but completed ones are joined only when they were done
// in the same visit: 8 o'clock stands alone, the two of 9 o'clock together. Completing task 1
// again must not spread its new times to the other visit.
test("two completed visits to one address stay two, also when one of them is done again", async () => {
  const { receive, start, stops, ids, task, unsent } = await workingDriver();
  await receive({ TaskId: 1, ...doneAt(8) }, { TaskId: 2, ...doneAt(9) }, { TaskId: 3, ...doneAt(9) });
  expect(ids()).toEqual([[1], [2, 3]]);
  expect(unsent()).toEqual([]);
  await start(1);
  await stops.completeCurrentConsolidatedTask();
  expect(task(2).Details.Completion).toMatchObject(doneAt(9).Completion);
});

test("a stop that the driver has accepted stays so when a task comes to stand in front", async () => {
  const { receive, stops, task } = await workingDriver();
  await receive({ TaskId: 1 }, { TaskId: 3, ...otherPlace });
  await stops.acceptConsolidatedTask(1);
  await stops.acceptConsolidatedTask(3);
  // Marks both as sent without using the link, as if the company had heard of the acceptance. Its
  // next list agrees for task 1 and leaves it out for 3, while 5 is new and takes the acceptance
  // over from its stop.
  for (const id of [1, 3]) task(id).RM_StorePod.IsDirty = false;
  await receive({ TaskId: 5 }, { TaskId: 1, StatusAccepted: 1 }, { TaskId: 3, ...otherPlace });
  expect(stops.byTaskId(1)).toMatchObject({ TaskId: 5, IsAccepted: true, IsBusy: true });
});

describe("completing a stop", () => {
  /** He works at a stop of two tasks, and the phone takes its time to find out where that is. */
  async function finishing(...more: object[]) {
    // Two tasks, so that the completion has to reach both, and one with a reference of its own.
    // Completing waits for the position, and found ends that wait, so a test can do something in
    // exactly that gap. Without it the wait lasts until the time allowed for it is over.
    const driver = await workingDriver();
    await driver.receive(holding(1, box(1)), { TaskId: 2, ReferenceOur: "two" }, ...more);
    const started = await driver.start(1);
    // The promise runs its function at once, so found already holds the real resolver when it is
    // returned below. The empty function merely gives the variable a value until then.
    let found: (position: KVOPosition | null) => void = () => {};
    const position = new Promise<KVOPosition | null>((resolve) => {
      found = resolve;
    });
    vi.spyOn(driver.session.Location, "getRecentPosition").mockReturnValue(position);
    return { ...driver, started, found };
  }
  const here = KVOPosition.new({ coords: { latitude: 52, longitude: 4 }, timestamp: Date.UTC(2027, 0, 1) });

  test("tells where and when, then leaves the stop", async () => {
    const { stops, session, task, found } = await finishing({ TaskId: 3, ...otherPlace });
    const told: unknown[] = [];
    stops.OnTaskCompleted.subscribeToEvent(null, (stop) => told.push(["completed", stop.TaskId]));
    stops.OnTaskCancelled.subscribeToEvent(null, (stop) => told.push(["cancelled", stop.TaskId]));
    stops.OnCurrentTaskAssignmentChanged.subscribeToEvent(null, (...args) => told.push(args));
    stops.OnNrOfActiveTasksChanged.subscribeToEvent(null, (...args) => told.push(args));
    const form = stops.Current!.Storage.Completion;
    // This end lies before the begin of the visit and can't be right, so completing has to replace
    // it by the present time.
    Object.assign(form, { DateTimeEnd: "2027-01-01T08:00:00Z", ReferenceOur: "mine" });
    const now = new Date().toISOString().slice(0, 19);
    // Not awaited: it is held up by the position. Meanwhile a second completion is refused and
    // leaving the stops does nothing, so the stop is completed once and never reported as
    // cancelled.
    const completion = stops.completeCurrentConsolidatedTask();
    await expect(stops.completeCurrentConsolidatedTask()).rejects.toThrow("not accepted or started yet");
    await stops.leaveStops();
    // Longer than the second to which now was cut off. If the end were taken when the position is
    // found, and not when he pressed the button, the comparison of the times would fail.
    await settle(1500);
    found(here);
    await completion;
    // The order is fixed: first the completion, while listeners can still see which stop it was,
    // then the change of the current stop, and last the count, which is 1 because task 3 is left.
    expect(told).toEqual([
      ["completed", 1],
      [true, true],
      [1, true],
    ]);
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 0, StartedTaskId: 0 });
    const { DateTimeEnd, Position } = task(2).Details.Completion;
    expect(new Date(DateTimeEnd).toISOString()).toContain(now);
    expect(Position).toMatchObject({ Latitude: 52, Longitude: 4 });
    expect([task(1), task(2)].map(({ Details }) => Details.ReferenceOur)).toEqual(["mine", "two"]);
    await settle(10);
    // The working copy is emptied a moment later in the background, after the goods have gone over
    // to the task itself. Emptying it sooner could lose them.
    expect(task(1).Storage).toMatchObject({ StorageInitState: "Uninitialized", Goods: { Items: [] } });
    expect(task(1).Goods.Items).toHaveLength(1);
  });

  // An end in the future is kept, unlike one before the begin. The position in the form is dropped
  // because the setting of 0 wants none. The empty reference counts for task 1, where he removed
  // it, but must not wipe out that of task 2.
  test("keeps a later end, each task's own reference, and no position where the company wants none", async () => {
    const { stops, session, task } = await finishing();
    session.CompanySettings.Item.PositionOfCompletion = 0;
    // This one he has deleted, and so an earlier version has stored the other.
    task(1).Details.ReferenceOur = "one";
    task(2).Storage.Completion.ReferenceOur = "";
    const end = "2099-01-01T08:00:00+00:00";
    Object.assign(stops.Current!.Storage.Completion, {
      DateTimeEnd: end,
      Position: EoTaskPosition.new(here),
    });
    await stops.completeCurrentConsolidatedTask();
    expect(task(2).Details.Completion).toMatchObject({ DateTimeEnd: end, Position: null });
    expect([task(1), task(2)].map(({ Details }) => Details.ReferenceOur)).toEqual(["", "two"]);
  });

  // There are two ways to complete: stored on the device or confirmed by the company. With a full
  // store and no link neither works, so the call fails, nobody is told, and the stop stays started
  // with its form. With a link the same call succeeds although the store is still full.
  test("counts when the device has stored it or, where that is full, when the company has confirmed it", async () => {
    const { stops, store, found, link } = await finishing();
    found(null);
    await fillForm({ stops } as WorkingDriver);
    const completed = vi.fn();
    stops.OnTaskCompleted.subscribeToEvent(null, completed);
    store.isFull = true;
    await expect(stops.completeCurrentConsolidatedTask()).rejects.toThrow(DeviceFullError);
    await settle(30_000);
    expect(completed).not.toHaveBeenCalled();
    expect(stops.CurrentStarted).toMatchObject({ TaskId: 1, IsStarted: true, Storage: filled });

    link.isUp = true;
    await stops.completeCurrentConsolidatedTask();
    await settle(10);
    // Taken while the store is still full, so this copy knows the stop as started but not as
    // completed. The restart below uses it, whereas the living session goes on and stores the
    // completion as soon as there is room.
    const device = store.copy();
    store.isFull = false;
    await settle(30_000);
    const done = (link.sent as EoQVStorePod[]).filter(
      ({ TaskStateId }) => TaskStateId === StorePodTaskState.Completed,
    );
    expect(done).toMatchObject([{ TaskId: 1 }, { TaskId: 2 }]);
    expect(store.rows(EoTask)).toMatchObject([{ IsCompleted: true }, { IsCompleted: true }]);

    // Turns a message that was sent into the row in which the company would list the task
    // afterwards. The values pass through JSON so that they arrive as plain data.
    const asCompany = ({ TaskId, Completion, UpdatedGoods, ReferenceOur }: EoQVStorePod) => ({
      ...{ TaskId, ReferenceOur, StatusAccepted: 1 },
      ...{ Goods: JSON.parse(UpdatedGoods!.toJSON()), Completion: JSON.parse(Completion!.toJSON()) },
    });
    // The app may end before there is room: what the device has kept from before would open the stop again.
    const restarted = await workingDriver(device);
    restarted.link.isUp = true;
    await settle(60_000);
    // The outdated device must stay silent although it holds a start: sending that would open a
    // stop which the company has closed. The list then brings the completion, and no active stop
    // is left.
    expect(restarted.link.sent).toEqual([]);
    await restarted.receive(...done.map(asCompany));
    expect(restarted.stops.CountActive).toBe(0);
  });

  test("is the last that the company hears of a stop, also where its start was still to be sent", async () => {
    const { session, stops, store, found, link } = await finishing();
    found(null);
    store.failure = new DeviceFullError();
    link.isUp = true;
    const send = vi.mocked(session.Quorva.send);
    // Fetched before it is replaced, because the new function calls it. Looked up later it would
    // be the new function itself, calling itself without end.
    const answer = send.getMockImplementation()!;
    // One order is confirmed late, and the queue looks for work meanwhile.
    send.mockImplementation(async (...message) => {
      const confirmed = await answer(...message);
      // Holds back the confirmation of task 2 for fifteen seconds, while task 1 is already
      // confirmed. In that time the regular sending might still pick up the old start of task 1,
      // and then the company would hear of the start after the completion.
      if ((message[0] as EoQVStorePod).TaskId === 2) await delayMilliseconds(15_000);
      return confirmed as never;
    });
    const completion = stops.completeCurrentConsolidatedTask();
    await settle(60_000);
    await completion;
    const last = (link.sent as EoQVStorePod[]).findLast(({ TaskId }) => TaskId === 1);
    expect(last?.TaskStateId).toBe(StorePodTaskState.Completed);
  });

  test("shows each good once at the next visit, also when the app ended right after it", async () => {
    const { store, stops, session, receive, start } = await workingDriver();
    await receive(holding(1, box(1)));
    await start(1);
    session.Traces.addColli("new", -1);
    stops.OnTaskCompleted.subscribeToEvent(null, () => {
      // Lets the store fail from the moment at which the completion is told, so the tidying up
      // after it never reaches the device. The failure is lifted before the restart, which then
      // finds the task completed but its working copy still there.
      store.failure = new Error("the app has ended");
    });
    await stops.completeCurrentConsolidatedTask();
    await settle(10);
    store.failure = undefined;

    const restarted = await workingDriver(store);
    restarted.link.isUp = true;
    await settle(30_000);
    const { DateTimeEnd } = restarted.task(1).Details.Completion;
    const processed = holding(1, box(1), box(7, { Barcode: "new", UpdateState: 1 }));
    await restarted.receive({ ...processed, StatusAccepted: 1, Completion: { DateTimeEnd } });
    await restarted.start(1);
    // Left marked as new it would be added once more.
    expect(restarted.stops.Current?.Goods).toMatchObject([{ GoodId: 1 }, { GoodId: 7, UpdateState: 0 }]);
  });

  // The copy is made right after completing, before the background work has run. A begin that
  // stayed in the working copy would make task 1 look started as soon as the office has it done
  // again.
  test("leaves no begin for the next visit, also when the app ended right after it", async () => {
    const first = await workingDriver();
    const other = { TaskId: 3, ...otherPlace };
    await first.receive({ TaskId: 1 }, other);
    await first.start(1);
    await first.stops.completeCurrentConsolidatedTask();

    const { receive, start, task, link } = await workingDriver(first.store.copy());
    link.isUp = true;
    await settle(30_000);
    const Completion = JSON.parse(task(1).Details.Completion.toJSON());
    await receive({ TaskId: 1, StatusAccepted: 1, Completion }, other);
    await start(3);
    // The office has it done again: for a moment at the stop where he works, then elsewhere.
    await receive({ TaskId: 1, ...otherPlace }, other);
    expect(task(1).IsStarted).toBe(true);
    await receive({ TaskId: 1 }, other);
    expect(task(1)).toMatchObject({ IsStarted: false, Details: { Completion: { DateTimeBegin: "" } } });
  });

  test("concerns the tasks that it had, whatever the office changes in this moment", async () => {
    const { stops, receive, task, found, ids, started } = await finishing();
    Object.assign(started.Storage.Completion, { Name: "Ann" });
    const completion = stops.completeCurrentConsolidatedTask();
    // While the completion waits, the office adds 5 and 6 at the address and withdraws 2. The stop
    // being completed takes in neither of them, so 1 stands alone between two new stops and they
    // are not marked as done by him.
    await receive({ TaskId: 5 }, holding(1, box(1)), { TaskId: 6 });
    expect(ids()).toEqual([[5], [1], [6]]);
    found(null);
    await completion;
    expect(stops.Items.map((stop) => stop.IsCompleted)).toEqual([false, true, false]);
    expect(task(5).IsStarted).toBe(false);
    // Withdrawn, but done: the office has to hear of it.
    expect(task(2)).toMatchObject({ IsCompleted: true, Details: { Completion: { Name: "Ann" } } });
    // Task 2 is no longer listed, but he did it. It has to get the completion like task 1 and wait
    // to be sent, or the office would believe that nobody was there.
    expect(task(2).RM_StorePod.IsDirty).toBe(true);
  });

  test("leaves alone what the driver enters when he starts the stop again at once", async () => {
    const { stops, session, start, found, task } = await finishing();
    found(null);
    let stored = () => {};
    const slowStore = new Promise<void>((resolve) => {
      stored = resolve;
    });
    // Holds back just the first storing. The completion returns without waiting for it, so he can
    // start the stop again while the tidying up of the first visit is still to come. When that
    // runs it must see that the working copy is a new one and leave it alone.
    vi.spyOn(session.Tasks, "persistAndSendToQuorva").mockReturnValueOnce(slowStore);
    await stops.completeCurrentConsolidatedTask();
    await start(1);
    stops.Current!.Storage.Completion.Name = "Ann";
    stored();
    await settle(10);
    expect(task(1).Storage).toMatchObject({ StorageInitState: "FirstTask", Completion: { Name: "Ann" } });
    expect(task(1).Goods.Items).toHaveLength(1);
  });

  // Completing ends by leaving the stop, but only if he is still there. He has started 3 during
  // the wait, so his record must keep 3 and no change of the current stop may be told.
  test("doesn't take him away from the stop that he has started meanwhile", async () => {
    const { stops, session, start, found } = await finishing({ TaskId: 3, ...otherPlace });
    const completion = stops.completeCurrentConsolidatedTask();
    await start(3);
    // It would close his questions there and scroll the page.
    const turned = vi.fn();
    stops.OnCurrentTaskAssignmentChanged.subscribeToEvent(null, turned);
    found(null);
    await completion;
    expect(turned).not.toHaveBeenCalled();
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 3, StartedTaskId: 3 });
  });

  // Task 4 was started and taken back, 3 is the break that runs. Ending breaks must not queue
  // behind the completion that waits for the position, and of two calls at once only the first may
  // end 3, so the second gives an empty list.
  test("keeps no break from ending as soon as the driver drives, though the phone still looks for the stop's place", async () => {
    const { stops, receive, start, found, task } = await finishing();
    const rests = [3, 4].map((TaskId) => ({ TaskId, TaskTypeIdEx: TaskTypesIdEx.rest }));
    await receive(holding(1, box(1)), { TaskId: 2 }, ...rests);
    await start(4);
    await stops.declineCurrentStartedTask();
    await start(3);
    stops.Current = stops.byTaskId(1);
    const completion = stops.completeCurrentConsolidatedTask();
    const drivesAt = new Date(2027, 2, 1, 13).getTime();
    const ended = [stops.endBreaks(drivesAt), stops.endBreaks(drivesAt)];
    await settle(5000);
    found(null);
    await completion;
    expect((await Promise.all(ended)).map((rests) => rests.map(({ TaskId }) => TaskId))).toEqual([[3], []]);
    expect([1, 2, 3, 4].map((id) => task(id).IsCompleted)).toEqual([true, true, true, false]);
    // The end is the moment passed in, an hour after the start of the test, although the clock has
    // moved just some seconds. The end of a break is when he drove off, not when the app dealt
    // with it.
    expect(Date.parse(task(3).Details.Completion.DateTimeEnd)).toBe(drivesAt);
  });

  // Found is never called here, so the position doesn't come. The logoff and the completion have
  // to end all the same, leave nothing running, and store both tasks as completed and still to be
  // sent for the next session.
  test("isn't held up by a logoff, nor lost with it", async () => {
    const { stops, session, store } = await finishing();
    const leftovers = watchLeftovers(session);
    const completion = stops.completeCurrentConsolidatedTask();
    await Promise.all([session.stop(), settle(5000), completion]);
    expect(leftovers()).toEqual([]);
    const again = await workingDriver(store);
    expect(again.unsent()).toEqual([1, 2]);
    expect(again.task(1).IsCompleted).toBe(true);
  });

  test("drops packaging that the company no longer has, and refuses a list with a hole", async () => {
    const { stops, session, task, found } = await finishing();
    found(null);
    Object.assign(session.Packing.Item, {
      Sequence: 1,
      PackingList: [EoPacking.new({ Id: 4, Amount: 0, Name: "XL" })],
    });
    const { PackageTransactions, Goods } = task(1).Storage;
    PackageTransactions.Items = [4, 5].map((id) =>
      EoTaskPackageTransaction.new({ TransferIn: 1, TransferOut: 0, PackingId: id }),
    );
    // A hole can't be sent, so completing is refused before anything changes, and the stop stays
    // started. The message counts from zero: the good of box(1) is #0 and the hole behind it #1.
    // Once it is removed the same call succeeds, and packing 5, which the list of the company
    // lacks, is left out.
    Goods.Items.push(null as never);
    await expect(stops.completeCurrentConsolidatedTask()).rejects.toThrow("Task #1.Good #1 is unassigned!");
    expect(stops.Current?.IsStarted).toBe(true);
    Goods.Items.pop();
    await stops.completeCurrentConsolidatedTask();
    expect(task(1).Details.PackageTransactions.Items).toMatchObject([{ PackingId: 4 }]);
  });

  // The stop is made current without start, so this device has no form for it. Completing must
  // then leave the name, the reference and the goods as the server gave them, and not put an empty
  // form over them.
  test("a stop that was started elsewhere keeps what the server has of it", async () => {
    const { stops, session, task, receive } = await workingDriver();
    const Completion = { DateTimeBegin: doneAt(8).Completion.DateTimeBegin, Name: "Bob" };
    await receive({ ...holding(1, box(1)), StatusAccepted: 1, ReferenceOur: "one", Completion });
    session.User.setCurrentTaskId(1);
    await stops.completeCurrentConsolidatedTask();
    expect(task(1).Details).toMatchObject({ ReferenceOur: "one", Completion: { Name: "Bob" } });
    expect(task(1).Details.Goods.Items).toHaveLength(1);
  });

  // Both tasks have negative ids and so exist on the device alone. Completing them gives the
  // company no message, but the ride has to remember it, and the rows must be stored as completed.
  test("the scanning at the depot is remembered for its ride and stays on the device", async () => {
    const { stops, session, receive, start, unsent } = await workingDriver();
    const remember = vi.spyOn(session.Rides, "setDepotLoadScanningFinishedForRideId");
    await receive({ TaskId: -1, TaskTypeIdEx: 100, RideId: 8 }, { TaskId: -2, TaskTypeIdEx: 100, RideId: 8 });
    await start(-2);
    await stops.completeCurrentConsolidatedTask();
    expect(remember).toHaveBeenCalledWith(8);
    expect(unsent()).toEqual([]);
    await settle(10);
    expect(
      (await session.DataStore.getRawAll("EoTask")).every((row) => "IsCompleted" in row && row.IsCompleted),
    ).toBe(true);
  });
});

describe("the steps of a stop", () => {
  // Starting by task 2 concerns the whole stop, so the events carry its id 1 and both tasks wait
  // to be sent. There are two calls, one for the acceptance and one for the start, told apart by
  // the second argument.
  test("accepting and starting is told once and changes nothing when it is repeated", async () => {
    const { stops, receive, start, task, unsent } = await workingDriver();
    await receive({ TaskId: 1 }, { TaskId: 2 });
    const told = vi.fn();
    stops.OnTaskAccepted.subscribeToEvent(null, (stop, wasStarted) => told(stop.TaskId, wasStarted));
    await start(2);
    expect(unsent()).toEqual([1, 2]);
    const { DateTimeBegin } = task(1).Details.Completion;
    await settle(5000);
    // Marks task 1 as sent, so that a repeated start which changed anything would make it wait
    // again. It doesn't, and just task 2 is left; begin and number of acceptances stay as well.
    task(1).RM_StorePod.IsDirty = false;
    await start(1);
    expect(told.mock.calls).toEqual([
      [1, false],
      [1, true],
    ]);
    expect(unsent()).toEqual([2]);
    expect(task(1)).toMatchObject({
      AcceptCount: 2,
      Details: { StatusAccepted: 1, Completion: { DateTimeBegin } },
    });
  });

  test("a new start time moves an end that was chosen before", async () => {
    const { stops, receive, start, task } = await workingDriver();
    await receive({ TaskId: 1 });
    await start(1);
    const { DateTimeBegin } = task(1).Details.Completion;
    // The end is put on the old begin. When the start is renewed a minute later this end would lie
    // before it, so it has to move along, in the form and in the task. The begins are texts of one
    // format and can be compared as such.
    task(1).Storage.Completion.DateTimeEnd = DateTimeBegin;
    await settle(60_000);
    await stops.startCurrentConsolidatedTask(true);
    const { Completion } = task(1).Storage;
    expect(Completion.DateTimeBegin > DateTimeBegin).toBe(true);
    expect(Completion.DateTimeEnd).toBe(Completion.DateTimeBegin);
    expect(task(1).Details.Completion).toMatchObject({ DateTimeEnd: Completion.DateTimeBegin });
  });

  test("a start that is taken back leaves the stop current and its form filled", async () => {
    const driver = await workingDriver();
    const { stops, receive, start, task, session } = driver;
    await receive({ TaskId: 1 });
    const stop = await start(1);
    await fillForm(driver);
    const cancelled = vi.fn();
    stops.OnTaskCancelled.subscribeToEvent(null, cancelled);
    await stops.declineCurrentStartedTask();
    // The second call finds nothing started and must not report a cancellation again. The stop
    // stays accepted and current, and its form waits for the next start.
    await stops.declineStartedTaskWithId(1);
    expect(cancelled).toHaveBeenCalledTimes(1);
    expect(task(1)).toMatchObject({ IsAccepted: true, IsBusy: true, IsStarted: false });
    expect(stops.Current).toBe(stop);
    expect(session.User.Item).toMatchObject({ CurrentTaskId: 1, StartedTaskId: 0 });
    await start(1);
    expect(stops.Current?.Storage).toMatchObject(filled);

    // The next driver hears nothing of it.
    const leaving = stops.declineCurrentStartedTask();
    session.State = sessionIn("working");
    await leaving;
    expect(cancelled).toHaveBeenCalledTimes(1);
  });

  test("whoever leaves his stops takes a break along, unless he leaves that too", async () => {
    const { stops, receive, start } = await workingDriver();
    const rests = [3, 4].map((TaskId) => ({ TaskId, TaskTypeIdEx: TaskTypesIdEx.rest }));
    await receive({ TaskId: 1 }, { TaskId: 2, ...otherPlace }, ...rests);
    for (const id of [1, 2, 3, 4]) await start(id);
    const started = () => stops.Items.filter((stop) => stop.IsStarted).map((stop) => stop.TaskId);
    // The stop that is passed stays started and the breaks stay too, so only 1 is left. Without a
    // stop 2 goes as well. With true as second argument the break that is current, 4, is left too,
    // while 3 runs on.
    await stops.leaveStops(stops.byTaskId(2));
    expect(started()).toEqual([2, 3, 4]);
    await stops.leaveStops();
    expect(started()).toEqual([3, 4]);
    await stops.leaveStops(null, true);
    expect(started()).toEqual([3]);

    // Driving ends a rest that had begun by then, and no work.
    await start(1);
    // One second ago task 1 had not been started and the break was not yet over, but neither may
    // end: nothing may be closed by a moment before it began. With the present moment the break
    // ends and the work at task 1 goes on.
    expect(await stops.endBreaks(Date.now() - 1000)).toEqual([]);
    await stops.endBreaks(Date.now());
    expect(started()).toEqual([1]);
  });

  // Every kind of task is made to belong to activity 40, so 40 is his own work here. Another
  // activity, or none, ends the start, but only if it began after he started: news of a minute
  // earlier must not undo it.
  test.each([41, noActivity])(
    "another activity (%i) ends the work on a stop, its own doesn't",
    async (other) => {
      const { stops, session, receive, start } = await workingDriver();
      await receive({ TaskId: 1, TaskTypeIdEx: 2 });
      await start(1);
      vi.spyOn(session.TaskTypes, "LookupActivityIdByTaskTypeIdEx").mockReturnValue(40);
      const turnTo = (activityId: number, moment = Date.now()) =>
        session.ActivityEngine.OnCurrentActivityChanged.triggerEvent(activityId, false, moment, -1, false, 0);
      turnTo(40);
      const beforeHisStart = Date.now() - 60_000;
      turnTo(other, beforeHisStart);
      expect(stops.Current?.IsStarted).toBe(true);
      turnTo(other);
      expect(stops.Current?.IsStarted).toBe(false);
    },
  );

  // The conditions are checked in turn, each with its own message that the driver gets to see.
  // Afterwards stop 2 is still accepted and not started, so a refusal leaves nothing half done.
  test("each says why it is refused, and changes nothing", async () => {
    const { stops, session, receive } = await workingDriver();
    await receive({ TaskId: 1 }, { TaskId: 2, ...otherPlace });
    await expect(stops.acceptConsolidatedTask(9)).rejects.toThrow("Consolidated task #9 is not found");
    await expect(stops.startCurrentConsolidatedTask(false)).rejects.toThrow("Task is not accepted yet");
    await stops.acceptConsolidatedTask(2);
    await expect(stops.completeCurrentConsolidatedTask()).rejects.toThrow(
      "Task is not accepted or started yet",
    );
    // Stop 1 stands before 2 and is open, so with a fixed order 2 has to wait although it is
    // accepted.
    session.CompanySettings.Item.MandatoryTaskOrder = true;
    const outOfOrder = "Task #2 can not be started due to a mandatory task order";
    await expect(stops.startCurrentConsolidatedTask(false)).rejects.toThrow(outOfOrder);
    session.State.OperationMode = SessionOperationMode.ReviewOnlyUserChoice;
    const reviewOnly = "Can not accept task when in view planning only mode";
    await expect(stops.acceptConsolidatedTask(1)).rejects.toThrow(reviewOnly);
    session.State = sessionIn("none");
    await expect(stops.startCurrentConsolidatedTask(false)).rejects.toThrow("No session active");
    expect(stops.byTaskId(2)).toMatchObject({ IsAccepted: true, IsStarted: false });
  });

  test("which stop may be started", async () => {
    const { stops, session, receive } = await workingDriver();
    const settings = session.CompanySettings.Item;
    const accepted = { StatusAccepted: 1, RideId: 8 };
    const old = { Requested: { DateTimeEnd: "2027-01-01T08:00:00Z" } };
    await receive(
      { TaskId: 1, ...accepted, ...doneAt(8) },
      { TaskId: -2, ...accepted, TaskTypeIdEx: 100, ...old },
      { TaskId: 3, ...accepted, TaskTypeId: 1 },
      { TaskId: 4, RideId: 8 },
      { TaskId: 5, StatusAccepted: 1, RideId: 9 },
      { TaskId: 6, StatusAccepted: 1 },
    );
    // Id 99 is in no list and shows that an unknown stop can't be started. Task 4 isn't accepted
    // and appears only when that check is left out.
    const startable = (noAcceptanceCheck?: boolean) =>
      [1, -2, 3, 4, 5, 6, 99].filter((id) => stops.canStartConsolidatedTask(id, noAcceptanceCheck));
    expect(startable()).toEqual([1, -2, 3, 5, 6]);
    expect(startable(true)).toEqual([1, -2, 3, 4, 5, 6]);
    // With scanning at the depot switched on, task 3 has to wait for the open scanning of its ride
    // 8. Tasks 5 and 6 are outside that ride and stay startable, and so does 1, which is
    // completed.
    settings.EnableTraceTypeDepotLoad = true;
    expect(startable()).toEqual([1, 5, 6]);
    await stops.acceptConsolidatedTask(3);
    const unscanned = "Task #3 can not be started due to unfinished depot load scanning";
    await expect(stops.startCurrentConsolidatedTask(false)).rejects.toThrow(unscanned);
    settings.EnableTraceTypeDepotLoad = false;
    settings.MandatoryTaskOrder = true;
    expect(startable()).toEqual([1, -2, 5]);
    // What he has missed of another ride than his holds him up no longer.
    vi.spyOn(session.Rides, "currentRideId", "get").mockReturnValue(9);
    expect(startable()).toEqual([1, 3, 5]);
    await stops.startCurrentConsolidatedTask(false);
    // What is done can be corrected at any time, until he logs off.
    await stops.acceptConsolidatedTask(1);
    await stops.startCurrentConsolidatedTask(false);
    session.State = sessionIn("loggingOff");
    expect(startable()).toEqual([]);
  });
});

// Once he has delivered something of ride 8 he is on the road, and scanning that is added then
// must not hold him up. A delivery of ride 9 says nothing about ride 8, nor does one that the
// office closed by hand, so in those cases the scanning still counts.
test.each([
  ["the driver has delivered something of the ride", 8, false, false],
  ["he has delivered something of another ride", 9, false, true],
  ["the office has completed a delivery", 8, true, true],
])("once %s, scanning that is added for the ride holds it up: %s", async (_, RideId, isByOthers, holdsUp) => {
  const { stops, session, receive, task } = await workingDriver();
  session.CompanySettings.Item.EnableTraceTypeDepotLoad = true;
  await receive(
    { TaskId: 1, TaskTypeId: 2, RideId, ...doneAt(8) },
    { TaskId: -2, RideId: 8, TaskTypeIdEx: 100 },
  );
  task(1).IsCompletedByOthers = isByOthers;
  expect(stops.hasUnfinishedDepotLoadScanning(8)).toBe(holdsUp);
});

test.each([true, false])(
  "scanning added on the road holds up no stop of the ride (order %s)",
  async (isOrderGiven) => {
    const { stops, session, receive, start, ids } = await workingDriver();
    const settings = { EnableTraceTypeDepotLoad: true, MandatoryTaskOrder: isOrderGiven };
    Object.assign(session.CompanySettings.Item, settings);
    const ofRide = { StatusAccepted: 1, RideId: 8 };
    const scanning = (TaskId: number) => ({ TaskId, ...ofRide, TaskTypeIdEx: 100 });
    const delivery = (TaskId: number) => ({ TaskId, ...ofRide, TaskTypeId: 2, ...otherPlace });
    await receive(scanning(-12), scanning(-11), delivery(11), delivery(12));
    // Before anything is scanned the scanning comes first and the delivery has to wait. That is
    // what changes below, once a first scanning is completed.
    expect([-12, 11].map((id) => stops.isFirstUncompletedTask(stops.byTaskId(id)!, true))).toEqual([
      true,
      false,
    ]);
    await start(-12);
    await stops.completeCurrentConsolidatedTask();
    // Two new scannings, -13 and -10, appear around those that are done. They stand as stops of
    // their own, and delivery 11 can be started although they are open, with a fixed order as well
    // as without.
    await receive(scanning(-13), scanning(-12), scanning(-11), scanning(-10), delivery(11), delivery(12));
    expect(ids().slice(0, 3)).toEqual([[-13], [-12, -11], [-10]]);
    await start(11);
    await stops.declineCurrentStartedTask();
    // He has time to scan it after all.
    await start(-10);
    expect(stops.Current).toMatchObject({ TaskId: -10, IsStarted: true });
  },
);

test("the next and the previous stop that is left to do", async () => {
  const { stops, receive, session } = await workingDriver();
  const Requested = { DateTimeEnd: new Date(Date.now() + 60_000).toISOString() };
  const Planned = { DateTimeBegin: "2099-01-01T08:00:00Z" };
  await receive(
    { TaskId: 1, TaskTypeId: 1, Planned },
    { TaskId: 2, ...doneAt(8) },
    { TaskId: 3, TaskTypeId: 1, Planned, Requested },
    { TaskId: 4, TaskTypeId: 2, Planned },
  );
  const next = (id: number, skipOld = false) =>
    stops.getNextUncompletedTask(stops.byTaskId(id), skipOld)?.TaskId;
  // From 1 the completed 2 is skipped, which gives 3. Behind 4 there is nothing, and an unknown
  // stop has no next one.
  expect([next(1), next(4), next(99)]).toEqual([3, undefined, undefined]);
  expect(stops.getPreviousUncompletedTask(stops.byTaskId(3), false)?.TaskId).toBe(1);
  expect(stops.getPreviousUncompletedTask(stops.byTaskId(1), false)).toBeNull();
  // The requested end of 3 lies one minute ahead, so after this it is over and 3 is passed over
  // for 4. Allowing one minute of delay in the settings brings it back.
  await settle(60_000);
  expect(next(1, true)).toBe(4);
  session.CompanySettings.Item.HideTasksInMinutes = 1;
  expect(next(1, true)).toBe(3);
  expect(stops.HasUncompletedTask(480)).toBe(false);
  await receive({ TaskId: 1, TaskTypeId: 1 });
  expect(stops.HasUncompletedTask(480)).toBe(true);
});

// Being late hides a stop only if it belongs to another ride than his. Ride 8 is his because it
// still has a stop to come, so 3 and 4 stay although they are late, while those of yesterday and
// the late one of ride 9 are hidden.
test("a late driver goes on with his ride in its order; what else he has missed is passed over", async () => {
  const { stops, receive, session, start } = await workingDriver();
  const until = (hours: number) => ({
    StatusAccepted: 1,
    Requested: { DateTimeEnd: new Date(Date.now() + hours * hourMs).toISOString() },
  });
  const yesterday = { RideId: 7, ...until(-24) };
  const today = (hours: number) => ({ RideId: 8, ...until(hours) });
  await receive(
    { TaskId: 1, TaskTypeId: 1, ...yesterday },
    { TaskId: 2, TaskTypeId: 2, ...yesterday },
    { TaskId: 3, TaskTypeId: 1, ...today(-2) },
    { TaskId: 4, TaskTypeId: 2, ...today(-1) },
    { TaskId: 5, TaskTypeId: 1, ...today(1) },
    { TaskId: 6, TaskTypeId: 2, RideId: 9, ...until(-1) },
  );
  const open = () =>
    stops.Items.filter((stop) => !stops.taskIsCompleted(stop, true)).map((stop) => stop.TaskId);
  expect(open()).toEqual([3, 4, 5]);
  session.CompanySettings.Item.MandatoryTaskOrder = true;
  expect([3, 4, 5].map((id) => stops.canStartConsolidatedTask(id))).toEqual([true, false, false]);
  expect(stops.getNextUncompletedTask(stops.byTaskId(3), true)?.TaskId).toBe(4);
  vi.spyOn(session.Rides, "currentRideId", "get").mockReturnValue(9);
  // With ride 9 as his, the late stops of ride 8 drop out and the late 6 comes in; 5 stays because
  // it isn't late. Starting 1 afterwards brings it back, since a stop that is started is open
  // however old it is.
  expect(open()).toEqual([5, 6]);
  session.CompanySettings.Item.MandatoryTaskOrder = false;
  await start(1);
  expect(open()).toEqual([1, 5, 6]);
});

// The requested end is the date that stands for none, so it must not be read as long past. The
// planned end is used instead: ride 7 ended a day ago and ride 8 ends in an hour.
test("today's ride is due, and not what is left of yesterday's, also where the office only plans its times", async () => {
  const { stops, receive } = await workingDriver();
  const Requested = { DateTimeEnd: unsetDate };
  const until = (hours: number) => ({ DateTimeEnd: new Date(Date.now() + hours * hourMs).toISOString() });
  await receive(
    { TaskId: 1, RideId: 7, Requested, Planned: until(-24) },
    { TaskId: 2, RideId: 8, Requested, Planned: until(1) },
  );
  expect(stops.dueRideId).toBe(8);
});

test("everybody hears of other stops, and of several changes in a row only once", async () => {
  const { stops, session, receive, start, task } = await workingDriver();
  await receive({ TaskId: 1 }, { TaskId: 2 });
  await start(1);
  await settle(5000);
  const [list, stored, count] = [vi.fn(), vi.fn(), vi.fn()];
  stops.OnTasksChanged.subscribeToEvent(null, (items, received) => list(items.length, received));
  stops.OnConsolidatedTaskPersistCalled.subscribeToEvent(null, (stop) => stored(stop.TaskId));
  stops.OnNrOfActiveTasksChanged.subscribeToEvent(null, count);
  const { Item, OnCompanySettingChanged } = session.CompanySettings;
  // The value is set before the event, since the stops are made again from the settings as they
  // are then. Two tasks at one address become two stops, so the count goes from 1 to 2. Both
  // settings together cause one message about the list.
  Item.ConsolidateTasks = false;
  OnCompanySettingChanged.triggerEvent(Item, "ConsolidateTasks", true, false);
  OnCompanySettingChanged.triggerEvent(Item, "HideTasksInMinutes", 0, 1);
  await settle(5000);
  expect(list.mock.calls).toEqual([[2, false]]);
  expect(count.mock.calls).toEqual([[2, false]]);

  await receive({ TaskId: 1 }, { TaskId: 3 });
  await receive({ TaskId: 1 });
  await settle(5000);
  // Each list is told at once, with true for received. The repeat after one second is put off
  // again by the second list, so it comes a single time, with false and the one stop that is left.
  expect(list.mock.calls.slice(1)).toEqual([
    [2, true],
    [1, true],
    [1, false],
  ]);
  stored.mockClear();
  // The second storing follows within 50 milliseconds, before the first has been told. Listeners
  // hear of both together, once, under the id of the stop.
  void task(1).persist();
  await settle(50);
  void task(1).persist();
  await settle(200);
  expect(stored.mock.calls).toEqual([[1]]);
});
