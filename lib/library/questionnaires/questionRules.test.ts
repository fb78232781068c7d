/*
 * Checks, mostly with tables of cases, when a question comes up, which answers lead on to another,
 * how comparisons turn out and how texts are filled. Questions pass through the real
 * `readQuestions` as JSON, so these cases also rest on what it makes of absent fields. Comparisons
 * and templates go straight to their functions and read the shared `run`, a plain object in place
 * of a running questionnaire.
 */
import { expect, test, vi } from "vitest";
import { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { EoQuestionCondition } from "./EoQuestion";
import { type Comparison, compare, populateMessageTemplate } from "./expressions";
import { getFollowupQuestions, type Occasion, shouldBeTriggered } from "./questionRules";
import { readQuestions } from "./readQuestions";

const given = new Map<unknown, readonly unknown[]>([
  ["two", [2]],
  ["many", [1, "b"]],
]);
const run = {
  answerOf: (key: unknown) => given.get(key),
  stateValues: {
    currentTask: { TaskTypeId: 4, Goods: [{ Width: 4 }, { Width: 4 }] },
    currentRide: undefined,
  },
};

/**
 * A reported fault is thrown, so that it fails the test; the controller only logs it.
 */
const read = (question: object) =>
  readQuestions(JSON.stringify([question]), (fault) => {
    throw fault;
  })[0]!;

// A trigger names the beginning of a hook: the 5 after "Finish" is ignored, but "8" is not 8, and
// a fourth part needs a hook of four. Triggers in one group must all match the same hook.
test.each([
  [[["Task", "Finish"]], ["Task", "Finish", 5], true],
  [[["Good", "TraceTypeChanged", "8"]], ["Good", "TraceTypeChanged", 8], false],
  [[["Task", "StartTask", 1, null]], ["Task", "StartTask", 1], false],
  [
    [
      ["Task", "Finish"],
      ["Tasks", "EndRide"],
    ],
    ["Tasks", "EndRide"],
    false,
  ],
  [[], ["Task"], false],
])("a group of triggers that begin with %j comes up at %j: %j", (group, hook, comesUp) => {
  // The empty row means no groups at all; a group without triggers would pass every check and come
  // up.
  const TriggeredBy = group.length ? [group.map((Content) => ({ Type: "Hook", Content }))] : [];
  expect(shouldBeTriggered(read({ TriggeredBy }), { hook, values: new Map() })).toBe(comesUp);
});

const isCold = { TriggeredByType: "Equals", Content: ["cold", true] };

// `cold` is true throughout and `wet` has no value, so the last group stays unfulfilled. In the
// two rows before it the value fits, but it isn't what has just changed.
test.each<[string, object[], Partial<Occasion>, boolean]>([
  ["when it has changed to that", [isCold], { changed: "cold" }, true],
  ["not when another one has", [isCold], { changed: "wet" }, false],
  ["not at what the driver does", [isCold], { hook: ["Task"] }, false],
  ["not before all are so", [isCold, { ...isCold, Content: ["wet", 1] }], { changed: "cold" }, false],
])("a question that waits for a value comes up %s", (_, group, occasion, comesUp) => {
  const values = new Map([["cold", true]]);
  expect(shouldBeTriggered(read({ TriggeredBy: [group] }), { values, ...occasion })).toBe(comesUp);
});

// GT compares position by position, so two answers against one value fail. Without a Value, "Any"
// finds nothing while "All" has nothing left to miss. A pattern that can't be compiled leads
// nowhere, and a selector replaces the answer: [] gives way to the [2] of "two".
test.each<
  [answer: unknown[], condition: Partial<Record<keyof EoQuestionCondition, unknown>>, leads: boolean]
>([
  [[0], { TriggerType: "Equals", Value: 0 }, true],
  [[0], { TriggerType: "Equals", Value: "0" }, false],
  [[0], { TriggerType: "LT", Value: 2 }, true],
  [[1, 2], { TriggerType: "GT", Value: 0 }, false],
  [[2], { TriggerType: "Any", Value: [1, 2] }, true],
  [[2], { TriggerType: "Any" }, false],
  [[2], { TriggerType: "All", Value: [1, 2] }, false],
  [[2], { TriggerType: "All" }, true],
  [[123], { TriggerType: "Regex", Value: "^\\d+$" }, true],
  [["12a"], { TriggerType: "Regex", Value: "^\\d+$" }, false],
  [["("], { TriggerType: "Regex", Value: "(" }, false],
  [[], { TriggerType: "Equals", Value: 2, LeftHandSelector: ["answer", "two"] }, true],
  [[], { TriggerType: "Comparison" }, false],
  [[], { TriggerType: "PersistentButton" }, false],
])("the answer %j to the condition %j leads on: %j", async (answer, condition, leads) => {
  // The map of questions by key is empty, so the one follow-up can come only from `Questions`.
  const question = read({ Triggers: [{ ...condition, Questions: [{ Key: "next" }], QuestionKeys: null }] });
  expect(await getFollowupQuestions(question, answer, run, new Map())).toHaveLength(leads ? 1 : 0);
});

const selects = (...selector: string[]) => ({ LeftHandSelector: selector });
/**
 * "*" becomes the list's own path and an index, such as currentTask, Goods, 0, Width; both widths
 * are 4, like the TaskTypeId.
 */
const everyGood = {
  Selector: ["currentTask", "Goods"],
  Comparisons: [
    { Comparator: "===", ...selects("*", "Width"), RightHandSelector: ["currentTask", "TaskTypeId"] },
  ],
};

// An unreadable list counts as empty: ALL holds, ANY doesn't. Two texts compare as texts, so "10"
// isn't above "9", yet it is above the number 9. With lists every pair must hold: 2 != 2 spoils
// [1, 2].
test.each<[Comparison, boolean]>([
  [{ Comparator: "ALL", ...everyGood }, true],
  [{ Comparator: "ALL", ...everyGood, Selector: ["currentRide", "Goods"] }, true],
  [{ Comparator: "ANY", ...everyGood, Selector: ["currentRide", "Goods"] }, false],
  [{ Comparator: "==", LeftHandValue: "5", RightHandValue: 5 }, true],
  [{ Comparator: "===", LeftHandValue: "5", RightHandValue: 5 }, false],
  [{ Comparator: ">", LeftHandValue: "10", RightHandValue: "9" }, false],
  [{ Comparator: ">", LeftHandValue: "10", RightHandValue: 9 }, true],
  [{ Comparator: ">=", RightHandValue: 0 }, false],
  [{ Comparator: "==", LeftHandValue: {}, RightHandValue: "[object Object]" }, false],
  [{ Comparator: "==", RightHandValue: null }, true],
  [{ Comparator: "IN", LeftHandValue: [1, 2], RightHandValue: [2, 3, 1] }, true],
  [{ Comparator: "IN", LeftHandValue: 1, RightHandValue: [] }, false],
  [{ Comparator: "!=", LeftHandValue: [1, 2], RightHandValue: 2 }, false],
  [{ Comparator: "==", LeftHandComparison: { Comparator: "AND" }, RightHandValue: true }, true],
  [{ Comparator: "===", ...selects("answer", "many", "1"), RightHandValue: "b" }, true],
  [{ Comparator: "and" }, false],
  [{ Comparator: "AND", Comparisons: null }, true],
])("%j holds: %j", (comparison, holds) => expect(compare(comparison, run)).toBe(holds));

test("a text shows what is known, and leaves the rest as the office wrote it", () => {
  // Only the inner braces match, so the outer pair stays around "1,b".
  expect(
    populateMessageTemplate("{{answer.many}} {answer.none} {a b}\\n{currentTask.Goods.1.Width}", run),
  ).toBe("{1,b} {answer.none} {a b}\n4");
});

test("a value that can't be read keeps no question from the driver", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  // Reading `Storage` of this bare task throws; the placeholder stays and one warning is logged.
  const broken = { ...run, stateValues: { currentTask: new EoConsolidatedTask() } };
  expect(populateMessageTemplate("{currentTask.Storage.Name}", broken)).toBe("{currentTask.Storage.Name}");
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test.each([
  { TriggeredBy: [{ Content: ["Task"] }] },
  { TriggeredBy: [[{ Content: "Task" }]] },
  { TriggeredBy: [["Task"]] },
  { Triggers: [{ Questions: { Key: "a" } }] },
])("questions that would come up at the wrong place are refused: %j", (question) => {
  expect(() => read(question)).toThrow(/^Not a list/);
});
