/*
 * Checks that a stop answers from the tasks it holds: the earliest times, the goods summed in
 * rows, the scan results, the state flags and the driver's entries. The helpers build a stop from
 * plain task details and reduce summary rows to pairs, so that each expectation reads as a small
 * table.
 */
import { expect, test } from "vitest";
import { unsetDate } from "../../../helpers/unsetDate";
import { EoTask } from "../records/EoTask";
import { EoConsolidatedTask } from "./EoConsolidatedTask";

/**
 * The factory adds the first task itself, so only the others go through addTask; it needs at least
 * one set of details.
 */
function stopOf(...details: object[]): EoConsolidatedTask {
  const [first, ...others] = details.map((one) => {
    const task = new EoTask();
    task.Details.assign(one);
    return task;
  });
  const stop = EoConsolidatedTask.new(first as EoTask);
  for (const task of others) stop.addTask(task);
  return stop;
}
const goods = (...Items: object[]) => ({ Goods: { Items } });
const rows = (summary: { Packing: string; Parts: number }[]) =>
  summary.map((row) => [row.Packing, row.Parts]);

test.each([
  ["2027-01-01T08:00:00Z", "2027-01-01T07:00:00Z", "2027-01-01T07:00:00Z"],
  ["2027-01-01T08:00:00Z", "2027-01-01T09:00:00Z", "2027-01-01T08:00:00Z"],
  ["2027-01-01T08:00:00Z", "", "2027-01-01T08:00:00Z"],
  ["", "2027-01-01T08:00:00Z", "2027-01-01T08:00:00Z"],
  ["2027-01-01T08:00:00Z", unsetDate, unsetDate],
])("of the times %j and %j the earlier counts", (one, other, earlier) => {
  // An empty text leaves the bound as it was, whichever task has it, whereas unsetDate is expected
  // to win from a real time.
  const stop = stopOf({ Requested: { DateTimeEnd: one } }, { Requested: { DateTimeEnd: other } });
  expect(stop.RequestedUntilUnixTimestampUTC).toBe(Date.parse(earlier));
});

test("the goods of all tasks are summed up by packing, and for the receiver by contents too", () => {
  const stop = stopOf(
    goods(
      { Packing: "XL", Parts: 2, Contents: "A" },
      { Packing: " ", Parts: 1 },
      { Parts: 3, Contents: "B" },
    ),
    goods({ Packing: "box", Parts: 5 }, { Packing: "XL", Parts: 4, Contents: "A" }),
  );
  // A new stop starts with an empty list as its summary; without this call the getter would answer
  // that list.
  stop.recalculateColliSummary();
  // The blank and the absent packing share the row with the empty text, 1 + 3 = 4. Sorting ignores
  // case, or XL would precede box.
  expect(rows(stop.ColliSummary)).toEqual([
    ["", 4],
    ["box", 5],
    ["XL", 6],
  ]);
  expect(rows(stop.getSmartColliSummary())).toEqual([
    ["(onbekende verpakking)", 1],
    ["(onbekende verpakking), B", 3],
    ["box", 5],
    ["XL, A", 6],
  ]);
});

test("a good counts as scanned by its result, or when it is all done; without results, when it was scanned", () => {
  const stop = stopOf(
    goods({ GoodId: 1, TraceTypeId: 2 }, { GoodId: 2, TraceTypeId: 3, TracePercentage: 99 }),
    goods({ GoodId: 3, TracePercentage: 100 }, { GoodId: 4 }),
  );
  stop.Tasks[0]!.Storage.ScannedGoodIds = [1];
  stop.Tasks[1]!.Storage.ScannedGoodIds = [3, 4];
  // Good 1 has result 2 and good 3 is at 100 percent; 99 percent with result 3 isn't enough.
  expect(stop.numberOfGoodsWithTraceType({ TraceTypeId: 2 }, { TraceTypeId: 7 })).toBe(2);
  expect(stop.numberOfGoodsWithTraceType()).toBe(3);
});

test("a copy has tasks of its own, which can't be stored", async () => {
  const stop = stopOf(
    { TaskId: 1, DisallowedProblemStateIds: "1,2" },
    { TaskId: 2, DisallowedProblemStateIds: "2,3" },
  );
  stop.IsStarted = true;
  // The getter also asks for IsAccepted, so the start shows only after the next line.
  expect(stop.IsStarted).toBe(false);
  stop.IsAccepted = true;
  const copy = stop.clone();
  expect(copy).toMatchObject({ TaskCount: 2, IsStarted: true, DisallowedProblemStateIds: [1, 2, 3] });
  expect(copy.subTaskByTaskId(2)).not.toBe(stop.subTaskByTaskId(2));
  await expect(copy.persist()).rejects.toThrow("Persisthook not set");
});

test("a reference that the driver writes is that of all orders that had the same, and of no other", () => {
  // Orders 1, 3 and 4 begin with the same reference, but the fourth already has another one in its
  // working copy.
  const stop = stopOf({ TaskId: 1 }, { TaskId: 2, ReferenceOur: "two" }, { TaskId: 3 }, { TaskId: 4 });
  // When it was a stop of its own.
  stop.Tasks[3]!.Storage.Completion.ReferenceOur = "four";
  stop.fillIn("ReferenceOur", "mi");
  // Order 3 still follows, because the first call gave both the same text.
  stop.fillIn("ReferenceOur", "mine");
  stop.fillIn("Name", "Ann");
  const written = stop.Tasks.map(({ Storage }) => [Storage.Completion.ReferenceOur, Storage.Completion.Name]);
  expect(written.map(String)).toEqual(["mine,Ann", ",", "mine,", "four,"]);
});
