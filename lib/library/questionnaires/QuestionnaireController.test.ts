/*
 * Plays the office's questionnaires through a whole app with a stubbed server, store and dialogs.
 * Most tests follow one path: questionedDriver gets the office's questions, a hook is raised,
 * settle lets the app work until a dialog is open, and dialogs answers it. They then look at the
 * verdict of the hook, at dialogs.asked for what the driver saw, and at what arrived at the
 * company or is left in the store. The order matters, because an answer given before settle has
 * let the dialog open would find no question.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { kvouiProxy } from "../../base/kvouiProxy";
import { stubLocalStore } from "../../testing/localStore";
import { settle } from "../../testing/memorySession";
import { questionedDriver } from "../../testing/questionedDriver";
import { EoStoreQuestionnaireAnswer } from "./EoStoreQuestionnaireAnswer";
import type { Undecided } from "./HasQuestionnaires";
import { questionnaireHook } from "./questionnaireHook";

beforeEach(() => {
  // Months count from 0, so this is 1 September 2027, 8:00 local time. Timers stand still until a
  // test moves the clock.
  vi.useFakeTimers({ now: new Date(2027, 8, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Builds the condition under which a question comes up. The leading part of a hook is enough:
 * at("Task") is met by ["Task", "StartTask", 3] and by ["Task", "FinishTask"] alike.
 */
const at = (...hook: unknown[]) => ({ TriggeredBy: [[{ Content: hook }]] });

// "Yes" has the number 1 as its value, which equals the trigger's 1 and leads to facts and secret.
// The values of facts mix null, numbers, text, a list and a boolean, so any step that turned them
// into texts would show. The answer to secret counts within the run but is missing from what the
// office gets, because of DontSend.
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
  // This run is cut short by the restart while its question is open, so its promise isn't awaited.
  // Nothing was answered yet, and "Ready?" therefore stands twice in dialogs.asked.
  const starts = driver.session.Questionnaires.triggerHook(["Tasks", "StartRide"], { RideId: 1 });
  await settle(10);
  await driver.restartApp();
  const startsAgain = driver.session.Questionnaires.triggerHook(["Tasks", "StartRide"], { RideId: 1 });
  await settle(10);
  dialogs.answer("Yes");
  await expect(startsAgain).resolves.toBe(true);
  const [stop] = driver.session.ConsolidatedTasks.Items;
  // Without a third argument the answers wait for nothing and may go out at once; here just the
  // missing network holds them back.
  const ends = driver.session.Questionnaires.triggerHook(["Task", "FinishTask"], { TaskId: stop!.TaskId });
  await settle(10);
  dialogs.answer("12");
  await expect(ends).resolves.toBe(true);
  await settle(10);
  // Both records are still unsent here, so after this restart they can come from the store alone.
  await driver.restartApp();
  driver.network.isOnline = true;
  await settle(60_000);
  void starts;

  // The first hook named no task, which leaves ActiveTaskId empty. The second named one task, yet
  // the record lists all tasks of its stop; its RideId wasn't given and becomes null.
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
  // A record is deleted after it was sent, so a row left here would go out a second time.
  expect(driver.store.rows(EoStoreQuestionnaireAnswer)).toEqual([]);
  expect(dialogs.asked).toEqual(["Ready?", "Ready?", "Paid?"]);
});

const hook = ["Task", "StartTask", 3];
const question = { Key: "q", Title: "Question" };
/**
 * Its own key stands in the trigger that the table below adds, so each answer puts the same
 * question into the queue again.
 */
const loop = { ...at("Task"), Key: "loop", QuestionType: "AutoAnswer", AnswerValue: 1 };

// Each row is a question that can't be answered properly, or that has no end. The fields of asks
// are laid over a question with the key "first", and happens names the method of dialogs that is
// called without an argument. In the last row the run stops with an error after 1000 answers, and
// those given until then are kept.
test.each<{ what: string; asks: object; happens?: "drop" | "answer"; answers?: unknown[] }>([
  { what: "the dialog is dropped", asks: question, happens: "drop" },
  { what: "the list is empty", asks: { ...question, QuestionType: "Select" } },
  { what: "the camera fails", asks: { ...question, QuestionType: "Picture" }, happens: "answer" },
  { what: "the server is away", asks: { QuestionType: "QuorvaRequest", RequestType: "RequestVehicles" } },
  {
    what: "nothing may be called",
    asks: { QuestionType: "FunctionCall", FunctionSelector: ["kvolib", "stop"] },
  },
  { what: "only a newer app knows the question", asks: { QuestionType: "Hologram" } },
  {
    what: "the office's questions have no end",
    asks: { ...loop, Triggers: [{ TriggerType: "Always", QuestionKeys: ["loop"] }] },
    answers: [1],
  },
])("the driver goes on when $what", async ({ asks, happens, answers = [] }) => {
  const { driver, dialogs } = await questionedDriver([{ ...at("Task"), Key: "first", ...asks }]);
  // Offline, the record can't be sent and deleted, so it can still be found in Items below.
  driver.network.isOnline = false;
  driver.network.cut();
  const { Questionnaires, QuestionnaireAnswer } = driver.session;
  const mayStart = Questionnaires.triggerHook(hook);
  await settle(10);
  if (happens) dialogs[happens]();
  await settle(4000);
  await expect(mayStart).resolves.toBe(true);
  const [response] = QuestionnaireAnswer.Items;
  // There has to be a record even when nothing was answered: without one the left side would be
  // undefined, which doesn't equal []. Just the first answer is compared, since the endless row
  // has 1000 of them.
  expect(response?.Answers.slice(0, 1).flatMap(({ Value }) => Value)).toEqual(answers);
});

// The same outcome is reached in two ways: first the page settles the attempt itself, then the app
// ends before that and the next login judges by the stop. isOver says whether the stop gets done.
test.each([
  { attempt: "fails", isOver: false, answers: [] },
  { attempt: "succeeds", isOver: true, answers: ["paid"] },
])(
  "what he answers about a stop goes out once the stop is done: his attempt $attempt",
  async ({ isOver, answers }) => {
    const { driver, dialogs } = await questionedDriver([
      { ...at("Task", "FinishTask"), Key: "paid", QuestionType: "Text", Title: "Paid?" },
    ]);
    const { ConsolidatedTasks: stops } = driver.session;
    const taskId = stops.Items[0]!.TaskId;
    const answer = async () => {
      const { Questionnaires } = driver.session;
      // "EndOfStop" makes the answers wait. The app is online, and still nothing may have arrived
      // 20 seconds later.
      const mayFinish = Questionnaires.triggerHook(["Task", "FinishTask"], { TaskId: taskId }, "EndOfStop");
      await settle(10);
      dialogs.answer("12");
      await mayFinish;
      await settle(20_000);
      expect(driver.company.QuestionnaireAnswers).toEqual([]);
    };
    const arrived = () => driver.company.QuestionnaireAnswers.map(({ RootQuestion }) => RootQuestion);
    await answer();
    driver.session.Questionnaires.settleAnswers("EndOfStop", isOver);
    await settle(20_000);
    expect(arrived()).toEqual(answers);
    // Forgets what the first half delivered, so that the second half starts from an empty list as
    // well.
    driver.company.QuestionnaireAnswers.length = 0;

    // The app ends before it is settled.
    await answer();
    // For the failed attempt the stop stays open. The next login then finds a task with
    // IsCompleted false and drops the record.
    if (isOver) {
      await stops.acceptConsolidatedTask(taskId);
      await stops.startCurrentConsolidatedTask(true);
      // Both run side by side, because a timer for which the completion waits fires only while the
      // fake clock is moved.
      await Promise.all([stops.completeCurrentConsolidatedTask(), settle(5000)]);
    }
    await driver.restartApp();
    await settle(20_000);
    expect(arrived()).toEqual(answers);
    // Holds for both rows: what was sent is deleted, and what was dropped is removed from the
    // store too.
    expect(driver.store.rows(EoStoreQuestionnaireAnswer)).toEqual([]);
  },
);

// The rows pair what the answers wait for with what became of it. Being on ride 1 proves that the
// ride has started, so "StartOfRide" is sent and "EndOfRide" dropped; not being on it turns both
// around. For "EndOfStop" the completed tasks decide.
test.each<{ about: Undecided; isOnRide?: boolean; isStopDone?: boolean; answers: number }>([
  { about: "StartOfRide", isOnRide: true, answers: 1 },
  { about: "StartOfRide", isOnRide: false, answers: 0 },
  { about: "EndOfRide", isOnRide: false, answers: 1 },
  { about: "EndOfRide", isOnRide: true, answers: 0 },
  { about: "EndOfStop", isStopDone: true, answers: 1 },
  { about: "EndOfStop", isStopDone: false, answers: 0 },
])(
  "a driver whose app ended may not come back; at a colleague's login the office gets what he answered about what has happened: $about, $answers",
  async ({ about, isOnRide, isStopDone, answers }) => {
    const { driver, dialogs } = await questionedDriver([{ ...at("Task"), ...question }]);
    const { company, session } = driver;
    const [first] = company.Operators;
    // The colleague is a copy of the first operator with ids of his own, so the two differ in
    // nothing but who they are.
    if (first) company.Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
    const { ConsolidatedTasks: stops, Questionnaires, Rides } = session;
    const TaskId = stops.Items[0]!.TaskId;
    void Questionnaires.triggerHook(hook, { RideId: 1, TaskId }, about);
    await settle(10);
    dialogs.answer(true);
    await settle(10);
    // The same ride as in the trigger data. The check compares the ride of the user who answered
    // with the RideId in his record.
    if (isOnRide) Rides.startup(1);
    if (isStopDone) {
      await stops.acceptConsolidatedTask(TaskId);
      await stops.startCurrentConsolidatedTask(true);
      await Promise.all([stops.completeCurrentConsolidatedTask(), settle(5000)]);
    }
    await settle(10);
    driver.closeApp();
    await driver.startApp("second");
    await settle(20_000);
    // The record keeps the operator who answered, so the office sees 1 although operator 2 is
    // logged in when it goes out. With answers 0 the expected list is empty.
    expect(company.QuestionnaireAnswers.map(({ OperatorId }) => OperatorId)).toEqual(Array(answers).fill(1));
    expect(driver.store.rows(EoStoreQuestionnaireAnswer)).toEqual([]);
  },
);

// The questions form a chain: name, then the pictures front and back. The app is restarted at each
// picture, and what was answered before it has to be taken over into the next run.
test("a driver whose phone closes the app behind its camera is asked on where he was", async () => {
  stubLocalStore();
  const picture = (Key: string, next: string) => ({
    Key,
    QuestionType: "Picture",
    Title: Key,
    Triggers: [{ TriggerType: "Always", QuestionKeys: [next] }],
  });
  const { driver, dialogs } = await questionedDriver([
    {
      ...at("Tasks", "StartRide"),
      Key: "name",
      QuestionType: "Text",
      Title: "name",
      Triggers: [{ TriggerType: "Always", QuestionKeys: ["front"] }],
    },
    picture("front", "back"),
    picture("back", ""),
  ]);
  const start = async () => {
    const mayStart = driver.session.Questionnaires.triggerHook(["Tasks", "StartRide"], { RideId: 1 });
    await settle(10);
    // The promise is wrapped in an object on purpose. An async function that returned it bare
    // would wait for it, and start would not come back before the questions were answered.
    return { mayStart };
  };
  await start();
  dialogs.answer("Ann");
  await settle(10);
  await driver.restartApp();
  await start();
  dialogs.answer("1.jpg");
  await settle(10);
  await driver.restartApp();
  const { mayStart } = await start();
  dialogs.answer("2.jpg");
  await expect(mayStart).resolves.toBe(true);
  // After the first restart "name" is recalled and "front" asked again; after the second both are
  // recalled and "back" is asked again. So the text question appears once and each picture twice.
  expect(dialogs.asked).toEqual(["name", "front", "front", "back", "back"]);
  await settle(20_000);
  const [answers] = driver.company.QuestionnaireAnswers.map(({ Answers }) => Answers.Items);
  // Recalled answers count like fresh ones: the office gets all three in one record, in the order
  // of the questions.
  expect(answers?.flatMap(({ Value }) => Value)).toEqual(["Ann", "1.jpg", "2.jpg"]);
  // The next time all of it is asked.
  await start();
  expect(dialogs.open?.title).toBe("name");
});

// One hook raises two questionnaires, and just the second has reached a picture when the app ends.
// After the restart "Fit?" is asked anew, as its run was finished. That run must leave the kept "a
// dent" alone, so that the second goes straight on to its picture.
test("what he has answered before the camera isn't forgotten over another questionnaire that comes first", async () => {
  stubLocalStore();
  const { driver, dialogs } = await questionedDriver([
    { ...at("Task"), Key: "first", QuestionType: "Text", Title: "Fit?" },
    {
      ...at("Task"),
      Key: "second",
      QuestionType: "Text",
      Title: "Damage?",
      Triggers: [{ TriggerType: "Always", QuestionKeys: ["picture"] }],
    },
    { Key: "picture", QuestionType: "Picture", Title: "Picture" },
  ]);
  void driver.session.Questionnaires.triggerHook(hook);
  for (const answer of ["yes", "a dent"]) {
    await settle(10);
    dialogs.answer(answer);
  }
  await settle(10);
  await driver.restartApp();
  void driver.session.Questionnaires.triggerHook(hook);
  await settle(10);
  dialogs.answer("yes");
  await settle(10);
  expect(dialogs.asked).toEqual(["Fit?", "Damage?", "Picture", "Fit?", "Picture"]);
});

// Two hooks are raised at once: one has its dialog open while the other still waits for its turn.
// The logoff has to end both with false, or their callers would wait forever.
test("a logoff under an open question ends it, and the driver's next session begins anew", async () => {
  const { driver, dialogs } = await questionedDriver([{ ...at("Task"), ...question }]);
  const { session } = driver;
  const verdicts = [session.Questionnaires.triggerHook(hook), session.Questionnaires.triggerHook(hook)];
  await settle(10);
  void session.stop();
  await settle();
  await expect(Promise.all(verdicts)).resolves.toEqual([false, false]);
  // This answer comes too late. It must not create a record, which the empty Items after the next
  // login confirm.
  dialogs.answer(true);
  await settle(3000);
  await driver.logIn();
  expect(session.QuestionnaireAnswer.Items).toEqual([]);
  const mayStart = session.Questionnaires.triggerHook(hook);
  await settle(10);
  dialogs.answer(true);
  await expect(mayStart).resolves.toBe(true);
});

// FinishTask raises "Sure?" and "Tired?", StartTask just "Tired?". The answer "no" leads to "Stay
// here", whose side effects open a page and cancel. The cancel stops neither the other
// questionnaire of the same hook nor the hook that follows.
test("questionnaires come one after the other, and one that cancels holds only its own action", async () => {
  const Cancel = {
    SideEffect: [{ SideEffectType: "GoTo", Value: "TaskDetailsPage" }, { SideEffectType: "Cancel" }],
  };
  const { driver, dialogs, openedPages } = await questionedDriver([
    {
      ...at("Task", "FinishTask"),
      Title: "Sure?",
      Triggers: [{ TriggerType: "Equals", Value: "no", QuestionKeys: ["stay"] }],
      QuestionType: "Text",
      Key: "sure",
    },
    { ...at("Task"), Title: "Tired?" },
    { Key: "stay", Title: "Stay here", ...Cancel },
  ]);
  const { Questionnaires, QuestionnaireAnswer } = driver.session;
  const told: string[] = [];
  const raise = (...raised: string[]) =>
    void Questionnaires.triggerHook(raised).then((mayGoOn) =>
      told.push(`${raised}: ${mayGoOn}, then ${dialogs.open?.title}`),
    );
  raise("Task", "FinishTask");
  raise("Task", "StartTask");
  for (const answer of ["no", true, true, true]) {
    await settle(10);
    dialogs.answer(answer);
  }
  await settle(10);
  expect(dialogs.asked).toEqual(["Sure?", "Stay here", "Tired?", "Tired?"]);
  expect(told).toEqual(["Task,FinishTask: false, then Tired?", "Task,StartTask: true, then undefined"]);
  // The page name from the question reaches the app without its ending "Page".
  expect(openedPages).toEqual(["TaskDetails"]);
  // The answers of a cancelled run are kept too: "Sure?" and "Stay here" make 2, and each "Tired?"
  // makes 1.
  expect(QuestionnaireAnswer.Items.map(({ Answers }) => Answers.length)).toEqual([2, 1, 1]);
});

// The question is answered by a request to the server, without a dialog. Its whole result becomes
// the answer to the office, so passwords have to be gone from it before.
test("what the office's questions ask the server shows that the app waits, and tells nobody's password", async () => {
  const { driver } = await questionedDriver([
    { ...at("Task"), Key: "who", QuestionType: "QuorvaRequest", RequestType: "RequestOperators" },
  ]);
  const { session, company, network } = driver;
  const waits: boolean[] = [];
  session.OnLongProcessStart.subscribeToEvent(null, () => void waits.push(true));
  session.OnLongProcessEnd.subscribeToEvent(null, () => void waits.push(false));
  await Promise.all([session.Questionnaires.triggerHook(hook), settle(5000)]);
  await settle(20_000);
  const told = company.QuestionnaireAnswers[0]?.Answers.toJSON();
  expect(told).toContain('"LoginName":"user"');
  // Matches just a Cypher with at least one character, so the field itself may be there as long as
  // it is empty.
  expect(told).not.toMatch(/"Cypher":"[^"]/);
  // From here on no frame arrives intact and the request can't succeed. The sign that the app
  // waits must still be taken away, which is why the last two entries are true and then false.
  network.passFrame = () => "";
  await Promise.all([session.Questionnaires.triggerHook(hook), settle(5000)]);
  expect(waits.slice(-2)).toEqual([true, false]);
});

// A tap on the button breaks off the open question and puts the new one before it. The queue goes
// from [q] to [call, q], and the place in it stays the same, so "call" comes next and q after it.
test("what the driver answers in between comes first, and then he is asked again", async () => {
  const inBetween = { Key: "call", Title: "Call the office?", Icon: "phone" };
  const { driver, dialogs } = await questionedDriver([
    { ...at("Task"), ...question, Triggers: [{ TriggerType: "PersistentButton", Questions: [inBetween] }] },
  ]);
  let button: { text?: string; icon: string; callback(): void } | undefined;
  // Stands in for the platform's notifications: cancel closes the open dialog, and the button is
  // caught so that the test can tap it.
  Object.assign(kvouiProxy.kvoUiLib().Notifications ?? {}, {
    Current: { cancel: () => dialogs.drop() },
    showInterruptButton: (shown: typeof button) => {
      button = shown;
    },
  });
  const mayStart = driver.session.Questionnaires.triggerHook(hook);
  await settle(10);
  expect(button).toMatchObject({ text: "Call the office?", icon: "phone" });
  button?.callback();
  for (let i = 0; i < 2; i++) {
    await settle(10);
    dialogs.answer(true);
  }
  await expect(mayStart).resolves.toBe(true);
  expect(dialogs.asked).toEqual(["Question", "Call the office?", "Question"]);
  // The question that was broken off has left no answer behind; q stands here once, with the
  // answer from its second time.
  expect(driver.session.QuestionnaireAnswer.Items[0]?.Answers.map(({ Key }) => Key)).toEqual(["call", "q"]);
});

// The change of a value opens no dialog by itself. The question is held until the next hook, where
// it comes before that hook's own.
test("a question about a value comes up with what the driver does next", async () => {
  const TriggeredBy = [[{ TriggeredByType: "Equals", Content: ["cold", true] }]];
  const { driver, dialogs } = await questionedDriver([
    { ...at("Task"), ...question },
    { TriggeredBy, Title: "Gloves?" },
  ]);
  const { Questionnaires } = driver.session;
  Questionnaires.onvalueChange("cold", true);
  await settle(10);
  // Nothing is asked yet, although the condition ["cold", true] is already met.
  expect(dialogs.asked).toEqual([]);
  void Questionnaires.triggerHook(hook);
  await settle(10);
  dialogs.answer(true);
  await settle(10);
  expect(dialogs.asked).toEqual(["Gloves?", "Question"]);
});

// The hook is made from names: WashingPage gives "Washing" and btnStartClick gives "Start".
// Renaming the class or the method therefore changes which questions of the office come up.
test("a method with a hook runs once the office's questions let it", async () => {
  const triggerHook = vi.fn(async () => false);
  const started = vi.fn();
  class WashingPage {
    readonly Session = { Questionnaires: { triggerHook, settleAnswers() {} } };
    @questionnaireHook
    async btnStartClick(program: number) {
      started(program);
    }
  }
  const page = new WashingPage();
  await page.btnStartClick(1);
  triggerHook.mockResolvedValue(true);
  await page.btnStartClick(2);
  // Both clicks raise the hook, but just the second runs the method. The argument reaches the
  // method and isn't part of the hook.
  expect([triggerHook.mock.calls, started.mock.calls]).toEqual([
    [[["Washing", "Start"]], [["Washing", "Start"]]],
    [[2]],
  ]);
});

// "more" leads the question back to itself and "enough" ends the run. One record carries both
// answers, since a repeated key doesn't replace the earlier entry.
test("each answer to a question that comes again reaches the office", async () => {
  const again = { TriggerType: "Equals", Value: "more", QuestionKeys: ["q"] };
  const { driver, dialogs } = await questionedDriver([
    { ...at("Task"), ...question, QuestionType: "Text", Triggers: [again] },
  ]);
  void driver.session.Questionnaires.triggerHook(hook);
  for (const answer of ["more", "enough"]) {
    await settle(10);
    dialogs.answer(answer);
  }
  await settle(30_000);
  const [response] = driver.company.QuestionnaireAnswers;
  expect(response?.Answers.Items.map(({ Value }) => Value)).toEqual([["more"], ["enough"]]);
});

/**
 * The lookahead leaves the following field in place, so that definitions can still be taken out
 * after the number.
 */
const number = /"QuestionnaireId":\d+,(?="Questionnaires")/;
/**
 * The list is JSON inside a JSON text, so its quotes are escaped. The escaped quote is tried
 * first; otherwise the match would take the backslash alone and end at the first inner quote.
 */
const definitions = /"Questionnaires":"(\\"|[^"])*",/;

// Each row damages the answer with the new set but leaves the frame itself readable. In the first
// four the set as a whole is unusable, so the old question q stays. In the last, just the null and
// the entry with broken Options are dropped, and "new" is taken over. The backslashes there are
// needed because the list stands inside a JSON text.
test.each<[what: string, spoil: (answer: string) => string, keys: string[]]>([
  ["is cut off", (answer) => answer.replace('}]","Seq', '","Seq'), ["q"]],
  ["is no list", (answer) => answer.replace(definitions, '"Questionnaires":"null",'), ["q"]],
  ["has no number", (answer) => answer.replace(number, ""), ["q"]],
  ["has nothing at all", (answer) => answer.replace(number, "").replace(definitions, ""), ["q"]],
  ["has a fault in one question", (answer) => answer.replace("[{", '[null,{\\"Options\\":null},{'), ["new"]],
])("an answer that %s takes no other question away, and is asked for again", async (_, spoil, expected) => {
  const { driver } = await questionedDriver([question]);
  const { network, company } = driver;
  const keys = () => driver.session.Questionnaires.questions.map(({ Key }) => Key);
  company.Questionnaires.assign({ QuestionnaireId: 29, Questionnaires: '[{"Key":"new"}]' });
  // The settings name set 29 now, which tells the app that its own set is out of date.
  company.CompanySettings.assign({ QuestionnaireId: 29 });
  let spoiled = 0;
  network.passFrame = (frame) => {
    const passed = frame.includes("ResponseQuestionnaires") ? spoil(frame) : frame;
    // Counts the frames that were really changed. If a pattern no longer matched, the test would
    // otherwise pass without having damaged anything.
    spoiled += passed === frame ? 0 : 1;
    return passed;
  };
  network.cut();
  await settle(60_000);
  await driver.restartApp();
  expect([keys(), spoiled > 0]).toEqual([expected, true]);
  // The same answer now comes undamaged. A faulty one must not have been noted as received, or the
  // app would not ask again.
  network.passFrame = (frame) => frame;
  network.cut();
  await settle(60_000);
  expect(keys()).toEqual(["new"]);
});

// The failed answer carries an empty list. Taking it over would leave the driver without
// questions, so q has to stay until a successful answer brings the next set.
test("the driver keeps his questions when the server fails to send new ones, and gets them later", async () => {
  const { driver } = await questionedDriver([question]);
  const { CompanySettings, Questionnaires } = driver.company;
  const keys = () => driver.session.Questionnaires.questions.map(({ Key }) => Key);
  Questionnaires.assign({ Success: "irFailure", Questionnaires: "[]" });
  CompanySettings.assign({ QuestionnaireId: 29 });
  driver.network.cut();
  await settle(60_000);
  expect(keys()).toEqual(["q"]);
  const Questions = JSON.stringify([{ ...question, Key: "new" }]);
  Questionnaires.assign({ Success: "irSuccess", QuestionnaireId: 30, Questionnaires: Questions });
  CompanySettings.assign({ QuestionnaireId: 30 });
  // On the same connection.
  driver.session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle(60_000);
  expect(keys()).toEqual(["new"]);
  await driver.restartApp();
  expect(keys()).toEqual(["new"]);
});
