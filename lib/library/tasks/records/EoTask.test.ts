/*
 * Checks how a task keeps the driver's entries, which goods it shows, how long a sent completion
 * counts as pending and which tasks may share a stop. Tasks are built by one helper that puts
 * server values into `Details` and the driver's progress on the task itself. The tests then read
 * the getters that combine both. Only the pending test replaces the clock, and the real one is put
 * back after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { taskListAnswer } from "../../../testing/fakeTasksSession";
import { EoTask } from "./EoTask";
import { EoTaskPackageTransaction } from "./EoTaskPackageTransaction";
import { EoTaskSettings } from "./EoTaskSettings";

function task(details: object = {}, state: object = {}): EoTask {
  const made = new EoTask();
  made.Details.Settings = new EoTaskSettings();
  made.Details.assign(taskListAnswer([details]).Tasks.Items[0]);
  return Object.assign(made, state);
}

afterEach(() => {
  vi.useRealTimers();
});

test("everything the driver entered survives a restart", () => {
  const worked = task({ TaskId: 5, Goods: { Items: [{ GoodId: 1 }] } }, { IsStarted: true });
  // Any value but "Uninitialized" will do: together with `IsStarted` it makes `Goods` return the
  // working copy, on which the last expectation relies.
  worked.Storage.StorageInitState = "FirstTask";
  worked.Storage.Completion.Name = "Ann";
  worked.Storage.Goods.assign(worked.Details.Goods);
  worked.Storage.ScannedGoodIds.push(1);
  worked.Storage.PackageTransactions.Items.push(
    EoTaskPackageTransaction.new({ TransferIn: 2, TransferOut: 0, PackingId: 4 }),
  );
  worked.RM_StorePod.IsDirty = true;
  const restored = worked.clone();
  expect(restored.toJSON()).toBe(worked.toJSON());
  expect(restored.TaskId).toBe(5);
  // The message holds a reference to its task, so a copy's message must point to the copy, not to
  // the task it was cloned from.
  expect(restored.RM_StorePod.Item).toBe(restored);
  expect(restored.Goods).toBe(restored.Storage.Goods);
});

test("a task shows the driver's goods only while he works on them", () => {
  const shown = task();
  // Each call assigns to the same task, so states add up: the call with `{}` still has `IsStarted`
  // from the one before.
  const shows = (state: Partial<EoTask>) =>
    Object.assign(shown, state).Goods === shown.Storage.Goods ? "his" : "theirs";
  expect(shows({ IsStarted: true })).toBe("theirs");
  shown.Storage.StorageInitState = "SubTask";
  expect(shows({})).toBe("his");
  expect(shows({ IsCompleted: true })).toBe("theirs");
  expect(shows({ IsStarted: false, IsCompleted: false })).toBe("theirs");
});

test("a completion that the server doesn't show counts as on its way for an hour", () => {
  // The start must not be 0, since a moment of 0 stands for nothing sent.
  vi.useFakeTimers({ now: 1_000_000_000 });
  const sent = task({}, { MomentSendTaskCompletion: Date.now() });
  vi.advanceTimersByTime(60 * 60_000);
  expect(sent.hasSendTaskCompletionButNotProcessedYet()).toBe(true);
  // The limit itself still counts: 3,600,000 ms is not more than an hour, 3,600,001 ms is.
  vi.advanceTimersByTime(1);
  expect(sent.hasSendTaskCompletionButNotProcessedYet()).toBe(false);
});

test("the state text tells how far a task is", () => {
  expect(task().TaskStateString).toBe("");
  const times = { DateTimeBegin: "1970-01-01T00:00:01Z", DateTimeEnd: "1970-01-01T00:00:02Z" };
  const state = { IsAccepted: true, IsBusy: true, IsStarted: true, IsCompleted: true };
  // Four flags give "ABSC", then the valid dates follow in milliseconds: one second is B1000, two
  // are E2000. The first B means busy, the second begin.
  expect(task({ Completion: times }, state).TaskStateString).toBe("ABSCB1000E2000");
});

test("a good's packaging is summed by packing, without what comes and goes evenly", () => {
  const Items = [
    { PackingId: 9, TransferIn: 3 },
    { PackingId: 4, TransferIn: 1, TransferOut: 2 },
    { PackingId: 4, TransferIn: 3 },
    { PackingId: 5, TransferIn: 1, TransferOut: 1 },
  ];
  // Packing 4 adds up to 1 + 3 = 4 in and 2 out, packing 5 cancels out at 1 and 1, and the result
  // is ordered by packing although 9 comes first.
  const loaded = task({ Goods: { Items: [{ GoodId: 1, PackageTransactions: { Items } }] } });
  expect(loaded.getSummedGoodLevelPackageTransactionsByGoodId(1)).toEqual([
    { packingId: 4, in: 4, out: 2 },
    { packingId: 9, in: 3, out: 0 },
  ]);
  expect(loaded.getSummedGoodLevelPackageTransactionsByGoodId(2)).toEqual([]);
});

const address = { Name: "Shop", Street: "Lane 1", City: "Hill", Contact: "Ann" };

test.each<[string, object, object, string, boolean]>([
  ["the same recipient", {}, {}, "", true],
  ["another region", { Address: { ...address, Region: "North" } }, {}, "", false],
  ["another contact", { Address: { ...address, Contact: "Bob" } }, {}, "", true],
  ["another contact that counts", { Address: { ...address, Contact: "Bob" } }, {}, " ContactName", false],
  [
    "another name that doesn't count",
    { Address: { ...address, Name: "Bar" } },
    {},
    "address, constructor",
    true,
  ],
  ["another client", { Client: { Name: "Bob" } }, {}, "address,clientname", false],
  ["nothing to compare", { Address: { City: "Dale" } }, {}, ",", true],
  ["another ride", { RideId: 2 }, {}, ",", false],
  ["another type", { TaskTypeId: 2 }, {}, ",", false],
  ["another extended type", { TaskTypeIdEx: 0 }, {}, ",", false],
  ["other settings", { Settings: { MandatoryFillPopOrPod: 1 } }, {}, ",", false],
  ["another user", {}, { UserId: 8 }, ",", false],
  ["another completion state", {}, { IsCompleted: true }, ",", false],
  ["a withdrawn task", {}, { IsDeleted: true }, ",", false],
])("a stop takes in a task with %s or not", (_case, details, state, fieldList, joins) => {
  // `details` replaces the whole `Address`, so the Dale case has neither name nor street. Both
  // directions are asked because the answer must not depend on which task comes first.
  const first = task({ Address: address });
  const second = task({ Address: address, ...details }, state);
  expect(first.canConsolidateWithTask(second, fieldList)).toBe(joins);
  expect(second.canConsolidateWithTask(first, fieldList)).toBe(joins);
});

test.each([{ TaskTypeIdEx: 9 }, { TaskTypeIdEx: 10 }, { TaskTypeId: 9 }])(
  "a break (%j) stays alone",
  (details) => {
    // Two equal tasks would otherwise join. The last case has its 9 in `TaskTypeId`, which counts
    // only when `TaskTypeIdEx` is null or 0.
    expect(task(details).canConsolidateWithTask(task(details), "")).toBe(false);
  },
);
