/**
 * What an office can ask its drivers, for whoever shows the app. Four chains of questions: how a stop was paid, what is wrong
 * with a good, and how a ride began and ended. It is fetched only when somebody wants them asked.
 */
import { type QuestionTexts, questionTextsIn } from "./texts";

type Values = Readonly<Record<string, number>>;

/**
 * Compares with undefined because 0 is a real answer: after("Equals", "picture", 0) must keep its
 * Value. Only a trigger without a number, such as "Always", goes without.
 */
const after = (TriggerType: "Always" | "Equals" | "LT" | "GT", key: string, Value?: number) => ({
  TriggerType,
  ...(Value !== undefined && { Value }),
  QuestionKeys: [key],
});

/** Holds the driver up until he has answered. */
const holdsUp = { SideEffect: [{ SideEffectType: "Block" }] };
/**
 * For the questions about paying and about a good. Those at the start and end of a ride have no
 * WhenToShow, and only the first of each holds the driver up.
 */
const atOnce = { ...holdsUp, WhenToShow: "now" };
/**
 * Marks the first question of a chain with the event that starts it, such as a good that gets
 * trace type 8. The other questions have no hook and come up only through the QuestionKeys of an
 * earlier one.
 */
const at = (...Content: (string | number)[]) => ({ TriggeredBy: [[{ TriggeredByType: "Hook", Content }]] });

/**
 * The questions refer to each other by key. The compiler doesn't check the keys given to after, so
 * each must be that of a question in this list.
 */
function questionsIn(texts: QuestionTexts) {
  const asked = (Key: keyof QuestionTexts["questions"], QuestionType: string, Triggers: object[]) => ({
    Key,
    QuestionType,
    Title: texts.questions[Key],
    Triggers,
  });
  const text = (key: keyof QuestionTexts["questions"], ...next: object[]) => asked(key, "Text", next);
  const picture = (key: keyof QuestionTexts["questions"], ...next: object[]) => asked(key, "Picture", next);
  // The options keep the order in which the names are written. A name that texts.answers lacks
  // would pass the cast and lose its Title in the JSON.
  const select = (key: keyof QuestionTexts["questions"], values: Values, ...next: object[]) => ({
    ...asked(key, "Select", next),
    Options: Object.entries(values).map(([name, Value]) => ({
      Title: texts.answers[name as keyof QuestionTexts["answers"]],
      Value,
    })),
  });
  // Not for every yes and no: addPicture and addAnother count yes as 0, which is why their
  // triggers wait for 0.
  const yesOrNo = { yes: 1, no: 0 };

  // The numbers in the triggers are those of the options. For "paid", less than 2 means by card or
  // in cash, so only then does the amount follow. For "notPrepared", 0 asks first what went wrong
  // and anything above 0 goes straight to the remarks. All answers about the ferry end up at
  // "overnight", some by way of "whichFerry" or "tonnage".
  return [
    {
      ...select("paid", { byCard: 0, inCash: 1, notPaid: 2 }, after("LT", "amountPaid", 2)),
      ...at("Task", "FinishTask"),
      ...atOnce,
    },
    { ...text("amountPaid"), ...atOnce, InputType: "text" },

    {
      ...text("problem", after("Always", "addPicture")),
      ...at("Good", "TraceTypeChanged", 8),
      ...atOnce,
      InputType: "text",
    },
    { ...select("addPicture", { yes: 0, no: 1 }, after("Equals", "picture", 0)), ...atOnce },
    { ...picture("picture", after("Always", "addAnother")), ...atOnce },
    { ...select("addAnother", { yes: 0, no: 1 }, after("Equals", "otherPicture", 0)), ...atOnce },
    { ...picture("otherPicture"), ...atOnce },

    {
      ...select("prepared", yesOrNo, after("Equals", "notPrepared", 0)),
      ...at("Tasks", "StartRide"),
      ...holdsUp,
    },
    select(
      "notPrepared",
      { papersMissing: 1, loadNotReady: 2, vehicleNotReady: 3, somethingElse: 0 },
      after("Equals", "whatWentWrong", 0),
      after("GT", "remarksAtStart", 0),
    ),
    text("whatWentWrong", after("Always", "remarksAtStart")),
    text("remarksAtStart"),

    { ...select("report", yesOrNo, after("Equals", "toll", 1)), ...at("Tasks", "EndRide"), ...holdsUp },
    select(
      "toll",
      { yes: 1, no: 0, amountOpen: 2 },
      after("Equals", "tollAmount", 1),
      after("Equals", "ferry", 0),
      after("Equals", "ferry", 2),
    ),
    text("tollAmount", after("Always", "ferry")),
    select(
      "ferry",
      { no: 0, ferryAtDamwijk: 1, otherFerry: 2 },
      after("Equals", "overnight", 0),
      after("Equals", "tonnage", 1),
      after("Equals", "whichFerry", 2),
    ),
    text("whichFerry", after("Always", "tonnage")),
    text("tonnage", after("Always", "overnight")),
    select("overnight", yesOrNo, after("Always", "remarksAtEnd")),
    text("remarksAtEnd"),
  ];
}

/** The office's answer to who asks for its questions. */
export const questionResponse = (languageKey?: string) => ({
  Id: 25,
  QuestionnaireId: 489,
  Questionnaires: JSON.stringify(questionsIn(questionTextsIn(languageKey))),
  type: "ResponseQuestionnaires",
});
