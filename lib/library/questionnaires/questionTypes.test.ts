/*
 * Puts single questions to the `questionTypes` table and compares the list of values that comes
 * back. `answerTo` installs a fake screen, starts the question and types the answer; a question
 * that needs no driver is called without one. The clock is fake, so the day questions can be asked
 * late in the evening in several time zones. The fake screen and the table of allowed calls are
 * shared by the whole module, so the tests put them back.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setKvoUILib } from "../../base/kvouiProxy";
import { make } from "../../helpers/make";
import { QuestionDialogs } from "../../testing/questionedDriver";
import { EoQuestion } from "./EoQuestion";
import { type Asker, allowedFunctionCalls, questionTypes } from "./questionTypes";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  setKvoUILib({} as never);
});

/**
 * `stateValues` is what the selectors below walk through: `["depots"]` reaches the list,
 * `["depots", 0, "Id"]` reaches 7.
 */
const run = {
  UniqueId: "key_1",
  hook: ["Task"],
  triggerData: {},
  about: undefined,
  answers: [],
  stateValues: { depots: [{ Name: "Delft", Id: 7 }] },
  answerOf: () => undefined,
};
/**
 * Empty will do: only server requests and a call that isn't found use the asker.
 */
const asker = {} as Asker;

async function answerTo(question: object, typed?: string) {
  const dialogs = new QuestionDialogs();
  setKvoUILib({ Notifications: { showInputQuery: dialogs.show, showSelectList: dialogs.show } } as never);
  const asked = make(EoQuestion, question);
  // Not awaited yet: the question runs up to its dialog at once, and only then is there something
  // to answer. Awaiting here would wait for an answer that nobody has typed.
  const answer = questionTypes.get(asked.QuestionType)?.(asked, run, asker);
  if (typed) dialogs.answer(typed);
  return answer;
}

test.each(["America/Los_Angeles", "Europe/Amsterdam", "Pacific/Auckland"])(
  "a day in %s is the driver's own",
  async (zone) => {
    vi.stubEnv("TZ", zone);
    // Half past eleven in the evening of 2 July, local time. In Los Angeles it is 3 July by UTC
    // already, so a day taken from UTC would come out wrong. The zone has to be set first, because
    // this date is built in it.
    vi.setSystemTime(new Date(2027, 6, 2, 23, 30));
    const daySeconds = 24 * 60 * 60;
    const noon = (day: number) => new Date(2027, 6, day, 12).getTime() / 1000;
    expect(await answerTo({ QuestionType: "Timestamp" }, "2027-07-01")).toEqual([noon(1)]);
    expect(await answerTo({ QuestionType: "TimestampElapsed" }, "2027-07-02")).toEqual([0]);
    // From noon on 30 June to noon on 2 July is 172800 seconds, whatever the hour is now.
    expect(await answerTo({ QuestionType: "TimestampElapsed" }, "2027-06-30")).toEqual([2 * daySeconds]);
    expect(await answerTo({ QuestionType: "TimestampAgeYears" }, "2026-07-02")).toEqual([1]);
    expect(await answerTo({ QuestionType: "TimestampAgeYears" }, "2026-07-03")).toEqual([0]);
  },
);

test.each([
  ["007", "7"],
  ["1.50", "1.5"],
  ["00340123450000000018", "00340123450000000018"],
])("the number %s arrives as %s", async (typed, sent) => {
  // The last code has 20 digits: read as a number it would lose its zeros and be rounded, so it
  // stays as typed.
  expect(await answerTo({ QuestionType: "Text", InputType: "number" }, typed)).toEqual([sent]);
});

test.each([
  ["SingleDigit", "showSingleDigit", 7, [7]],
  ["ThreeDimensions", "showThreeDimensions", [1, 2, 3], [1, 2, 3]],
])("a %s is asked by its own dialog, where the screen has one", async (QuestionType, show, told, answer) => {
  const Notifications = { [show]: ({ onConfirm }: { onConfirm(value: unknown): void }) => onConfirm(told) };
  setKvoUILib({ Notifications } as never);
  expect(await questionTypes.get(QuestionType)?.(make(EoQuestion, { QuestionType }), run, asker)).toEqual(
    answer,
  );
});

test("choices come from a list that the app has, and stand for what the office needs of it", async () => {
  const source = { Selector: ["depots"], Mapping: { Title: "Name", Value: "Id" } };
  expect(await answerTo({ QuestionType: "Select", OptionsSelector: [source] }, "Delft")).toEqual([7]);
});

test("a question calls only what is meant for it, with the values that it names", async () => {
  allowedFunctionCalls.set("Depots.find", (...values) => values);
  // The first argument is looked up and gives 7; the second has no selector, so its null is passed
  // on as it is.
  const FunctionArguments = [{ Selector: ["depots", 0, "Id"] }, { Value: null }];
  const question = {
    QuestionType: "FunctionCall",
    FunctionSelector: ["kvolib", "Depots", "find"],
    FunctionArguments,
  };
  expect(await answerTo(question)).toEqual([[7, null]]);
  allowedFunctionCalls.clear();
});
