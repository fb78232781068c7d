/*
 * Plays answers of the office against tasks in a known state and checks both the result of
 * mergeTasks and the tasks themselves, which it changes in place. Two deliveries are merged into
 * an empty list before each test, so first and second are the very objects that later merges
 * alter. The helpers for starting and completing write straight into a task's fields, as the
 * driver's work would leave them. Many tests merge several times, and there each answer builds on
 * what the one before left behind.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { make } from "../../../helpers/make";
import { taskListAnswer } from "../../../testing/fakeTasksSession";
import { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import type { EoTask } from "../records/EoTask";
import { EoTaskGoodUpdateState } from "../records/EoTaskGood";
import { EoTaskPackageTransaction } from "../records/EoTaskPackageTransaction";
import { type MergeRules, mergeTasks } from "./mergeTasks";

const rules: MergeRules = {
  companyId: 3,
  userId: 7,
  operatorId: 70,
  companySettings: new EoCompanySettings(),
};
const merge = (tasks: EoTask[], received: object[], other: Partial<MergeRules> = {}) =>
  mergeTasks(tasks, taskListAnswer(received), { ...rules, ...other });

const good = (GoodId: number, values: object = {}) => ({ GoodId, Parts: 1, Weight: 10, ...values });
/**
 * Given values replace a whole key: passing Goods drops both default goods instead of adding to
 * them. Task 1 has goods 10 and 11, task 2 has 20 and 21.
 */
const delivery = (TaskId: number, values: object = {}) => ({
  TaskId,
  TaskTypeId: 2,
  StatusAccepted: 1,
  Goods: { Items: [good(TaskId * 10), good(TaskId * 10 + 1)] },
  PackageTransactions: { Items: [{ PackingId: 4, TransferOut: 2 }] },
  ...values,
});

/** What starting a stop does to its first task. */
function start(task: EoTask, begin = "2027-03-01T08:00:00+01:00") {
  Object.assign(task, { IsAccepted: true, IsBusy: true, IsStarted: true, MomentSendTaskStarted: Date.now() });
  // Goes into the server's copy first, because the next line copies that completion into the
  // working copy.
  task.Details.Completion.DateTimeBegin = begin;
  task.Storage.Completion.assign(task.Details.Completion);
  task.Storage.Completion.ReferenceOur = task.Details.ReferenceOur;
  // After these copies both sides are equal, so a later difference between them is something that
  // the driver changed.
  task.Storage.Goods.assign(task.Details.Goods);
  task.Storage.PackageTransactions.assign(task.Details.PackageTransactions);
  task.Storage.StorageInitState = "FirstTask";
}

/** What completing it does; the working copy is empty afterwards. */
function complete(task: EoTask, end = "2027-03-01T09:00:00+01:00") {
  task.Details.Completion.assign(task.Storage.Completion);
  task.Details.Completion.DateTimeEnd = end;
  // Has to come before the working goods are emptied below, or his changes to them would be lost.
  task.Details.Goods.assign(task.Storage.Goods);
  Object.assign(task, { IsBusy: false, IsStarted: false, IsCompleted: true });
  task.MomentSendTaskCompletion = Date.now();
  task.Storage.Goods.Items = [];
  task.Storage.StorageInitState = "Uninitialized";
}

let first: EoTask;
let second: EoTask;
let tasks: EoTask[];
beforeEach(() => {
  ({ tasks } = merge([], [delivery(1), delivery(2)]));
  [first, second] = tasks as [EoTask, EoTask];
});

describe("the list", () => {
  // Only StatusAccepted 1 counts as accepted, so 2 gives false. A valid end makes a task completed
  // and rules out started, which is why the third isn't started although it has a begin. Of the
  // flow the repeated 4, the 9 and the x fall away.
  test("new tasks come in the office's order and in the state that it gives them", () => {
    const times = (begin?: string, end?: string) => ({
      Completion: { DateTimeBegin: begin, DateTimeEnd: end },
    });
    const { tasks, updates } = merge(
      [],
      [
        delivery(1, { StatusAccepted: 2, Flow: " 1,4, 4,9,x" }),
        delivery(2, times("2027-03-01T08:00:00+01:00")),
        delivery(3, times("2027-03-01T08:00:00+01:00", "2027-03-01T09:00:00+01:00")),
      ],
    );
    expect(updates.map((update) => update.isNew)).toEqual([true, true, true]);
    expect(tasks).toMatchObject([
      { TaskId: 1, CompanyId: 3, UserId: 7, OrderSequence: 1, IsAccepted: false, Details: { Flow: "1,4" } },
      { OrderSequence: 2, IsAccepted: true, IsStarted: true, IsCompleted: false },
      { OrderSequence: 3, IsStarted: false, IsCompleted: true },
    ]);
    // This is the task from beforeEach, not one of this test's own. Without a valid end
    // constructNewTaskEntity writes an empty string.
    expect(first.Details.Completion.DateTimeEnd).toBe("");
  });

  test("an answer like the last one changes nothing", () => {
    // The answers below don't show this start, and that alone must not count as a change either.
    start(second);
    const withPosition = (position: object | null) =>
      delivery(1, { Completion: { DateTimeEnd: "2027-03-01T08:00:00Z", Position: position } });
    merge(tasks, [withPosition({ Latitude: 52 }), delivery(2)]);
    expect(merge(tasks, [withPosition(null), delivery(2)])).toMatchObject({ changed: false, updates: [] });
  });

  // 10:00 at +02:00 and 08:00Z are one moment. The notation that was there first stays, since
  // nothing is taken over.
  test("the same moment in another notation is no change", () => {
    const began = (DateTimeBegin: string) => [delivery(1, { Completion: { DateTimeBegin } }), delivery(2)];
    merge(tasks, began("2027-03-01T10:00:00+02:00"));
    expect(merge(tasks, began("2027-03-01T08:00:00Z")).changed).toBe(false);
    expect(first.Details.Completion.DateTimeBegin).toBe("2027-03-01T10:00:00+02:00");
  });

  test("a task in front moves the others down, and the driver is told what he can see of a change", () => {
    const answer = [delivery(3), delivery(1), delivery(2, { Instructions: "Ring twice", RideId: 5 })];
    const merged = merge(tasks, answer);
    expect(merged.tasks.map((task) => [task.TaskId, task.OrderSequence])).toEqual([
      [3, 1],
      [1, 2],
      [2, 3],
    ]);
    // Task 1 is reported only because it moved from place 1 to 2, so there is nothing to tell.
    // Task 2 got another ride as well, but of its changes only the instructions are named.
    expect(merged.updates.map(({ task, visibleChanges }) => [task.TaskId, visibleChanges])).toEqual([
      [3, []],
      [1, []],
      [2, ["Instructions"]],
    ]);
    // The old list is used here, without task 3. So first goes from place 2 back to 1 and heads
    // the updates, whatever the silent field does.
    const silent = merge(tasks, [delivery(1, { InformationFromTemplate: "new" })], {
      silentFields: ["InformationFromTemplate"],
    });
    expect(silent.updates[0]).toMatchObject({ task: first, visibleChanges: [] });
  });

  test("the driver is told of a consignment note in place of another, which he may have signed, and of no first one", () => {
    // Each answer follows on the one before. From none to FD-1 gives an update with nothing to
    // tell, FD-1 again gives no update for this task, hence undefined, and FD-1 to FD-2 is told.
    const told = ["FD-1", "FD-1", "FD-2"].map((TransFollowFreightDocumentId) => {
      const { updates } = merge(tasks, [delivery(1, { TransFollowFreightDocumentId }), delivery(2)]);
      return updates.find(({ task }) => task === first)?.visibleChanges;
    });
    expect(told).toEqual([[], undefined, ["TransFollowFreightDocumentId"]]);
  });

  test("a withdrawn task leaves the list once no finished work of it waits to be sent", () => {
    first.markCompleted();
    first.Details.Completion.DateTimeEnd = new Date().toISOString();
    first.RM_StorePod.IsDirty = true;
    // Both tasks are missing from the empty answer, but only second may leave. The other is
    // completed with IsDirty set, so it stays in the list, marked as deleted.
    const kept = merge(tasks, []);
    expect(kept).toMatchObject({ tasks: [first], missing: [first, second], withdrawn: [second] });
    expect(first).toMatchObject({ IsDeleted: true, OrderSequence: 1 });
    // Given back at the very place where it waited, it has to be shown again.
    expect(merge(kept.tasks, [delivery(1)]).changed).toBe(true);
    expect(first.IsDeleted).toBe(false);
    // With nothing left to send, the same empty answer now takes it off the list.
    first.RM_StorePod.IsDirty = false;
    expect(merge(kept.tasks, [])).toMatchObject({ changed: true, tasks: [], withdrawn: [first] });
  });

  test("a task without settings takes the company's; its own stay", () => {
    // The names differ: the company's MandatoryFillPod of 2 arrives as MandatoryFillPopOrPod on
    // the delivery without settings, while the other keeps its 1.
    const companySettings = make(EoCompanySettings, { MandatoryFillPod: 2 });
    const own = delivery(2, { Settings: { MandatoryFillPopOrPod: 1 } });
    const { tasks } = merge([], [delivery(1), own], { companySettings });
    expect(tasks.map((task) => task.Details.Settings?.MandatoryFillPopOrPod)).toEqual([2, 1]);
  });
});

describe("the driver's work", () => {
  test("of finished work that waits to be sent only the position changes", () => {
    start(first);
    first.markCompleted();
    first.RM_StorePod.IsDirty = true;
    // A clone, since the merge works on the details in place and a mere reference would always
    // equal itself.
    const before = first.Details.clone();
    // The place is set before mergeTask looks at the record. For completed work with IsDirty set
    // that returns null, so neither the new instructions nor the empty goods list gets through.
    merge(tasks, [delivery(2), delivery(1, { Instructions: "new", Goods: { Items: [] } })]);
    expect(first.Details.Equals(before)).toBe(true);
    expect(first).toMatchObject({ OrderSequence: 2, IsCompleted: true });
    expect(first.Storage.Goods.Items).toHaveLength(2);
  });

  test("of a start or its end that waits to be sent only how far the task is stays as it was", () => {
    start(first);
    first.IsStarted = false;
    first.RM_StorePod.IsDirty = true;
    const Completion = {
      DateTimeBegin: "2027-03-01T07:00:00+01:00",
      DateTimeEnd: "2027-03-01T07:10:00+01:00",
    };
    const news = { Instructions: "new", Goods: { Items: [good(10, { Parts: 5 })] } };
    // Before anything is compared, keepProgress puts the device's completion and StatusAccepted
    // into the answer. So his begin of 08:00 outlasts the 07:00 received, while instructions and
    // goods come through.
    merge(tasks, [delivery(1, { ...news, StatusAccepted: 0, Completion }), delivery(2)]);
    expect(first).toMatchObject({ IsAccepted: true, IsCompleted: false, Details: news });
    expect(first.Details.Completion.DateTimeBegin).toBe("2027-03-01T08:00:00+01:00");
    // Also where he had completed it before he opened it again.
    first.Details.Completion.DateTimeEnd = "2027-03-01T08:10:00+01:00";
    // While IsDirty is set the state isn't derived from the record, so the end of 08:10 still
    // standing there doesn't complete the task.
    merge(tasks, [delivery(1, { Completion }), delivery(2)]);
    expect(first.IsCompleted).toBe(false);
  });

  test("a started task stays started against an answer that doesn't show it, but takes what is new", () => {
    start(first);
    first.Details.Completion.ProblemstatusId = 5;
    // An end one hour before his begin of 08:00, and without a begin of its own. It may neither
    // complete the task nor wipe out what he has entered.
    const ofLastVisit = { DateTimeEnd: "2027-03-01T07:00:00+01:00" };
    const news = { Instructions: "Ring twice", StatusAccepted: 0, Completion: ofLastVisit };
    merge(tasks, [delivery(1, news), delivery(2)]);
    expect(first).toMatchObject({ IsAccepted: true, IsStarted: true, IsCompleted: false });
    expect(first.Details).toMatchObject({ Instructions: "Ring twice", StatusAccepted: 1 });
    expect(first.Details.Completion).toMatchObject({
      DateTimeBegin: "2027-03-01T08:00:00+01:00",
      ProblemstatusId: 5,
    });
  });

  test("a start that was taken back is shown by the server until it has the new state", () => {
    start(first);
    first.MomentSendTaskStarted = Date.now();
    first.IsStarted = false;
    // This answer shows no begin, yet the one on record stays, since the start was sent only just
    // now.
    merge(tasks, [delivery(1), delivery(2)]);
    expect(first.Details.Completion.DateTimeBegin).toBe("2027-03-01T08:00:00+01:00");
    const Completion = { DateTimeBegin: "2027-03-01T08:00:00+01:00" };
    merge(tasks, [delivery(1, { Completion, Instructions: "new" }), delivery(2)]);
    // The second answer shows the very begin that was sent, which ends the waiting and sets the
    // moment back to 0.
    expect(first.MomentSendTaskStarted).toBe(0);
  });

  test("finished work outlasts answers from before the server took it", () => {
    start(first);
    first.Storage.Completion.assign({ Name: "Ann", Signature: "drawn", ReferenceOur: "R-1" });
    (first.Storage.Goods.Items[0] as { Parts: number }).Parts = 5;
    complete(first);
    merge(tasks, [delivery(1), delivery(2)]);
    expect(first).toMatchObject({ IsCompleted: true, IsAccepted: true });
    expect(first.Details.Completion).toMatchObject({
      Name: "Ann",
      Signature: "drawn",
      DateTimeEnd: "2027-03-01T09:00:00+01:00",
    });
    expect(first.Goods.Items[0]).toMatchObject({ Parts: 5 });
    expect(first.MomentSendTaskCompletion).toBeGreaterThan(0);

    // Also where nothing else is new, the device has to know after a restart that the company has it.
    const same = () => JSON.parse(first.Details.toJSON());
    // The two merges run in this order. The first confirms the completion and counts as a change
    // although the content is equal; the second finds nothing more to note. The details are turned
    // into JSON anew for each, so both answers match the record of that moment.
    expect([
      merge(tasks, [same(), delivery(2)]).changed,
      merge(tasks, [same(), delivery(2)]).changed,
    ]).toEqual([true, false]);
    const processed = { DateTimeEnd: "2027-03-01T09:00:00+01:00", Name: "Ann" };
    merge(tasks, [delivery(1, { Completion: processed }), delivery(2)]);
    expect(first.MomentSendTaskCompletion).toBe(0);
    // Not every server gives it back, and a correction sends all there is.
    expect(first.Details.Completion.Signature).toBe("drawn");
    // The same answer left the task completed at the beginning of this test. Now that the company
    // has confirmed the work, a missing end means that the task is open again.
    merge(tasks, [delivery(1), delivery(2)]);
    expect(first.IsCompleted).toBe(false);
  });

  test("what the company has as completed is completed here too, also against an older row of the device", () => {
    const completed = (DateTimeEnd: string, DateTimeBegin = "2027-03-01T08:00:00+01:00") =>
      delivery(1, { Completion: { DateTimeBegin, DateTimeEnd, Name: "Ann" } });
    start(first);
    first.RM_StorePod.IsDirty = true;
    // He has had no line for hours.
    first.MomentSendTaskStarted = 1;
    // His begin of 08:00 at +01:00 is 07:00Z, so this completion is an hour older than his work
    // and changes nothing.
    const beforeTheStart = "2027-03-01T06:00:00Z";
    expect(merge(tasks, [completed(beforeTheStart, beforeTheStart), delivery(2)]).changed).toBe(false);
    // 08:00Z is 09:00 at +01:00, an hour after his begin. This completion counts although work
    // waits to be sent, and it clears IsDirty.
    merge(tasks, [completed("2027-03-01T08:00:00Z"), delivery(2)]);
    expect(first).toMatchObject({
      IsCompleted: true,
      IsStarted: false,
      Details: { Completion: { Name: "Ann" } },
    });
    expect(first.RM_StorePod.IsDirty).toBe(false);

    // Begun again, it goes on although the company still shows the old completion, or the one before.
    Object.assign(first, { IsCompleted: false, IsStarted: true });
    // The end on record is 08:00Z. The first of these is that same moment in another notation, the
    // second lies half an hour before it, so neither is a new completion.
    for (const old of ["2027-03-01T09:00:00+01:00", "2027-03-01T08:30:00+01:00"]) {
      merge(tasks, [completed(old), delivery(2)]);
      expect(first.IsStarted).toBe(true);
    }
    // What has only joined his stop he hasn't begun, whenever that was.
    second.IsStarted = true;
    second.Details.Completion.DateTimeBegin = first.Details.Completion.DateTimeBegin;
    // This end lies before the copied begin, as the one that left first alone did. Here it counts,
    // because no start of this task was ever sent.
    merge(tasks, [delivery(1), delivery(2, { Completion: { DateTimeEnd: beforeTheStart } })]);
    expect(second.IsCompleted).toBe(true);
  });

  test("scanning at the depot that he finished with goods missing stays finished", () => {
    const scanning = delivery(-4, { TaskTypeIdEx: 100 });
    const [task] = merge([], [scanning]).tasks as [EoTask];
    start(task);
    // A scanning task keeps its own state only if it has a negative id, is completed and has an
    // AcceptCount above 0. Without this line the last condition would fail.
    task.AcceptCount = 1;
    complete(task);
    // After 61 minutes the hour in which an unconfirmed completion is kept has passed, so it has
    // to last for another reason: isOwnTask.
    vi.useFakeTimers({ now: Date.now() + 61 * 60_000 });
    merge([task], [{ ...scanning, Instructions: "new" }]);
    vi.useRealTimers();
    expect(task).toMatchObject({ IsCompleted: true, Details: { Instructions: "new" } });
  });

  test.each([
    ["after an hour without a word", 1],
    ["once a clock that was ahead is right again", -1],
  ])("%s the office's view counts again", (_, hours) => {
    start(first);
    complete(first);
    // With 1 the clock stands 61 minutes after the completion, with -1 as long before it, as if
    // the moment came from a clock that was ahead. The time is faked only now, since completing
    // has to note the real one.
    vi.useFakeTimers({ now: Date.now() + hours * 61 * 60_000 });
    merge(tasks, [delivery(1), delivery(2)]);
    vi.useRealTimers();
    expect(first).toMatchObject({ IsCompleted: false, MomentSendTaskCompletion: 0 });
  });

  test("a line-haul task keeps its completion and settings on the device", () => {
    const haul = (values: object = {}) => delivery(-4, { TaskTypeIdEx: 13, ...values });
    const [task] = merge([], [haul()]).tasks as [EoTask];
    start(task);
    complete(task);
    // Without this moment the hour's grace plays no part. What keeps the completion is
    // keepOwnTask, which writes the device's completion, settings and StatusAccepted into the
    // answer before the comparison.
    task.MomentSendTaskCompletion = 0;
    merge([task], [haul({ StatusAccepted: 0, Instructions: "new" })]);
    expect(task).toMatchObject({ IsCompleted: true, Details: { StatusAccepted: 1, Instructions: "new" } });
  });
});

describe("goods and packaging of a task on which the driver works", () => {
  const working = () => first.Storage.Goods.Items.map(({ GoodId, Parts, Weight }) => [GoodId, Parts, Weight]);

  test("each value is the driver's where he changed it and the office's elsewhere", () => {
    start(first);
    Object.assign(first.Storage.Goods.Items[0] as object, { Parts: 5 });
    const sender = { SenderAddress: { Name: "Depot" } };
    // Good 10 came with 1 part and weight 10. Both sides changed the parts, so his 5 beats the
    // office's 3. Only the office changed the weight, so 12 is taken. Good 12 is unknown to the
    // working copy and is added at its end.
    const Goods = { Items: [good(10, { Parts: 3, Weight: 12, ...sender }), good(11), good(12)] };
    merge(tasks, [delivery(1, { Goods }), delivery(2)]);
    expect(working()).toEqual([
      [10, 5, 12],
      [11, 1, 10],
      [12, 1, 10],
    ]);
    expect(first.Storage.Goods.Items[0]?.SenderAddress?.Name).toBe("Depot");
  });

  test("the office removes its own goods and no others; what the driver removed stays removed", () => {
    start(first);
    const [kept, withdrawn] = first.Storage.Goods.Items;
    Object.assign(kept as object, { UpdateState: EoTaskGoodUpdateState.RemoveExistingGood });
    Object.assign(withdrawn as object, { Parts: 9 });
    // The clone shares its barcode with good 10, but doesn't take over that id once it is -1,
    // because a good with id 10 is already there.
    const added = first.Storage.Goods.Items[0]?.clone();
    Object.assign(added as object, { GoodId: -1, UpdateState: EoTaskGoodUpdateState.AddNewGood });
    first.Storage.Goods.Items.push(added as never);
    // Weight 99 doesn't reach good 10, since a good marked as removed is skipped. Good 11 goes in
    // spite of his 9 parts, because it is no longer listed. Good -1 isn't listed either, but its
    // AddNewGood state keeps it.
    merge(tasks, [delivery(1, { Goods: { Items: [good(10, { Weight: 99 })] } }), delivery(2)]);
    expect(working()).toEqual([
      [10, 1, 10],
      [-1, 1, 10],
    ]);
  });

  test("a parcel that the driver has added goes on under the company's id, with all that he has changed", () => {
    start(first);
    const added = first.Storage.Goods.Items[0]!.clone();
    const mine = { GoodId: -1, Barcode: "new", Parts: 7, UpdateState: EoTaskGoodUpdateState.AddNewGood };
    first.Storage.Goods.Items.push(Object.assign(added, mine));
    // Two of the company's own may have one barcode.
    first.Storage.Goods.Items[0]!.Barcode = "twin";
    const theirs = [good(10), good(11), good(12, { Barcode: "twin" }), good(13, { Barcode: "new" })];
    // For the parcel the first round only replaces -1 by 13: the server's copy has no 13 yet to
    // compare with. In the second round it has. The weight went from 10 to 20 and is taken; the
    // parts are 1 in both answers, so his 7 stays.
    for (const Weight of [10, 20]) {
      merge(tasks, [
        delivery(1, { Goods: { Items: theirs.map((one) => ({ ...one, Weight })) } }),
        delivery(2),
      ]);
    }
    // Good 13 stands before 12 because it was in the working copy already, under -1, when 12 was
    // appended. The shared barcode gives 12 no claim on good 10, since only negative ids are
    // replaced.
    expect(working()).toEqual([
      [10, 1, 20],
      [11, 1, 20],
      [13, 7, 20],
      [12, 1, 20],
    ]);
  });

  test("goods reach a started task that had none, and no task that was never started", () => {
    const empty = { Goods: { Items: [] } };
    merge(tasks, [delivery(1, empty), delivery(2, empty)]);
    start(first);
    const Completion = { DateTimeEnd: new Date().toISOString(), Name: "by telephone" };
    // There is no working copy of second, so the goods, reference and name reach its details
    // alone, and its storage stays empty.
    merge(tasks, [delivery(1), delivery(2, { ReferenceOur: "new", Completion })]);
    expect(first.Storage.Goods.Items).toHaveLength(2);
    expect(second.Storage).toMatchObject({
      Goods: { Items: [] },
      Completion: { ReferenceOur: "", Name: "" },
    });
    expect(second.Goods.Items).toHaveLength(2);
  });

  test("packaging follows the office until the driver changes any of it", () => {
    const planned = (TransferOut: number) =>
      delivery(1, { PackageTransactions: { Items: [{ PackingId: 4, TransferOut }] } });
    const working = () => first.Storage.PackageTransactions.byPackingId(4)?.TransferOut;
    start(first);
    merge(tasks, [planned(6), delivery(2)]);
    expect(working()).toBe(6);
    // A line for another packing is enough. Received and working packaging no longer match as a
    // whole, so the 8 for packing 4 isn't taken and 6 stays.
    first.Storage.PackageTransactions.Items.push(
      EoTaskPackageTransaction.new({ TransferIn: 1, TransferOut: 0, PackingId: 9 }),
    );
    merge(tasks, [planned(8), delivery(2)]);
    expect(working()).toBe(6);
  });

  test("who corrects a stop keeps its form, though the company has forgotten that", () => {
    // Set before the start, which copies it into the working form. The answer below brings no name
    // and must not empty that form.
    first.Details.Completion.Name = "Ann";
    start(first);
    merge(tasks, [delivery(1, { Instructions: "new" }), delivery(2)]);
    expect(first.Storage.Completion.Name).toBe("Ann");
  });

  test("an untouched reference follows the office, an edited one stays", () => {
    start(first);
    merge(tasks, [delivery(1, { ReferenceOur: "R-1" }), delivery(2)]);
    expect(first.Storage.Completion.ReferenceOur).toBe("R-1");
    // It now differs from R-1, the last reference that the office gave, so R-2 may not replace it.
    first.Storage.Completion.ReferenceOur = "mine";
    merge(tasks, [delivery(1, { ReferenceOur: "R-2" }), delivery(2)]);
    expect(first.Storage.Completion.ReferenceOur).toBe("mine");
  });
});
