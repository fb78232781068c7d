import {
  type MaybeLogger,
  rescheduleTimer,
  runCallback,
  runGuarded,
  startTimer,
  stateByKey,
  type TimerCallback,
  timerActive,
  trace,
} from "./namedTimers";

const lastImmediateRuns = stateByKey<number>();

/**
 * Runs at once when that is asked for and the key's last such run is a full window ago. Otherwise the first
 * call's callback runs a window later, and the calls made until then are dropped.
 */
export function execOnceEvery(
  key: string,
  timeWindowMs: number,
  logger: MaybeLogger,
  startImmediately: boolean,
  callback: TimerCallback,
  oldTimerFlag = false,
) {
  if (oldTimerFlag) return execOnceEveryOld(key, timeWindowMs, logger, startImmediately, callback);
  if (timerActive(key)) return;
  const now = Date.now();
  // The clock may have been set back since.
  const sinceLastRun = Math.abs(now - (lastImmediateRuns.get(key) ?? 0));
  if (startImmediately && sinceLastRun >= timeWindowMs) {
    lastImmediateRuns.set(key, now);
    setTimeout(callback, 0);
  } else {
    startTimer(key, timeWindowMs, callback);
  }
}

interface Call {
  key: string;
  timeWindowMs: number;
  logger: MaybeLogger;
  startImmediately: boolean;
  callback: TimerCallback;
}

interface Window {
  openerRan: boolean;
  /** The latest call made while the window was open. */
  followUp?: Call;
}

const windows = stateByKey<Window>();

/**
 * The older throttle works in windows. A call that asks for it and finds the key idle runs at once; of the
 * calls made during a window the last one runs at its end and, after an immediate start, opens the next.
 */
export function execOnceEveryOld(
  key: string,
  timeWindowMs: number,
  logger: MaybeLogger,
  startImmediately: boolean,
  callback: TimerCallback | undefined,
) {
  if (!callback) return;
  const call = { key, timeWindowMs, logger, startImmediately, callback };
  const openerRan = windows.get(key)?.openerRan ?? false;
  if (!timerActive(key) || (startImmediately && !openerRan)) openWindow(call);
  else recordFollowUp(call, openerRan);
}

function openWindow(call: Call) {
  const { key, timeWindowMs, logger, startImmediately, callback } = call;
  traceCall(call, openingText(startImmediately, timerActive(key)));
  // A follow-up that waits in a window cut short is served at the end of this one.
  windows.set(key, { ...windows.get(key), openerRan: startImmediately });
  rescheduleTimer(key, timeWindowMs, logger, () => endWindow(call));
  if (startImmediately) runCallback(key, logger, callback);
}

function openingText(startImmediately: boolean, openerWaits: boolean) {
  if (openerWaits) {
    return "Already waiting; Not executed; canceling wait, executing callback now; start a new wait period";
  }
  return startImmediately
    ? "Not waiting; executing callback now; start a new wait period"
    : "Not waiting; Starting wait period";
}

function recordFollowUp(call: Call, openerRan: boolean) {
  windows.set(call.key, { openerRan, followUp: call });
  traceCall(
    call,
    openerRan
      ? "already waiting, already executed; executing this handler after wait; start a new wait period"
      : "already waiting, not yet executed; replacing eventhandler with this one; no new wait period",
  );
}

function endWindow(opener: Call) {
  const followUp = windows.get(opener.key)?.followUp;
  windows.delete(opener.key);
  if (opener.startImmediately) endAfterImmediateRun(opener, followUp);
  else endAfterDelay(opener, followUp);
}

function endAfterImmediateRun(opener: Call, followUp: Call | undefined) {
  if (!followUp) return traceCall(opener, "wait period expired");
  traceCall(
    opener,
    "wait period expired, additional call made, now recursing, calling last handler immediately",
  );
  const { key, timeWindowMs, logger, callback } = followUp;
  execOnceEveryOld(key, timeWindowMs, logger, true, callback);
}

function endAfterDelay(opener: Call, followUp: Call | undefined) {
  if (followUp) {
    const text = "wait period expired; additional call made; executing last called handler now;";
    traceCall({ ...followUp, startImmediately: false }, text);
    void runGuarded(followUp.key, followUp.logger, followUp.callback);
  } else {
    traceCall(opener, "wait period expired; no addtional call made; executing now");
    runCallback(opener.key, opener.logger, opener.callback);
  }
}

function traceCall({ key, timeWindowMs, logger, startImmediately }: Call, text: string) {
  const start = startImmediately ? "Immediately" : "Delayed";
  trace(logger, `execOnceEvery; ${key}; ${timeWindowMs}ms; ${start}; ${text}`);
}
