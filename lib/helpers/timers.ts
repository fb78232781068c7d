/** Everything that happens later, or at most so often, goes through these. */
export * from "./actionLocks";
export {
  activeTimerKeys,
  cancelTimer,
  cancelTimers,
  delayMilliseconds,
  type MaybeLogger,
  promiseUnder,
  rescheduleTimer,
  runAsync,
  type TimerCallback,
  type TimerLogger,
  timerActive,
  within,
} from "./namedTimers";
export { execOnceEvery, execOnceEveryOld } from "./throttles";
export { execOnceEveryPromise, rescheduleTimerPromise } from "./timerPromises";
