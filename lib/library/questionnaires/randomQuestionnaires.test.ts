/*
 * Takes a driver on random walks: he acts, answers, logs off, loses his connection or has his app
 * killed, in an order that a seed decides. `walk` writes down each questionnaire that he finished,
 * then gives the network time to recover and collects what the office received. The two lists must
 * be equal, and no action may be left waiting. Each step is added to the story, which is printed
 * when a check fails, so that the walk can be followed.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { settle } from "../../testing/memorySession";
import { questionedDriver } from "../../testing/questionedDriver";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import type { EoQVStoreQuestionnaireAnswer } from "./EoQVStoreQuestionnaireAnswer";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 9, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const TriggeredBy = [[{ Content: ["Task"] }]];
/**
 * The first answer always leads to the second question, so a whole questionnaire is two answers.
 * `walk` relies on that number.
 */
const questions = [
  {
    TriggeredBy,
    Key: "first",
    QuestionType: "Text",
    Title: "1",
    Triggers: [{ TriggerType: "Always", QuestionKeys: ["second"] }],
  },
  { Key: "second", QuestionType: "Text", Title: "2" },
];

/** All but the number of its package. */
const wordsOf = (message: EoQVStoreQuestionnaireAnswer) => message.toJSON().replace(/"Id":\d+,/g, "");

/** Answers what the driver told in whole questionnaires, and what the office got. */
async function walk(seed: number, story: string[]) {
  // One seeded source feeds both the choice of steps and `Math.random` in the app, so the same
  // seed repeats the same walk.
  const random = seededRandom(seed);
  vi.spyOn(Math, "random").mockImplementation(random);
  const { driver, dialogs } = await questionedDriver(questions);
  const { network, company } = driver;
  const told: string[][] = [];
  let begun: string[] = [];
  let answers = 0;
  /** Actions that wait for the driver; those of an app that was killed are gone with it. */
  let waiting = new Set<Promise<unknown>>();

  // Answers are numbered through the whole walk, so no two questionnaires have the same words and
  // a mixed or repeated one shows. The second answer moves the pair to `told` and leaves `begun`
  // empty.
  const answer = async () => {
    if (!dialogs.open) return;
    answers += 1;
    begun.push(`${answers}`);
    dialogs.answer(`${answers}`);
    if (begun.length === 2) told.push(begun.splice(0));
    await settle(1);
  };
  // Does nothing while the driver is logged off or his data is still loading. The verdict counts
  // as waiting until it resolves.
  const act = () => {
    const { Started, SessionDataLoaded, Questionnaires } = driver.session;
    if (!Started || !SessionDataLoaded) return;
    const verdict = Questionnaires.triggerHook(["Task", "StartTask", 1]);
    waiting.add(verdict);
    void verdict.then(() => waiting.delete(verdict));
  };
  const steps: Record<string, () => unknown> = {
    "he acts": act,
    "he acts twice": () => [act(), act()],
    "he answers": answer,
    "he answers all": async () => {
      // `answer` lets a moment pass each time, in which the next question can open before the loop
      // looks again.
      while (dialogs.open) await answer();
    },
    "he logs off": async () => {
      // Stopping has to release every waiting action, which is checked before he logs in again. A
      // half-answered questionnaire is not expected at the office.
      void driver.session.stop();
      await settle();
      dialogs.forget();
      begun = [];
      expect(waiting.size, story.join("\n")).toBe(0);
      await driver.logIn();
    },
    "the app is killed": async () => {
      // A kill at this moment could lose answers that `told` already counts, so the step is
      // skipped.
      if (driver.session.hasUnstoredWork) return;
      dialogs.forget();
      begun = [];
      // The old promises may never resolve, so a new set takes their place.
      waiting = new Set();
      await driver.restartApp();
    },
    "the line comes or goes": () => {
      network.isOnline = !network.isOnline;
      network.cut();
    },
  };
  const names = Object.keys(steps);
  for (let step = 0; step < 40; step++) {
    const name = names[Math.floor(random() * names.length)] as string;
    story.push(name);
    await steps[name]?.();
    // Goes on after 10 ms, 2 s or 20 s, so that steps fall both during and after the work of the
    // one before.
    await settle([10, 2000, 20_000][Math.floor(random() * 3)]);
  }
  while (dialogs.open) await answer();
  await settle(10);
  expect(waiting.size, story.join("\n")).toBe(0);
  network.isOnline = true;
  if (!driver.session.Started) await driver.logIn();
  const { QuestionnaireAnswers } = company;
  // Gives the app at most ten minutes, and stops as soon as there are as many different messages
  // as finished questionnaires.
  for (
    let minutes = 0;
    minutes < 10 && new Set(QuestionnaireAnswers.map(wordsOf)).size < told.length;
    minutes++
  )
    await settle(60_000);
  // A message whose confirmation was lost comes again, word for word, and counts once.
  const messages = new Map(QuestionnaireAnswers.map((message) => [wordsOf(message), message]));
  // A map keeps the place where a key first came in, so a repeated message doesn't disturb the
  // order.
  const received = [...messages.values()].map(({ Answers }) => Answers.Items.flatMap(({ Value }) => Value));
  return { told, received };
}

test.each(seedsUpTo(5))(
  "whatever happens on walk %i, no action waits for good, and the office gets each whole questionnaire in order",
  async (seed) => {
    const story = [`Walk ${seed}`];
    const { told, received } = await walk(seed, story);
    expect(received, story.join("\n")).toEqual(told);
  },
);
