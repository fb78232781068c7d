/** Which form each stop shows after the office has regrouped or withdrawn orders. */
import { expect, test } from "vitest";
import { EoTask } from "../records/EoTask";
import { consolidateTasks } from "./consolidateTasks";

/** An order on which the driver works: where it is, and in which order's copy the form of its stop has been so far. */
interface Order {
  City: string;
  /**
   * Ids are places in the list counted from 1, so a 2 in the first order points to the second one.
   */
  FormTaskId: number;
  /** In the form that lies in its own copy. */
  Name?: string;
  /**
   * Becomes the task's IsDeleted; such an order is passed in with the others but is in none of the
   * expected stops.
   */
  isWithdrawn?: boolean;
  /** The office has put it there since he began. */
  isAdded?: boolean;
}

/**
 * Takes the index that map passes, so an order's place decides its TaskId.
 */
function started({ City, FormTaskId, Name, isWithdrawn = false, isAdded }: Order, i: number): EoTask {
  const task = new EoTask();
  Object.assign(task, { IsAccepted: true, IsBusy: true, IsStarted: true, IsDeleted: isWithdrawn });
  const DateTimeBegin = "2027-03-01T08:00:00Z";
  // He has opened the stop again, so the company has the same.
  task.Details.assign({ TaskId: i + 1, Address: { City }, Completion: { DateTimeBegin, Name } });
  // A missing name and an empty one differ: only with a name, even an empty one, is the copy
  // marked as FirstTask. An added order has no begin of its own here, although the server's copy
  // has one.
  task.Storage.assign({
    StorageInitState: Name === undefined ? "SubTask" : "FirstTask",
    FormTaskId,
    Completion: { DateTimeBegin: isAdded ? "" : DateTimeBegin, Name: Name ?? "" },
  });
  return task;
}

/**
 * No former stops are passed, so the outcome rests on what the tasks themselves hold and on the id
 * of the started one.
 */
function consolidate(tasks: readonly EoTask[], startedTaskId = 0) {
  const settings = {
    ConsolidateTasks: true,
    TaskConsolidationFields: "",
    AddressPackageBalancesEnabled: false,
    PackageBalancesEnabled: false,
  };
  const rules = { settings, startedTaskId, currentTaskId: 0, completing: new Set<EoTask>() };
  return consolidateTasks(tasks, [], rules);
}

/**
 * Has to stand third in a list, because only then is its FormTaskId of 3 its own id.
 */
const withdrawn = { City: "A", FormTaskId: 3, Name: "three", isWithdrawn: true };
// Each row has the orders, the id of the started task and the names expected for each stop, that
// of its form first. In the fifth row order 2 has no form and takes "three" from the withdrawn
// order, while order 1 keeps "one"; so the stop reads three, one.
test.each<[string, Order[], number, string[][]]>([
  [
    "the form that has shown goes on showing, whichever order comes first",
    [
      { City: "A", FormTaskId: 2, Name: "one" },
      { City: "A", FormTaskId: 2, Name: "two" },
    ],
    0,
    [["two", "one"]],
  ],
  [
    "each order has its own form again when the office parts them",
    [
      { City: "A", FormTaskId: 2, Name: "one" },
      { City: "B", FormTaskId: 2, Name: "two" },
    ],
    0,
    [["one"], ["two"]],
  ],
  [
    "a form stays with the order for which it was filled in, also when another one comes first",
    [
      { City: "A", FormTaskId: 2 },
      { City: "B", FormTaskId: 2, Name: "two" },
    ],
    0,
    [[""], ["two"]],
  ],
  [
    "a form that the driver has filled in comes before the empty one of the stop on which he works",
    [
      { City: "A", FormTaskId: 1, Name: "" },
      { City: "A", FormTaskId: 2, Name: "two" },
    ],
    1,
    [["two", ""]],
  ],
  [
    "the form of a withdrawn order replaces no other one",
    [{ City: "A", FormTaskId: 3, Name: "one" }, { City: "A", FormTaskId: 3 }, withdrawn],
    3,
    [["three", "one"]],
  ],
  [
    "the form of a withdrawn order goes to one that the office has added before it replaces another",
    [{ City: "A", FormTaskId: 3, Name: "one" }, { City: "A", FormTaskId: 3, isAdded: true }, withdrawn],
    3,
    [["three", "one"]],
  ],
  [
    "the form of a withdrawn order replaces no other one where the stop is parted at the same time",
    [{ City: "A", FormTaskId: 3, Name: "one" }, { City: "B", FormTaskId: 3 }, withdrawn],
    3,
    [["one"], ["three"]],
  ],
  [
    "an order that he has begun goes on where it is parted from his stop with one that the office has added",
    [
      { City: "A", FormTaskId: 1, Name: "one" },
      { City: "B", FormTaskId: 1, isAdded: true },
      { City: "B", FormTaskId: 1 },
    ],
    1,
    [["one"], ["", ""]],
  ],
  [
    "he goes on with what the office has added, also where it gives back another order beside that",
    [
      { City: "A", FormTaskId: 1, Name: "" },
      { City: "A", FormTaskId: 3, isAdded: true },
      { ...withdrawn, Name: "" },
    ],
    3,
    [["", ""]],
  ],
  [
    "the form of a withdrawn order waits with it where each of the others has its own",
    [{ City: "A", FormTaskId: 3, Name: "one" }, { City: "A", FormTaskId: 3, Name: "two" }, withdrawn],
    3,
    [["one", "two"]],
  ],
])("%s", (_, orders, startedTaskId, shown) => {
  const tasks = orders.map(started);
  const { stops, drivers } = consolidate(tasks, startedTaskId);
  // The form's task is put in front because it needn't be the first of the stop: in the first row
  // it is order 2, which gives two, one.
  const forms = stops.map(({ FormTask, Tasks }) =>
    [FormTask, ...Tasks.filter((task) => task !== FormTask)].map(({ Storage }) => Storage.Completion.Name),
  );
  expect(forms).toEqual(shown);
  // Groups the same task objects again, now with the id of the stop where the driver went on.
  // Where there is no such stop the id is undefined and the default 0 applies.
  const next = consolidate(
    tasks,
    stops.find(({ Tasks }) => Tasks.includes(drivers.started as EoTask))?.TaskId,
  );
  // A regrouping must not take back the start, neither at once nor when the list is handled again.
  for (const stop of [...stops, ...next.stops]) expect(stop.IsStarted).toBe(true);
});

test.each([{ Completion: { ReferenceOur: "mine" } }, { IgnoreMissingScans: "1" }, { ZIZUSigned: true }])(
  "%o alone makes a form one that the driver has filled in",
  (entry) => {
    // Both tasks have an empty form in their own copy, so the entry that follows is all that the
    // second has ahead of the first.
    const tasks = [1, 2].map((FormTaskId, i) => started({ City: "A", FormTaskId, Name: "" }, i));
    tasks[1]?.Storage.assign(entry);
    expect(consolidate(tasks).stops[0]?.FormTask).toBe(tasks[1]);
  },
);

test.each<[string, Partial<Order>, boolean]>([
  ["that he has left", {}, false],
  ["that has a form of its own", { Name: "one" }, true],
])("he goes on where he works, and not with an order of the same form %s", (_, order, IsStarted) => {
  // The started id 3 is that of the withdrawn order, so one of the other two has to take its
  // place. Both point to its form.
  const other = { City: "A", FormTaskId: 3, ...order };
  const tasks = [other, { City: "B", FormTaskId: 3 }, withdrawn].map(started);
  // The helper marks every task as started; for the order that he has left this is undone here.
  Object.assign(tasks[0] as EoTask, { IsStarted });
  expect(consolidate(tasks, 3).drivers.started).toBe(tasks[1]);
});

test("with a form come his own entries, and neither when its order was begun nor what the office has completed it with", () => {
  const tasks = [
    { City: "A", FormTaskId: 1, Name: "by telephone" },
    { City: "A", FormTaskId: 1 },
  ].map(started);
  const [done, left] = tasks as [EoTask, EoTask];
  done.markCompleted();
  // Stands only in the working copy, whereas the helper has put the name into the server's copy
  // too. That is why the comment moves along and the name doesn't.
  done.Storage.Completion.Comment = "mine";
  const DateTimeBegin = "2027-03-01T09:00:00Z";
  // An hour later than the begin of the completed order, so a begin copied along with the form
  // would show.
  left.Storage.Completion.DateTimeBegin = DateTimeBegin;
  consolidate(tasks, 1);
  expect(left.Storage.Completion).toMatchObject({ Name: "", Comment: "mine", DateTimeBegin });
});

test("his form doesn't go to an order that he has never begun, unless he works there by now", () => {
  const forms = [true, false].map((IsStarted) => {
    // The order in A was added and has no begin of its own, so its IsStarted alone decides whether
    // it gets the form "three".
    const tasks = [{ City: "A", FormTaskId: 3, isAdded: true }, { City: "B", FormTaskId: 0 }, withdrawn].map(
      started,
    );
    Object.assign(tasks[0] as EoTask, { IsStarted });
    return consolidate(tasks, 3).stops[0]?.Storage.Completion.Name;
  });
  expect(forms).toEqual(["three", ""]);
});

test("an empty form stays where the driver has left it, with the end that he may have chosen", () => {
  // The first order has no form and the second an empty one, and both point to the second.
  const tasks = [undefined, ""].map((Name, i) => started({ City: "A", FormTaskId: 2, Name }, i));
  // With no order started, the form can't be found by where he works.
  for (const task of tasks) task.IsStarted = false;
  expect(consolidate(tasks).stops[0]?.FormTask).toBe(tasks[1]);
});

test("a stop that was completed is stored once, not with each list", () => {
  const task = started({ City: "A", FormTaskId: 1, Name: "" }, 0);
  task.markCompleted();
  // Both runs get the same task object, so the second finds what the first did to it and has
  // nothing left to report.
  expect([1, 2].map(() => consolidate([task]).changed)).toEqual([[task], []]);
});
