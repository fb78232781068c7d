import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { settle } from "../../testing/memorySession";
import { questionedDriver } from "../../testing/questionedDriver";
import { EoStoreQuestionnaireAnswer } from "./EoStoreQuestionnaireAnswer";

// A day for each test: the throttles remember their last run.
let day = 0;
beforeEach(() => {
  day += 1;
  vi.useFakeTimers({ now: new Date(2027, 8, day, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const at = (...hook: unknown[]) => ({ TriggeredBy: [[{ Content: hook }]] });

test("answers given offline reach the office once, each value of its kind, after a restart", async () => {
  const { driver, dialogs } = await questionedDriver([
    {
      ...at("Tasks", "StartRide"),
      Key: "ready",
      QuestionType: "Select",
      Title: "Ready?",
      Options: [
        { Title: "Yes", Value: 1 },
        { Title: "No", Value: "0" },
      ],
      Triggers: [{ TriggerType: "Equals", Value: 1, QuestionKeys: ["facts", "secret"] }],
    },
    { Key: "facts", QuestionType: "AutoAnswer", AnswerValue: [null, 2.5, "7", [1, "a"], true] },
    { Key: "secret", QuestionType: "AutoAnswer", DontSend: true },
    { ...at("Task", "FinishTask"), Key: "paid", QuestionType: "Text", Title: "Paid?" },
  ]);
  driver.network.isOnline = false;
  driver.network.cut();
  const starts = driver.session.Questionnaires.triggerHook(["Tasks", "StartRide"], { RideId: 1 });
  await settle(10);
  await driver.restartApp();
  const startsAgain = driver.session.Questionnaires.triggerHook(["Tasks", "StartRide"], { RideId: 1 });
  await settle(10);
  dialogs.answer("Yes");
  await expect(startsAgain).resolves.toBe(true);
  const [stop] = driver.session.ConsolidatedTasks.Items;
  const ends = driver.session.Questionnaires.triggerHook(["Task", "FinishTask"], { TaskId: stop!.TaskId });
  await settle(10);
  dialogs.answer("12");
  await expect(ends).resolves.toBe(true);
  await settle(10);
  await driver.restartApp();
  driver.network.isOnline = true;
  await settle(60_000);
  void starts;

  expect(driver.company.QuestionnaireAnswers).toMatchObject([
    {
      RootQuestion: "ready",
      QuestionnaireId: 28,
      OperatorId: 1,
      RideId: 1,
      ActiveTaskId: [],
      Answers: {
        Items: [
          { Key: "ready", AnswerType: "Select", Value: [1] },
          { Key: "facts", AnswerType: "AutoAnswer", Value: [null, 2.5, "7", [1, "a"], true] },
        ],
      },
    },
    {
      RootQuestion: "paid",
      RideId: null,
      ActiveTaskId: stop!.Tasks.map(({ TaskId }) => TaskId),
      Answers: { Items: [{ Key: "paid", AnswerType: "Text", Value: ["12"] }] },
    },
  ]);
  expect(driver.company.QuestionnaireAnswers[1]?.Answers.Items).toHaveLength(1);
  expect(driver.store.rows(EoStoreQuestionnaireAnswer)).toEqual([]);
  expect(dialogs.asked).toEqual(["Ready?", "Ready?", "Paid?"]);
});
