import * as timers from "../helpers/timers";
import { Delegate } from "./events";
import { type ILoggingTransport, type LevelMap, type Logger, type LoggingType, LogLevel } from "./ILogging";
import { EndedError } from "./KVOError";
import type { Session } from "./Session";

/**
 * The root of every controller and page: log entries by category and level, and
 * timers whose keys carry the controller's name and whether they end with the session.
 */
export class ControllerBase implements Logger {
  /** The concrete class's name. Kept, because reading it from the class costs more than the rest of a dropped log call. */
  readonly ControllerName: string = this.constructor.name;

  constructor(protected readonly Logger: ILoggingTransport) {}

  get LoggingTransportHandler(): ILoggingTransport {
    return this.Logger;
  }

  /** Without a level map a controller writes exceptions and nothing else. */
  get LoggingSettings(): LevelMap | undefined {
    return undefined;
  }

  debugLogObject(loggingType: LoggingType, logLevel: LogLevel, obj: unknown) {
    if (this.writesLog(loggingType, logLevel)) this.Logger.logObj(this.ControllerName, obj);
  }

  debugLogText(loggingType: LoggingType, logLevel: LogLevel, description: string) {
    if (this.writesLog(loggingType, logLevel)) this.Logger.logTxt(this.ControllerName, description);
  }

  debugLogException(loggingType: LoggingType, e: unknown, location: string) {
    if (this.LoggingSettings?.[loggingType] === LogLevel.Never) return;
    this.Logger.logException(this.ControllerName, e, location);
  }

  log(title: string, data?: unknown) {
    this.#logFramework(LogLevel.Normal, title, data);
  }

  logInsane(title: string, data?: unknown) {
    this.#logFramework(LogLevel.Insane, title, data);
  }

  #logFramework(logLevel: LogLevel, title: string, data: unknown) {
    if (data === undefined) this.debugLogText("CodeFramework", logLevel, title);
    else this.debugLogObject("CodeFramework", logLevel, [title, data]);
  }

  /** Whether such an entry is written; asked first where making many of them would cost time. */
  writesLog(loggingType: LoggingType, logLevel: LogLevel): boolean {
    const levels = logLevel === LogLevel.Never ? undefined : this.LoggingSettings;
    return levels !== undefined && (levels[loggingType] ?? LogLevel.Insane) >= logLevel;
  }

  /** Forwards the controller's events to the functions of one group, under the events' names. */
  eventsToDispatcher(
    name: string,
    dispatch: Record<string, Record<string, (args: unknown[]) => void>>,
    prefix = "",
  ) {
    for (const [fieldName, event] of Object.entries(this)) {
      if (!(event instanceof Delegate)) continue;
      const callbackName = prefix + fieldName.replace("_", "");
      event.subscribeToEvent(this, (...args: unknown[]) => {
        const callback = dispatch[name]?.[callbackName];
        if (callback) callback(args);
        else console.warn(`No function ${name}.${callbackName}`);
      });
    }
  }

  /** The session with which ends what is begun `...InSession`. A controller without one has no such timers. */
  protected get OwnSession(): Pick<Session, "Started" | "FeatureFlags"> | undefined {
    return undefined;
  }

  getKeyPrefix(endsWithSession: boolean): string {
    return `ctrl_${this.ControllerName}_${endsWithSession ? "session" : "always"}_`;
  }

  /** Runs the callback once, when the key has been quiet for the time window. */
  rescheduleTimer(key: string, timeWindowMs: number, callback: () => void) {
    timers.rescheduleTimer(this.#always + key, timeWindowMs, this, callback);
  }

  /** Does nothing without a session. */
  rescheduleTimerInSession(key: string, timeWindowMs: number, callback: () => void) {
    if (this.#inSession) timers.rescheduleTimer(this.#session + key, timeWindowMs, this, callback);
  }

  /** Runs the callback at once, and then at most once in a time window. */
  execOnceEvery(key: string, timeWindowMs: number, callback: () => void) {
    this.#throttle(this.#always + key, timeWindowMs, true, callback);
  }

  /** Does nothing without a session. */
  execOnceEveryInSession(key: string, timeWindowMs: number, callback: () => void) {
    if (this.#inSession) this.#throttle(this.#session + key, timeWindowMs, true, callback);
  }

  /** Runs the callback once for all calls of a time window, at its end. */
  execOnceWithin(key: string, timeWindowMs: number, callback: () => void) {
    this.#throttle(this.#always + key, timeWindowMs, false, callback);
  }

  /** Does nothing without a session. */
  execOnceWithinInSession(key: string, timeWindowMs: number, callback: () => void) {
    if (this.#inSession) this.#throttle(this.#session + key, timeWindowMs, false, callback);
  }

  #throttle(fullKey: string, timeWindowMs: number, startImmediately: boolean, callback: () => void) {
    const useOldFlag = this.OwnSession?.FeatureFlags.useOldExecOnceEvery;
    timers.execOnceEvery(fullKey, timeWindowMs, this, startImmediately, callback, useOldFlag);
  }

  runAsync(what: string, loggingType: LoggingType, logLevel: LogLevel, method: () => void, timeout?: number) {
    this.#runLogged(this.#always, what, loggingType, logLevel, method, timeout);
  }

  /** Does nothing without a session. */
  runAsyncInSession(
    what: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    method: () => void,
    timeout?: number,
  ) {
    if (this.#inSession) this.#runLogged(this.#session, what, loggingType, logLevel, method, timeout);
  }

  /** Rejects with an `EndedError` when there is no session, or when it ends first. */
  async runAsyncPromiseInSession(
    what: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    timeout?: number,
  ): Promise<void> {
    if (!this.#inSession) throw new EndedError("The session");
    return timers.promiseUnder(this.#session + what, (resolve) =>
      this.#runLogged(this.#session, what, loggingType, logLevel, resolve, timeout),
    );
  }

  #runLogged(
    keyPrefix: string,
    what: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    method: () => void,
    timeout = 1,
  ) {
    this.debugLogText(loggingType, logLevel, `Scheduling async action: ${what}`);
    const action = () => {
      this.debugLogText(loggingType, logLevel, `Executing async action: ${what}`);
      return method();
    };
    timers.runAsync(this, action, timeout, keyPrefix);
  }

  /** Resolves with true for the last request of a burst and with false for the others. */
  rescheduleTimerPromise(key: string, timeWindowMs = 1): Promise<boolean> {
    return timers.rescheduleTimerPromise(this.#always + key, timeWindowMs, this);
  }

  /** As `rescheduleTimerPromise`, answered at once and then at most once in a time window. */
  execOnceEveryPromise(key: string, timeWindowMs = 1): Promise<boolean> {
    return timers.execOnceEveryPromise(this.#always + key, timeWindowMs, this);
  }

  /** Whether a timer of this key is pending, in the session or beyond it. */
  timerActive(key: string): boolean {
    return this.#keysOf(key).some(timers.timerActive);
  }

  /** Answers whether one was pending. */
  cancelTimer(key: string): boolean {
    return this.#keysOf(key).filter((fullKey) => timers.cancelTimer(fullKey, this)).length > 0;
  }

  cancelTimers(keyPrefix: string) {
    for (const prefix of this.#keysOf(keyPrefix)) timers.cancelTimers(prefix, this);
  }

  /**
   * Resolves with the function that lets the next one in, once everybody before has called theirs. The end of the
   * session sends away who waits.
   */
  execSynchronizedAsyncAction(lockKey: string): Promise<() => void> {
    return timers.execSynchronizedAsyncAction(this.#session + lockKey, this);
  }

  /** Ends the timers that were begun `...InSession`, and all locks. */
  endWorkOfSession() {
    timers.cancelAllSynchronizedAsyncActions(this.#session, this);
    timers.cancelTimers(this.#session, this);
  }

  get #inSession() {
    return this.OwnSession?.Started ?? false;
  }

  get #session() {
    return this.getKeyPrefix(true);
  }

  get #always() {
    return this.getKeyPrefix(false);
  }

  #keysOf(key: string) {
    return [this.#session + key, this.#always + key];
  }

  /** For what nobody waits for and what may fail: that is in the log, and stops nobody. */
  inBackground(work: Promise<unknown>, location = "in the background") {
    work.catch((error) => this.debugLogException("DataStorage", error, location));
  }

  /** A plain delay: it outlives a logoff. */
  delayMilliseconds(milliseconds: number): Promise<void> {
    return timers.delayMilliseconds(milliseconds);
  }
}
