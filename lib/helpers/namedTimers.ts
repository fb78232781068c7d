/**
 * One-shot timers under text keys. Whoever begins his keys with the same text can end all of them at once,
 * as every controller does at a logoff.
 */
import { EndedError, KVOError } from "./KVOError";

/** Hears what becomes of a timer; every controller is one. */
export interface TimerLogger {
  debugLogText(category: "Timers", level: number, text: string): void;
  debugLogException(category: "Timers", error: unknown, location: string): void;
}

export type MaybeLogger = TimerLogger | null | undefined;

/** May be `async`: nobody waits for its end, but its failure is caught like any other. */
export type TimerCallback = () => unknown;

const pendingTimers = new Map<string, ReturnType<typeof setTimeout>>();
const statesByKey: Map<string, unknown>[] = [];
const endings = new Map<string, () => void>();
let actionCount = 0;
let promiseCount = 0;

/** The browser runs what is due later than this, after 24.8 days, at once. */
const longestTimeoutMs = 2 ** 31 - 1;

/** A map of what a throttle remembers of each key; `cancelTimers` clears it too. */
export function stateByKey<State>(): Map<string, State> {
  const states = new Map<string, State>();
  statesByKey.push(states);
  return states;
}

export function timerActive(key: string): boolean {
  return pendingTimers.has(key);
}

export function activeTimerKeys(): string[] {
  return [...pendingTimers.keys()];
}

/** Starts the timer of an idle key. The key is idle again before `run` begins, so that `run` may use it. */
export function startTimer(key: string, timeWindowMs: number, run: () => void) {
  const restMs = timeWindowMs - longestTimeoutMs;
  const fire = () => {
    pendingTimers.delete(key);
    if (restMs > 0) startTimer(key, restMs, run);
    else run();
  };
  pendingTimers.set(key, setTimeout(fire, Math.min(timeWindowMs, longestTimeoutMs)));
}

/** A promise that whatever `start` begins under the key will answer. It rejects when the key is cancelled first. */
export function promiseUnder<T>(key: string, start: (answer: (value: T) => void) => void): Promise<T> {
  const ownKey = `${key}_promise${++promiseCount}`;
  return new Promise<T>((resolve, reject) => {
    endings.set(ownKey, () => reject(new EndedError(`The timer "${key}"`)));
    start(resolve);
  }).finally(() => endings.delete(ownKey));
}

/** Runs the callback once, a full time window after the latest call for the key. */
export function rescheduleTimer(
  key: string,
  timeWindowMs: number,
  logger: MaybeLogger,
  callback: TimerCallback | undefined,
) {
  if (!callback) return;
  const wasActive = cancelTimer(key, logger);
  trace(logger, `rescheduleTimer; ${key}; ${timeWindowMs}ms; ${wasActive ? "already active" : "not active"}`);
  startTimer(key, timeWindowMs, () => {
    trace(logger, `Executing timer (${timeWindowMs}ms) callback: ${key}`);
    runCallback(key, logger, callback);
  });
}

/** Runs the method once, soon; no other call replaces it. */
export function runAsync(logger: MaybeLogger, method: TimerCallback, timeout = 1, prefix = "") {
  actionCount += 1;
  rescheduleTimer(`${prefix}async${actionCount}`, timeout || 1, logger, method);
}

/** A plain delay, which no logoff ends. */
export function delayMilliseconds(milliseconds: number): Promise<void> {
  return new Promise((resolve) => runAsync(undefined, resolve, milliseconds));
}

/** The answer of something that may never give one; rejects when it takes longer than this. */
export function within<T>(milliseconds: number, what: string, answer: Promise<T>): Promise<T> {
  promiseCount += 1;
  const key = `within${promiseCount}`;
  return new Promise<T>((resolve, reject) => {
    const giveUp = () => reject(new KVOError(`${what} didn't answer within ${milliseconds / 1000} seconds`));
    startTimer(key, milliseconds, giveUp);
    answer.then(resolve, reject);
  }).finally(() => cancelTimer(key));
}

/** Answers whether a timer was pending. */
export function cancelTimer(key: string, logger?: MaybeLogger): boolean {
  const wasActive = timerActive(key);
  trace(logger, `cancelTimer; ${key}; ${wasActive ? "Was scheduled; now cancelled" : "Was not scheduled;"}`);
  clearTimeout(pendingTimers.get(key));
  pendingTimers.delete(key);
  return wasActive;
}

/** Ends everything under keys that begin so. Who awaits a promise of theirs gets an `EndedError`. */
export function cancelTimers(keyPrefix: string, logger?: MaybeLogger) {
  for (const key of keysWith(keyPrefix, pendingTimers)) cancelTimer(key, logger);
  for (const states of statesByKey) {
    for (const key of keysWith(keyPrefix, states)) states.delete(key);
  }
  for (const key of keysWith(keyPrefix, endings)) endings.get(key)?.();
}

export function keysWith(prefix: string, map: Map<string, unknown>): string[] {
  return [...map.keys()].filter((key) => key.startsWith(prefix));
}

export function runCallback(key: string, logger: MaybeLogger, callback: TimerCallback) {
  announce(logger, `Executing eventhandler for timer: ${key}`);
  void runGuarded(key, logger, callback);
}

/** The callback begins within this call. */
export async function runGuarded(key: string, logger: MaybeLogger, callback: TimerCallback) {
  try {
    await callback();
  } catch (error) {
    logger?.debugLogException("Timers", error, `Timer callback: ${key}`);
  }
}

// The levels are those of the library's `LogLevel`, which these helpers cannot import.

export function announce(logger: MaybeLogger, text: string) {
  logger?.debugLogText("Timers", 2, text);
}

export function trace(logger: MaybeLogger, text: string) {
  logger?.debugLogText("Timers", 3, text);
}
