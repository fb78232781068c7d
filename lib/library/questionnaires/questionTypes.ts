/** The kinds of questions: each asks the driver or finds the answer itself, and gives the values of the answer. */
import type { ControllerBase } from "../../base/ControllerBase";
import { EoQVResult } from "../../base/EoQVResult";
import { KVOError } from "../../base/KVOError";
import { kvouiProxy } from "../../base/kvouiProxy";
import { ageInYears } from "../../helpers";
import { referenceAnswers } from "../lookupTables/referenceAnswers";
import type { EoQuestion } from "./EoQuestion";
import { emptySecrets } from "./emptySecrets";
import {
  compare,
  ensureArray,
  populateMessageTemplate,
  type Readable,
  valueAt,
  valueGetter,
} from "./expressions";
import type { Questionnaire } from "./Questionnaire";
import type { QuestionnaireSession } from "./QuestionnaireSession";

/** For whom a question is asked. */
export interface Asker extends Pick<ControllerBase, "rescheduleTimerInSession" | "cancelTimer" | "log"> {
  readonly Session: Pick<QuestionnaireSession, "Quorva" | "startLongRunningTask" | "stopLongRunningTask">;
}

/**
 * What a question reads of its questionnaire. Kept this narrow, a plain object can stand in for
 * one.
 */
type Run = Readable & Pick<Questionnaire, "hook" | "triggerData" | "UniqueId" | "about" | "answers">;
/**
 * Gives the values of the answer as a list; an empty list means that there is no answer. Without a
 * screen the promise of a question for the driver rejects.
 */
type QuestionType = (question: EoQuestion, run: Run, asker: Asker) => Promise<readonly unknown[]>;

/**
 * After this time a request to the server is withdrawn, so that the driver can go on.
 */
const serverPatienceMs = 4000;
/** Until then nothing shows that the app waits: most answers are faster. */
const waitSignMs = 300;

function dialogs() {
  const { Notifications } = kvouiProxy.kvoUiLib();
  if (!Notifications) throw new KVOError("There is no screen on which to ask the driver");
  return Notifications;
}

/** The driver has to answer. */
const notificationDefaults = ({ Title, WhenToShow }: EoQuestion, { UniqueId }: Run) => ({
  title: Title ?? "",
  canCancel: false,
  whenToShow: WhenToShow,
  uniqueId: UniqueId,
});

/** A dialog that can't do its work lets the driver go without an answer. */
const given = (value: unknown) => (value === undefined ? [] : [value]);

// Asked of the driver

const askToRead: QuestionType = async (question, run) => {
  // A text that is null or undefined becomes empty before the template is filled, so the driver
  // never reads "null".
  const text = valueGetter(question.MessageSelector, question.Message, run);
  const content = populateMessageTemplate(String(text ?? ""), run);
  return given(
    await dialogs()
      .showNotification({ ...notificationDefaults(question, run), content })
      .answer(),
  );
};

const askToChoose: QuestionType = async (question, run) => {
  const collection = optionsOf(question, run);
  // Nobody can be held to a choice that he doesn't have.
  if (!collection.length) return [];
  const dialog = dialogs().showSelectList({
    ...notificationDefaults(question, run),
    containerCssId: "selectQuestionType",
    collection,
    columnPropertyNames: ["Title"],
  });
  const chosen = await dialog.answer();
  return chosen ? [chosen.Value] : [];
};

/**
 * Only the first selector counts; without one the question's own options are shown. With the
 * mapping `{ Title: "Name", Value: "Id" }` the item `{ Name: "Delft", Id: 7 }` becomes `{ Title:
 * "Delft", Value: 7 }`: the driver sees the title, the answer holds the value.
 */
function optionsOf(
  { Options, OptionsSelector }: EoQuestion,
  run: Run,
): { Title?: unknown; Value?: unknown }[] {
  const [source] = OptionsSelector;
  if (!source) return Options;
  const { Selector, Mapping } = source;
  return ensureArray(valueGetter(Selector, [], run)).map((item) => ({
    Title: valueAt(item, [Mapping.Title], ""),
    Value: valueAt(item, [Mapping.Value], undefined),
  }));
}

/**
 * One list for both the type and the check at run time in `askForText`.
 */
const inputTypes = ["text", "number", "date", "datepicker", "barcode"] as const;
type InputType = (typeof inputTypes)[number];

const askToEnter = (question: EoQuestion, run: Run, inputType: InputType, headerTitle?: string) =>
  dialogs()
    .showInputQuery({ ...notificationDefaults(question, run), inputType, headerTitle })
    .answer();

const askForText: QuestionType = async (question, run) => {
  // An input type that isn't in the list, or none at all, asks for plain text.
  const inputType = inputTypes.find((type) => type === question.InputType) ?? "text";
  const text = await askToEnter(question, run, inputType);
  // An empty text skips the conversion, which would make "NaN" of it.
  return given(text && inputType === "number" ? plainNumber(text) : text);
};

/** "007" is 7. A number with more digits than a computer's number holds stays as it was typed. */
function plainNumber(text: string): string {
  // "1.50" becomes 1.5, and is sent as "1.5".
  const number = Number.parseFloat(text);
  // Above 9007199254740991 neighbouring whole numbers can no longer be told apart, so converting a
  // long barcode could change its digits.
  return Math.abs(number) > Number.MAX_SAFE_INTEGER ? text : String(number);
}

/** By a dialog that some screens have, and that tells its answer to `onConfirm`. */
const askBy = (
  show: "showSingleDigit" | "showThreeDimensions",
  question: EoQuestion,
  run: Run,
): Promise<unknown> | undefined => {
  const screen = dialogs();
  // Answers undefined itself, not a promise of it, so that the caller can see at once that it
  // needs another dialog.
  if (!screen[show]) return undefined;
  // Only `onConfirm` settles this promise: until the dialog calls it, the question stays open.
  return new Promise((onConfirm) => screen[show]?.({ ...notificationDefaults(question, run), onConfirm }));
};

/**
 * `??` looks at what `askBy` returns before anything is awaited, so the number input opens only
 * where the digit dialog is missing. What is typed there goes on as it is, without `plainNumber`.
 */
const askForDigit: QuestionType = async (question, run) =>
  given(await (askBy("showSingleDigit", question, run) ?? askToEnter(question, run, "number")));

/**
 * Gives length, width and height in this order, from one dialog or from three inputs in turn.
 */
const askForSize: QuestionType = async (question, run) => {
  const dimensions = askBy("showThreeDimensions", question, run);
  if (dimensions) return ensureArray(await dimensions);
  const texts = kvouiProxy.kvoUiLib().TxtAll?.controllers.QuestionnaireController;
  const sizes: unknown[] = [];
  for (const side of ["Length", "Width", "Height"]) {
    // Each input is awaited before the next one opens. An undefined answer is kept too, so that
    // the other sizes don't move to another place.
    sizes.push(await askToEnter(question, run, "number", texts?.[side] ?? side));
  }
  return sizes;
};

const askForPicture: QuestionType = async (question, run) => {
  const { hook, triggerData, about, answers } = run;
  // Only an explicit false counts: when `DontSend` is left out, the picture doesn't wait. If it
  // waits, the request carries the values of all answers so far in one flat list.
  const waits = about && question.DontSend === false;
  const request = {
    ...notificationDefaults(question, run),
    QuestionnaireKey: question.Key,
    QuestionnaireHook: hook,
    RideId: triggerData.RideId,
    WaitsWith: waits ? answers.flatMap(({ Value }) => Value) : undefined,
  };
  return given(await dialogs().showImagePicker(request).answer());
};

/** Days are compared at noon, which no change of the clocks moves to another day. */
const askForDay =
  (measure: (noon: Date) => number): QuestionType =>
  async (question, run) => {
    const day = await askToEnter(question, run, question.InputType === "datemask" ? "date" : "datepicker");
    // A date with a time but no zone is read as local time, whereas "2027-07-01" alone would be
    // midnight UTC, which is still 30 June in Los Angeles.
    return day ? [measure(new Date(`${day}T12:00`))] : [];
  };

/**
 * Whole seconds. Over a change of the clocks, noon to noon is 23 or 25 hours, so elapsed time
 * isn't always a multiple of 86400.
 */
const inSeconds = (milliseconds: number) => Math.round(milliseconds / 1000);
const noonToday = () => new Date().setHours(12, 0, 0, 0);

// Answered without the driver

const answerItself: QuestionType = async ({ Comparisons, AnswerSelector, AnswerValue }, run) => [
  ...Comparisons.map((comparison) => compare(comparison, run)),
  ...(AnswerSelector.length ? ensureArray(valueGetter(AnswerSelector, null, run)) : []),
  ...(AnswerValue === undefined ? [] : ensureArray(AnswerValue)),
];

/**
 * Sends a request with the parameters of the first record and gives the whole answer as one value.
 * Two timers run beside it: one shows that the app waits, the other withdraws the request. A
 * failed request rejects here too, after both timers are cancelled.
 */
const askServer: QuestionType = async ({ RequestType = "", RequestParams }, run, asker) => {
  const parameters = Object.entries(RequestParams[0] ?? {});
  // A list is a selector to look up, anything else is sent as it is. Names and values go out as
  // two lists, so their order has to stay the same.
  const values = parameters.map(([, value]) =>
    Array.isArray(value) ? valueGetter(value, value, run) : value,
  );
  // "RequestTasks" and "EoQVRequestTasks" both give "EoQVResponseTasks". An answer that isn't
  // registered under its name is read as an `EoQVResult`.
  const answerName = `EoQV${RequestType.replace(/^(eo)?(qv)?request/i, "Response")}`;
  // Does nothing until `sendRequest` hands over its way to cancel, so the timer can call it at any
  // moment.
  let withdraw = () => {};
  let showsWaiting = false;
  asker.rescheduleTimerInSession("Waiting", waitSignMs, () => {
    showsWaiting = true;
    asker.Session.startLongRunningTask();
  });
  // The driver waits in front of the screen, maybe without a connection.
  asker.rescheduleTimerInSession("Request", serverPatienceMs, () => withdraw());
  try {
    const answer = await asker.Session.Quorva.sendRequest(
      RequestType,
      referenceAnswers.get(answerName) ?? EoQVResult,
      true,
      parameters.map(([name]) => name),
      values,
      false,
      (cancel) => {
        withdraw = cancel;
      },
    );
    return [emptySecrets(answer)];
  } finally {
    asker.cancelTimer("Request");
    asker.cancelTimer("Waiting");
    // Stops only what was started: an answer within 300 ms never showed the sign.
    if (showsWaiting) asker.Session.stopLongRunningTask();
  }
};

/** What the office's questions may call, by its path. Nothing else of the app is within their reach. */
export const allowedFunctionCalls = new Map<string, (...values: unknown[]) => unknown>();

/**
 * `["kvolib", "Depots", "find"]` looks for "Depots.find" in the map. Another source or an unknown
 * path is logged and gives no answer, so the questionnaire isn't broken by it.
 */
const callFunction: QuestionType = async ({ FunctionSelector, FunctionArguments }, run, asker) => {
  const [source, ...path] = FunctionSelector;
  const call = source === "kvolib" ? allowedFunctionCalls.get(path.join(".")) : undefined;
  if (!call) {
    asker.log(`function ${path.join()} not found in ${source}`);
    return [];
  }
  // A selector goes before a fixed value, which is passed on even when it is null.
  const values = FunctionArguments.map(({ Selector, Value }) =>
    Selector ? valueGetter(Selector, [], run) : Value,
  );
  // Waits for a promise but takes a plain result too. A list that comes back stays one value: it
  // isn't spread over the answer.
  return [await call(...values)];
};

/**
 * Looked up by the `QuestionType` of a question. A type that isn't here gives undefined, which the
 * caller has to expect.
 */
export const questionTypes: ReadonlyMap<string, QuestionType> = new Map([
  ["Alert", askToRead],
  ["Select", askToChoose],
  ["Text", askForText],
  ["SingleDigit", askForDigit],
  ["ThreeDimensions", askForSize],
  ["Picture", askForPicture],
  ["Timestamp", askForDay((noon) => inSeconds(noon.getTime()))],
  ["TimestampElapsed", askForDay((noon) => inSeconds(noonToday() - noon.getTime()))],
  ["TimestampAgeYears", askForDay((noon) => ageInYears(noon))],
  ["AutoAnswer", answerItself],
  ["QuorvaRequest", askServer],
  ["FunctionCall", callFunction],
]);
