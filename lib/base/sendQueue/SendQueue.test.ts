/*
 * Runs the send queues of a simulated phone against a simulated office under a fake clock. A test
 * decides through `fateOf` what becomes of a message, lets the driver tell something, breaks or
 * restores the line and moves time on with `pass`. It then mostly compares `phone.processed`,
 * whose order is the order in which the office took the messages. The waiting times are chosen
 * against the queue's own: a check every 5 seconds, and a first retry after 0.3 minutes.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cancelTimers } from "../../helpers/timers";
import { type EoQVNews, EoRideNews, EoScanned, EoText, keyOf, NewsPhone } from "../../testing/newsPhone";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { LogLevel } from "../ILogging";

/**
 * The async variant also lets promises settle between timers, which the sending needs: it awaits
 * each answer before it goes on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const minute = 60_000;
const day = 24 * 60 * minute;

// Days of their own: the throttles remember their last run.
let lastStart = new Date(2027, 0, 1, 12).getTime();
/**
 * A random day can move the clock forward by a day in each of its 60 steps. With 100 days between
 * two starts the next one still lies later than all that went before.
 */
function startDay() {
  lastStart += 100 * day;
  vi.useFakeTimers({ now: lastStart });
}

beforeEach(() => {
  startDay();
  // QueueLog warns on the console about each answer that is no success, and many tests bring those
  // about on purpose.
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  cancelTimers("");
  vi.useRealTimers();
});

test("the end of a ride waits for its start whose answer was lost", async () => {
  const phone = await new NewsPhone().start();
  phone.fateOf = () => "answer lost";
  phone.tellOfRide("ride 1");
  await pass(1000);
  phone.changeLine();
  // Changed while the line is down, so that the repetition over the next connection is the first
  // to be answered. The office has then processed the start twice, since only its answer was lost
  // the first time.
  phone.fateOf = () => "answered";
  phone.changeLine();
  phone.tellOfRide("ride 1");
  await pass(minute);
  expect(phone.processed.map(keyOf)).toEqual(["ride 1 1", "ride 1 1", "ride 1 2"]);
});

test("a message that fails again and again holds up only what is about the same ride", async () => {
  const phone = await new NewsPhone().start();
  phone.fateOf = (message) => (message.No === 1 ? "misunderstood" : "answered");
  phone.tellOfRide("ride 1");
  phone.tellOfRide("ride 1");
  phone.tellOfRide("ride 2");
  await pass(2 * minute);
  // At first ride 2 is held up as well, though it has nothing to do with the failing message. Only
  // after more failures may it pass.
  expect(phone.processed).toEqual([]);
  await pass(20 * minute);
  expect(phone.processed.map(keyOf)).toEqual(["ride 2 3"]);
  phone.fateOf = () => "answered";
  // Five minutes cover the longest wait between two attempts, 4 minutes. The second message of
  // ride 1 then follows its first without a wait of its own.
  await pass(5 * minute);
  expect(phone.processed.map(keyOf)).toEqual(["ride 2 3", "ride 1 1", "ride 1 2"]);
});

test.each([
  ["the line breaks", (phone: NewsPhone) => phone.changeLine()],
  ["the app is closed", (phone: NewsPhone) => phone.restart()],
])("what is lost when %s has not failed: all goes out once the line is back", async (_, loseLine) => {
  const phone = await new NewsPhone().start();
  for (let i = 1; i <= 5; i++) phone.tellText(`text ${i}`);
  await pass(100);
  await loseLine(phone);
  await pass(5000);
  // The two ways to lose the line may leave it in different states, and `changeLine` switches it
  // over, so it is called only if the line is still down.
  if (!phone.session.Quorva.IsAuthenticated) phone.changeLine();
  // Shorter than the 18 seconds a message waits after one failed attempt. Had the loss counted as
  // a failure, the texts would come too late.
  await pass(3000);
  expect(phone.processed.map(({ No }) => No)).toEqual([1, 2, 3, 4, 5]);
});

test("however many short connections follow each other, the office hears of all in its order", async () => {
  const phone = await new NewsPhone().start();
  phone.fateOf = () => "answer lost";
  phone.tellOfRide("ride 1");
  for (let line = 1; line <= 7; line++) {
    await pass(1000);
    phone.changeLine();
    await pass(1000);
    phone.changeLine();
  }
  phone.fateOf = () => "answered";
  phone.tellOfRide("ride 2");
  await pass(3 * minute);
  // Repetitions are expected here, as each lost answer brings one. The set keeps the first
  // occurrence of each message and so shows their order; the next line shows that ride 1 isn't
  // sent again after ride 2.
  expect([...new Set(phone.processed.map(keyOf))]).toEqual(["ride 1 1", "ride 2 2"]);
  expect(phone.processed.at(-1)?.Thing).toBe("ride 2");
});

test("who waits for an earlier message has not failed, and goes out right behind it", async () => {
  const phone = await new NewsPhone().start();
  phone.fateOf = () => "misunderstood";
  for (let i = 1; i <= 5; i++) phone.tellText(`text ${i}`);
  // Still within the 18 seconds before the second attempt: the first text is held back, and the
  // four behind it count as ready because they haven't failed themselves.
  await pass(15_000);
  expect(phone.session.DirtyObjectInfo.ChatMessageSend).toMatchObject({
    CountHeldBack: 1,
    CountSendReady: 4,
  });
  phone.fateOf = () => "answered";
  while (!phone.processed.length) await pass(100);
  // Enough for the four others only if none of them has a waiting time of its own.
  await pass(3000);
  expect(phone.processed).toHaveLength(5);
});

test("a message with which each connection ends waits longer and longer, and the others pass it", async () => {
  const phone = await new NewsPhone().start();
  phone.tellText("bad");
  phone.tellText("good");
  let attempts = 0;
  phone.fateOf = ({ Thing }) => {
    if (Thing === "good") return "answered";
    attempts++;
    // Each attempt takes the line down after 100 ms and brings it back after 2 seconds.
    setTimeout(() => phone.changeLine(), 100);
    setTimeout(() => phone.changeLine(), 2000);
    return "lost";
  };
  await pass(10 * minute);
  // With 0.3 minutes more after each attempt, seven waits add up to 8.4 minutes, so about eight
  // attempts fit into ten. Sending again on every new connection would make some 300.
  expect(attempts).toBeGreaterThan(5);
  expect(attempts).toBeLessThan(12);
  expect(phone.processed.map(keyOf)).toEqual(["good 2"]);
});

test("what a driver does goes out at once, also right after something of its kind", async () => {
  const phone = await new NewsPhone().start();
  // To such a server the driver's own records go, and nobody looks for those of colleagues.
  phone.session.CompanySettings.Item.VersionKarvo = "2015.9.0.#0";
  await phone.load();
  for (let i = 1; i <= 3; i++) {
    phone.tellText(`text ${i}`);
    // Less than the 5 seconds of the regular check, so the change itself has to start the sending.
    await pass(2000);
    expect(phone.processed).toHaveLength(i);
  }
});

test("what a full phone can't store is sent, kept over a change of drivers and stored when there is room", async () => {
  const phone = await new NewsPhone().start(7);
  phone.store.isFull = true;
  phone.tellText("sent");
  await pass(10_000);
  expect(phone.processed.map(keyOf)).toEqual(["sent 1"]);
  phone.changeLine();
  phone.tellText("unsent");
  await phone.logOff(0);
  expect(phone.queues.texts.Items).toEqual([]);
  // Keeps the phone from authenticating at the next login, so that the second text stays unsent.
  phone.session.Quorva.authenticate = () => {};
  await phone.logIn(8);
  expect(phone.hasUnstoredWork).toBe(true);

  phone.store.isFull = false;
  await pass(10_000);
  expect(phone.hasUnstoredWork).toBe(false);
  // Both rows keep driver 7 as their owner although driver 8 is logged in when they are stored.
  expect(phone.store.rows(EoText).map(({ Thing, UserId }) => [Thing, UserId])).toEqual([
    ["sent", 7],
    ["unsent", 7],
  ]);
});

type Random = () => number;
/**
 * `random` has to stay below 1 and `choices` must not be empty, or the cast hides an undefined. Of
 * three choices 0.5 picks index 1.
 */
const pick = <T>(random: Random, choices: readonly T[]) =>
  choices[Math.floor(random() * choices.length)] as T;

/** Something that happens to a phone, and the time until the next. */
async function somethingHappens(phone: NewsPhone, random: Random) {
  // Part of the ride's name, so that drivers never share a ride: driver 7 has "ride 70" to "ride
  // 72".
  const driver = phone.session.User.Item.Id;
  const { Items: texts } = phone.queues.texts;
  const events = [
    () => phone.tellOfRide(`ride ${driver}${pick(random, [0, 1, 2])}`),
    () => phone.tellText(`text ${phone.told.length}`),
    () =>
      texts.length &&
      phone.tell(
        pick(
          random,
          texts.flatMap((text) => [text.RM_Text, text.RM_TextRead]),
        ),
      ),
    () => phone.scan(`scan ${phone.told.length}`),
    () => phone.changeLine(),
    () => Object.assign(phone.store, { isFull: random() < 0.3 }),
    // The app starts anew only when all is stored.
    () => phone.hasUnstoredWork || phone.restart(),
    () => void vi.setSystemTime(Date.now() + pick(random, [-day, -minute, minute, day])),
    () => phone.load(),
    async () => {
      await phone.logOff(pick(random, [0, minute]));
      // False in four of five cases. The failure lasts for the login only and is taken back right
      // after it.
      phone.store.failure = random() < 0.2 && new Error("The database is closing");
      await phone.logIn(pick(random, [7, 8]));
      phone.store.failure = undefined;
    },
  ];
  await pick(random, events)();
  // A pause of 0 lets several events fall into the same moment.
  await pass(pick(random, [0, 1000, 10_000, minute]));
}

test.each(seedsUpTo(30))("on random day %i nothing is lost, doubled or out of order", async (seed) => {
  startDay();
  const random = seededRandom(seed);
  const phone = await new NewsPhone().start();
  phone.fateOf = () => pick(random, ["answered", "answered", "answer lost", "lost", "misunderstood"]);
  for (let step = 0; step < 60; step++) await somethingHappens(phone, random);

  // In the end there is room, and the server answers.
  phone.store.isFull = false;
  phone.fateOf = () => "answered";
  await phone.logOff(0);
  await phone.logIn(7);
  // What the other one has left is loaded after the first page.
  await pass(minute);
  // Waits up to 4 hours, but stops as soon as the phone has nothing left to do.
  for (let waited = 0; phone.isBusy && waited < 24; waited++) await pass(10 * minute);

  const lost = phone.told.filter((news) => !phone.processed.some((other) => isNewsOf(other, news)));
  // Texts are left out: their rows stay in the store after delivery, while those of rides and
  // scans have to be gone.
  const left = [...phone.store.rows(EoRideNews), ...phone.store.rows(EoScanned)].map(({ Thing }) => Thing);
  // The seed is part of the result so that a failure names the day to replay.
  const result = { seed, lost: lost.map(keyOf), left, faults: phone.faults };
  expect(result).toEqual({ seed, lost: [], left: [], faults: [] });
  cancelTimers("");
});

test("the log says that a message goes out only when it does, and how long it has waited for that", async () => {
  const phone = await new NewsPhone().start();
  vi.spyOn(phone.queues.texts, "LoggingSettings", "get").mockReturnValue({
    DataCommunications: LogLevel.Insane,
  });
  const { entries } = phone.session.LoggingTransportHandler;
  // Texts and objects are separate entries, hence the look at `i + 1`.
  const decisions = () =>
    entries.flatMap(({ text }, i) => (text?.startsWith("Item WILL") ? [entries[i + 1]?.obj] : []));
  phone.changeLine();
  phone.tellText("text");
  await pass(minute);
  expect(decisions()).toEqual([]);
  phone.fateOf = () => "misunderstood";
  phone.changeLine();
  await pass(minute);
  const waits = decisions().map(
    (entry) => (entry as { minutesSinceLastAttempt?: number }).minutesSinceLastAttempt,
  );
  // The first attempt has none before it. The second comes at the first pass after 18 seconds; a
  // precision of 1 accepts 0.30 to 0.40 minutes, or 18 to 24 seconds.
  expect(waits).toEqual([undefined, expect.closeTo(0.35, 1)]);
});

/** A text that has changed again goes out once, with its last state. */
function isNewsOf(processed: EoQVNews, told: EoQVNews): boolean {
  const isSame = processed.Thing === told.Thing && processed.Driver === told.Driver;
  // If a text was told as number 4 and again as 6, processing 6 alone covers both. Other news
  // needs its exact number.
  return isSame && (told.Thing.startsWith("text") ? processed.No >= told.No : processed.No === told.No);
}
