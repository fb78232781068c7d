/*
 * Runs the named timers, throttles, promise timers and locks on vitest's fake clock, so that a
 * window of seconds or months passes at once. Callbacks made by noted push texts such as "C@1900"
 * into the shared list runs, and until moves the clock to a moment counted from the start of the
 * test. The expected lists therefore check order and time together. After each test no timer may
 * be left on the fake clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { EndedError } from "./KVOError";
import {
  cancelAllSynchronizedAsyncActions,
  cancelTimer,
  cancelTimers,
  execOnceEvery,
  execOnceEveryOld,
  execOnceEveryPromise,
  execSynchronizedAsyncAction,
  rescheduleTimer,
  rescheduleTimerPromise,
  runAsync,
  type TimerCallback,
  timerActive,
} from "./timers";

let start: number;
let runs: string[];
/**
 * The name is fixed when the callback is made, but the time is read when it runs. The list is
 * looked up then too, so the callback writes to the list of the running test.
 */
const noted = (name: string) => () => runs.push(`${name}@${Date.now() - start}`);
/**
 * Takes a moment, not a duration: at 5 ms, until(20) advances by 15. The moments within a test
 * must therefore rise. The async variant also lets promise callbacks run between the timers.
 */
const until = (ms: number) => vi.advanceTimersByTimeAsync(start + ms - Date.now());

const logger = { debugLogText: vi.fn(), debugLogException: vi.fn() };

beforeEach(() => {
  // The clock is faked before start is read, so that both come from the same clock and it stands
  // still between the steps.
  vi.useFakeTimers();
  start = Date.now();
  runs = [];
  logger.debugLogText.mockClear();
  logger.debugLogException.mockClear();
});

afterEach(() => {
  cancelTimers("");
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test("a rescheduled timer runs only its latest callback, a full window after the latest call", async () => {
  for (const [at, name] of [
    [0, "A"],
    [400, "B"],
    [900, "C"],
  ] as const) {
    // A would be due at 1000 and B at 1400, but each later call under the key replaces the waiting
    // one and starts the window again: 900 + 1000 = 1900.
    await until(at);
    rescheduleTimer("key", 1000, logger, noted(name));
  }
  await until(3000);
  expect(runs).toEqual(["C@1900"]);
});

test("a timer may run after months, and be cancelled until then", async () => {
  // 60 days are 5,184,000,000 ms, more than the 2,147,483,647 ms that a single setTimeout can
  // take. A timer that passed the delay straight on would fire far too early, which the look at
  // day 59 would show.
  const days = 86_400_000;
  rescheduleTimer("key", 60 * days, null, noted("late"));
  rescheduleTimer("cancelled", 60 * days, null, noted("cancelled"));
  await until(59 * days);
  expect([runs, cancelTimer("cancelled")]).toEqual([[], true]);
  await until(61 * days);
  expect(runs).toEqual([`late@${60 * days}`]);
});

test("a callback finds its own key idle and may schedule it again", async () => {
  rescheduleTimer("key", 10, null, () => {
    runs.push(`active: ${timerActive("key")}`);
    rescheduleTimer("key", 10, null, noted("again"));
  });
  await until(20);
  expect(runs).toEqual(["active: false", "again@20"]);
});

test.each<[string, TimerCallback]>([
  [
    "throws",
    () => {
      throw "broken";
    },
  ],
  ["rejects", () => Promise.reject("broken")],
])("a callback that %s is logged and goes no further", async (_, callback) => {
  rescheduleTimer("key", 10, logger, callback);
  // The same failure without a logger must leave no trace: the expected log has one entry, that of
  // "key".
  rescheduleTimer("silent", 10, null, callback);
  await until(10);
  expect(logger.debugLogException.mock.calls).toEqual([["Timers", "broken", "Timer callback: key"]]);
});

test("cancelling a prefix ends all that was asked for under it, and nothing else", async () => {
  execOnceEveryOld("a_session_throttle", 10, null, true, noted("throttle"));
  execOnceEveryOld("a_session_throttle", 10, null, true, noted("follow-up"));
  const promise = rescheduleTimerPromise("a_session_promise", 10);
  await until(5);
  const latePromise = rescheduleTimerPromise("a_session_late", 10);
  runAsync(null, noted("action"), 10, "a_session_");
  rescheduleTimer("a_always_x", 10, null, noted("always"));
  cancelTimers("a_session_");
  for (const ended of [promise, latePromise]) await expect(ended).rejects.toBeInstanceOf(EndedError);
  // Asked for at 5 ms with a window of 10, this runs at 15. The follow-up that was waiting under
  // the same key is gone, and so it doesn't appear at 10.
  execOnceEveryOld("a_session_throttle", 10, null, false, noted("next session"));
  await until(100);
  expect(runs).toEqual(["throttle@0", "always@15", "next session@15"]);
  expect(cancelTimer("a_always_x")).toBe(false);
});

test("a clock that was set back delays no call", async () => {
  execOnceEvery("clock", 1000, null, true, noted("before"));
  await until(1);
  // The last run now lies an hour in the future. A throttle that just waited for the end of its
  // window would hold the next call back for over an hour.
  vi.setSystemTime(Date.now() - 3_600_000);
  execOnceEvery("clock", 1000, null, true, () => runs.push("after"));
  // Advances by a duration, since until would reckon from the clock that was set back and run
  // through the whole hour. For the same reason the second callback notes no time.
  await vi.advanceTimersByTimeAsync(1);
  expect(runs).toEqual(["before@0", "after"]);
});

test("the next driver's first call waits for no window of the last one", async () => {
  execOnceEvery("a_session_throttle", 1000, null, true, noted("last driver"));
  await until(10);
  cancelTimers("a_session_");
  // The window of the first call would last until 1000. Cancelling the prefix has to forget that
  // run as well as waiting timers, so that this call runs at 10.
  execOnceEvery("a_session_throttle", 1000, null, true, noted("next driver"));
  await until(20);
  expect(runs).toEqual(["last driver@0", "next driver@10"]);
});

type Calls = [at: number, name: string, startImmediately: boolean][];

async function throttled(throttle: typeof execOnceEvery | typeof execOnceEveryOld, calls: Calls) {
  // A key of its own for each case keeps the window of one case from holding up the next.
  const key = `throttle${Math.random()}`;
  for (const [at, name, startImmediately] of calls) {
    await until(at);
    throttle(key, 1000, null, startImmediately, noted(name));
  }
  await until(9000);
  return runs.join(" ");
}

// B, called at 100, runs a full window after its own call, at 1100, and C is dropped because B is
// waiting. D runs at once at 1150, although B ran 50 ms before: the window counts from the
// immediate run at 0, not from the delayed one.
test.each<[string, Calls, string]>([
  [
    "at once, then the first call of a window",
    [
      [0, "A", true],
      [100, "B", true],
      [200, "C", true],
      [1150, "D", true],
    ],
    "A@0 B@1100 D@1150",
  ],
  [
    "the first of several delayed calls",
    [
      [0, "A", false],
      [100, "B", false],
      [900, "C", true],
    ],
    "A@1000",
  ],
])("the throttle runs %s", async (_, calls, expected) => {
  expect(await throttled(execOnceEvery, calls)).toBe(expected);
});

// Here the delayed run falls at the end of the window and opens the next: C takes B's place and
// runs at 1000, so D, called at 1500, waits until 2000. A later delayed call replaces the callback
// but keeps the due time, hence B@1000 and not B@1100.
test.each<[string, Calls, string]>([
  [
    "at once, then the last call at the end of each window",
    [
      [0, "A", true],
      [100, "B", true],
      [200, "C", true],
      [1500, "D", true],
    ],
    "A@0 C@1000 D@2000",
  ],
  [
    "the last of several delayed calls",
    [
      [0, "A", false],
      [100, "B", false],
    ],
    "B@1000",
  ],
  [
    "an immediate call in place of a waiting one",
    [
      [0, "A", false],
      [100, "B", true],
      [200, "C", true],
    ],
    "B@100 C@1100",
  ],
  [
    "a call that waited when an immediate one cut in",
    [
      [0, "A", false],
      [100, "B", false],
      [200, "C", true],
    ],
    "C@200 B@1200",
  ],
])("the older throttle runs %s", async (_, calls, expected) => {
  expect(await throttled(execOnceEveryOld, calls)).toBe(expected);
});

test("the immediate run comes on a later turn, the older throttle's within the call", () => {
  execOnceEvery("turn", 10, null, true, noted("new"));
  execOnceEvery("older turn", 10, null, true, noted("old"), true);
  // Looked at without any await in between, so only a callback that ran inside the call itself can
  // be in the list.
  expect(runs).toEqual(["old@0"]);
  vi.runAllTimers();
});

test("of several requesters the latest acts first, then the others hear that they need not", async () => {
  for (const at of [0, 10, 20]) {
    await until(at);
    // Not awaited, since the answer comes only after the clock has moved on. Each request restarts
    // the window, so the last one, at 20, sets the time for the three of them.
    void rescheduleTimerPromise("key", 1000, logger).then((mine) => noted(`${at}:${mine}`)());
  }
  await until(2000);
  expect(runs).toEqual(["20:true@1021", "0:false@1021", "10:false@1021"]);
});

test("a throttled promise answers at once, then once per window", async () => {
  for (const at of [0, 500, 700]) {
    await until(at);
    void execOnceEveryPromise("key", 2000).then((mine) => noted(`${at}:${mine}`)());
  }
  await until(9000);
  // The requests at 500 and 700 share the end of the window that began at 0. The later one is told
  // to act, and the earlier one hears false right after it.
  expect(runs).toEqual(["0:true@1", "700:true@2001", "500:false@2001"]);
});

test("a lock admits one holder at a time, in the order of the requests", async () => {
  const work = async (name: string, ms: number) => {
    const unlock = await execSynchronizedAsyncAction("table");
    noted(`${name} in`)();
    await new Promise((resolve) => setTimeout(resolve, ms));
    noted(`${name} out`)();
    unlock();
    // Releasing twice must count once. If A's second call released the lock again, C would come in
    // at 30 beside B.
    unlock();
  };
  void work("A", 30);
  void work("B", 10);
  void work("C", 20);
  void execSynchronizedAsyncAction("other table").then(noted("other"));
  await until(100);
  expect(runs).toEqual(["A in@0", "other@0", "A out@30", "B in@30", "B out@40", "C in@40", "C out@60"]);
});

test("a cancelled lock sends away who waited and is free for the next session", async () => {
  const releaseOld = await execSynchronizedAsyncAction("session_x");
  const waiting = execSynchronizedAsyncAction("session_x");
  cancelAllSynchronizedAsyncActions("session_");
  await expect(waiting).rejects.toBeInstanceOf(EndedError);
  await execSynchronizedAsyncAction("session_x");
  void execSynchronizedAsyncAction("session_x").then(noted("waits for the new holder"));
  // This release belongs to a holder from before the cancellation. It must not open the lock that
  // the new holder has, or the waiting request would get in and leave its note.
  releaseOld();
  await until(10);
  expect(runs).toEqual([]);
});
