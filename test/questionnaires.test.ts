/*
 * Lets the office put questions to the driver at certain moments and compares his answers with
 * what the server receives. The first test hangs a chain of all the listed kinds on the start of a
 * ride, and the second hangs one question on the end of a stop. Both store the questionnaire on
 * the server before the login, and wait until the app has loaded its questions before they touch
 * what triggers them.
 */
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { textProblemsOf } from "./screenCheck";

const device = useDriversApp();

/**
 * at("Tasks", "StartRide") gives { TriggeredBy: [[{ Content: ["Tasks", "StartRide"] }]] }.
 */
const at = (...hook: unknown[]) => ({ TriggeredBy: [[{ Content: hook }]] });

/** The office asks them one after the other. */
function chain([first, ...others]: readonly object[]): object {
  // Each question carries the rest of the chain inside its own trigger: of a, b and c, a holds b,
  // and b holds c. The last has an empty list, which ends the recursion.
  return { ...first, Triggers: others.length ? [{ TriggerType: "Always", Questions: [chain(others)] }] : [] };
}

function officeAsks(questions: readonly object[]) {
  // The id has to be the same in the settings and in the questionnaire, as the settings name the
  // one that applies. The questions themselves travel as JSON text.
  const { CompanySettings, Questionnaires } = device.server.data;
  CompanySettings.assign({ VersionKarvo: "2020.2.27.#0", QuestionnaireId: 28 });
  Questionnaires.assign({ QuestionnaireId: 28, Questionnaires: JSON.stringify(questions) });
}

const confirm = () => device.page.locator("#btnNotification2:not(.disabled)").tap();
/**
 * Returns a function instead of acting at once, so that the table below can hold the steps and the
 * test can run each when its question shows.
 */
const enter = (text: string) => () => device.page.locator("#notificationInput").fill(text);
const choose = (text: string) => () => device.page.getByText(text, { exact: true }).tap();

async function choosePicture() {
  // The office doesn't get this name: the expected answer is a new one that begins with ZQT and
  // keeps the ending.
  const file = { name: "damage.jpg", mimeType: "image/jpeg", buffer: Buffer.from("photo") };
  await device.page.setInputFiles("#notificationPhotoUploadInput", file);
}

const Title = "Welche Schäden am Fahrzeug oder an der Ladungssicherungsausrüstung sind dir aufgefallen?";

/** Each kind of question: what the driver does, and what the office gets. */
const kinds: { question: object; answers?: (() => Promise<unknown>)[]; value: unknown }[] = [
  {
    question: { QuestionType: "Alert", Message: "Hello {currentRide.RideId}\\nGood morning" },
    answers: [async () => {}],
    value: [true],
  },
  {
    question: {
      QuestionType: "Select",
      Options: [
        { Title: "Keine", Value: 0 },
        { Title: "Ladungssicherungsausrüstung beschädigt", Value: "1" },
      ],
    },
    answers: [choose("Keine")],
    value: [0],
  },
  { question: { QuestionType: "Text" }, answers: [enter("a scratch")], value: ["a scratch"] },
  { question: { QuestionType: "Text", InputType: "number" }, answers: [enter("007")], value: ["7"] },
  { question: { QuestionType: "SingleDigit" }, answers: [enter("5")], value: ["5"] },
  {
    question: { QuestionType: "ThreeDimensions" },
    answers: [enter("120"), enter("80"), enter("15")],
    value: ["120", "80", "15"],
  },
  { question: { QuestionType: "Timestamp" }, answers: [enter("2024-02-29")], value: [expect.any(Number)] },
  {
    question: { QuestionType: "TimestampAgeYears", InputType: "datemask" },
    answers: [enter("29-02-2000")],
    value: [expect.any(Number)],
  },
  {
    question: { QuestionType: "TimestampElapsed" },
    answers: [enter("2024-02-29")],
    value: [expect.any(Number)],
  },
  {
    question: { QuestionType: "Picture" },
    answers: [choosePicture],
    value: [expect.stringMatching(/^ZQT.*\.jpg$/)],
  },
  {
    question: { QuestionType: "QuorvaRequest", RequestType: "RequestVehicles" },
    value: [expect.objectContaining({ type: "ResponseVehicles" })],
  },
  { question: { QuestionType: "FunctionCall", FunctionSelector: ["kvolib", "stop"] }, value: [] },
  {
    question: { QuestionType: "AutoAnswer", AnswerValue: [null, 1.5, "7", [1]] },
    value: [null, 1.5, "7", [1]],
  },
];

test("a driver answers each kind of question before his ride starts, and the office gets it as he gave it", async () => {
  const { page, server } = device;
  // Only the first question gets the hook, since the others follow from its triggers. The keys are
  // the positions in the table, "0" to "12".
  officeAsks([
    {
      ...chain(kinds.map(({ question }, i) => ({ Title, Key: `${i}`, ...question }))),
      ...at("Tasks", "StartRide"),
    },
  ]);
  await device.logIn();
  await device.tasksShow();
  await page.waitForFunction(
    () => m.Session.Questionnaires.questions.length && m.Session.RidesList.Items.length,
  );
  await page.locator(".startRideButton").first().tap();
  const problems: string[] = [];
  // Kinds without answers are passed over here, because the app gets through them without the
  // driver. Three dimensions need three rounds of typing and confirming, which together become one
  // value.
  for (const [i, { answers = [] }] of kinds.entries()) {
    for (const answer of answers) {
      await page.locator("#notification.visible", { hasText: Title }).waitFor();
      // Problems are collected and judged at the end, so one bad text doesn't hide those of later
      // questions. The picture of the third dimension, for example, is named question-5-2.
      problems.push(...(await textProblemsOf(page, `question-${i}-${answers.indexOf(answer)}`)));
      await answer();
      await confirm();
    }
  }
  // Only then they belong to something.
  await page.locator("#notification.visible", { hasText: "Start ride" }).waitFor();
  // All questions are answered by now, yet nothing may have left the phone until the start itself
  // is confirmed.
  expect(server.data.QuestionnaireAnswers).toEqual([]);
  await confirm();
  // Until the answers arrive the optional chain gives undefined, and the poll tries again. The
  // values must come in the order of the table.
  await expect
    .poll(() => server.data.QuestionnaireAnswers[0]?.Answers.Items.map(({ Value }) => Value), {
      timeout: 20_000,
    })
    .toEqual(kinds.map(({ value }) => value));
  expect(problems).toEqual([]);
});

test("a stop ends once the driver has told what the office wants to know, though the app starts anew meanwhile", async () => {
  const { page, server } = device;
  const next = (caption: string) =>
    page.locator(".ui-page.visible .btnTaskNext:not(.disabled)", { hasText: caption });
  // Stops at the open question without answering it. The first call leaves it so for the reload,
  // and after the second it is answered.
  const finish = async () => {
    await next("Finish").tap();
    await choose("Successful")();
    await confirm();
    await page.getByText("Paid?").waitFor();
  };
  // One entry for each way in which a stop can end here, each in a list of its own.
  const ends = ["FinishTask", "FinishWithProblemState"].map((action) => [{ Content: ["Task", action] }]);
  const Options = [{ Title: "By card", Value: 0 }];
  officeAsks([{ TriggeredBy: ends, Key: "paid", QuestionType: "Select", Title: "Paid?", Options }]);
  await device.logIn();
  await page.waitForFunction(() => m.Session.Questionnaires.questions.length);
  await page.tap('.taskContent[data-task-id="6"]');
  await next("Accept").tap();
  await next("Arrival").tap();
  await page.locator("#taskForm.visible").waitFor();
  // The name is stored before the reload, so finding it at the office shows that the stop's own
  // data outlived the restart too.
  await page.evaluate(() => {
    const stop = m.Session.ConsolidatedTasks.Current!;
    stop.Storage.Completion.Name = "Noor";
    return stop.persist();
  });
  await finish();

  await page.reload();
  await device.tasksShow();
  await page.getByText("Continue with load 6").tap();
  await finish();
  await choose("By card")();
  await confirm();
  await page.locator("#tasks.visible").waitFor();
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  expect(server.data.lookupTask(6)?.Completion.Name).toBe("Noor");
  // The lists must be equally long, so the question that was shown twice may bring only one set of
  // answers.
  expect(server.data.QuestionnaireAnswers).toMatchObject([
    { RootQuestion: "paid", ActiveTaskId: [6], Answers: { Items: [{ Key: "paid", Value: [0] }] } },
  ]);
});
