/**
 * Promises that tell each of several requesters whether he is the one to act: the latest gets true, and only
 * then do the earlier ones get false. A cancelled key ends them with an `EndedError`.
 */
import {
  announce,
  type MaybeLogger,
  promiseUnder,
  rescheduleTimer,
  startTimer,
  stateByKey,
  type TimerCallback,
  trace,
} from "./namedTimers";
import { execOnceEveryOld } from "./throttles";

interface Request {
  promise: Promise<boolean>;
  answer: (isLatest: boolean) => void;
}

const openRequests = stateByKey<Request[]>();
let requestCount = 0;

/** Answers once no request of the key has come for a full time window. */
export function rescheduleTimerPromise(
  key: string,
  timeWindowMs = 1,
  logger?: MaybeLogger,
): Promise<boolean> {
  return request(key, logger, `rescheduleTimerPromise; ${key}; ${timeWindowMs}ms; `, (answer) =>
    rescheduleTimer(key, timeWindowMs, logger, answer),
  );
}

/** Answers at most once per time window. */
export function execOnceEveryPromise(
  key: string,
  timeWindowMs = 1,
  logger?: MaybeLogger,
  startImmediately = true,
): Promise<boolean> {
  const start = startImmediately ? "Immediately" : "Delayed";
  return request(key, logger, `execOnceEveryPromise; ${key}; ${timeWindowMs}ms; ${start}; `, (answer) =>
    execOnceEveryOld(key, timeWindowMs, logger, startImmediately, answer),
  );
}

function request(
  key: string,
  logger: MaybeLogger,
  lineStart: string,
  schedule: (answer: TimerCallback) => void,
) {
  const log = (text: string) => trace(logger, lineStart + text);
  const promise = promiseUnder<boolean>(key, (answer) => {
    requestCount += 1;
    // Under a key of its own, so that a logoff in this millisecond ends the request too.
    startTimer(`${key}_request${requestCount}`, 1, () => {
      const requests = [...(openRequests.get(key) ?? []), { promise, answer }];
      openRequests.set(key, requests);
      log(`${ordinal(requests.length)} promise scheduled`);
      schedule(() => answerRequests(key, logger, log));
    });
  });
  return promise;
}

function ordinal(count: number) {
  return `${count}${["st", "nd"][count - 1] ?? "th"}`;
}

async function answerRequests(key: string, logger: MaybeLogger, log: (text: string) => void) {
  const requests = openRequests.get(key) ?? [];
  openRequests.delete(key);
  const total = `of a total of ${requests.length} promises scheduled`;
  log(`resolving positive result for last scheduled promise, ${total}`);
  announce(logger, `Executing promised action: ${key}`);
  const latest = requests.pop();
  latest?.answer(true);
  await latest?.promise;
  log(`last scheduled promise resolved, ${total}`);
  requests.forEach((earlier, i) => {
    log(`resolving negative result for scheduled promise #${i}`);
    earlier.answer(false);
  });
}
