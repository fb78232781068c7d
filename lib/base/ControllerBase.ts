import * as timers from "../helpers/timers";
import { Delegate } from "./events";
import { type ILoggingTransport, type LevelMap, type Logger, type LoggingType, LogLevel } from "./ILogging";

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

  getKeyPrefix(onlyDuringSessionActive: boolean): string {
    return `ctrl_${this.ControllerName}_${onlyDuringSessionActive ? "session" : "always"}_`;
  }

  cancelSynchronizedAsyncActions(lockKey: string, onlyDuringSessionActive: boolean) {
    timers.cancelSynchronizedAsyncActions(this.getKeyPrefix(onlyDuringSessionActive) + lockKey, this);
  }

  /** Resolves with the function that lets the next one in, once everybody before has called theirs. */
  execSynchronizedAsyncAction(lockKey: string, onlyDuringSessionActive: boolean): Promise<() => void> {
    return timers.execSynchronizedAsyncAction(this.getKeyPrefix(onlyDuringSessionActive) + lockKey, this);
  }

  cancelTimer(key: string, onlyDuringSessionActive: boolean): boolean {
    return timers.cancelTimer(this.getKeyPrefix(onlyDuringSessionActive) + key, this);
  }

  cancelTimers(onlyDuringSessionActive: boolean, keyPrefix = "") {
    timers.cancelTimers(this.getKeyPrefix(onlyDuringSessionActive) + keyPrefix, this);
  }

  cancelAllSynchronizedAsyncActions(onlyDuringSessionActive: boolean, keyPrefix = "") {
    timers.cancelAllSynchronizedAsyncActions(this.getKeyPrefix(onlyDuringSessionActive) + keyPrefix, this);
  }

  /** Runs the callback once, when the key has been quiet for the time window. */
  rescheduleTimer(key: string, onlyDuringSessionActive: boolean, timeWindowMs: number, callback: () => void) {
    timers.rescheduleTimer(this.getKeyPrefix(onlyDuringSessionActive) + key, timeWindowMs, this, callback);
  }

  /** Runs the callback at most once in a time window. */
  execOnceEvery(
    key: string,
    onlyDuringSessionActive: boolean,
    timeWindowMs: number,
    startImmediately: boolean,
    callback: () => void,
    useOldFlag = false,
  ) {
    const fullKey = this.getKeyPrefix(onlyDuringSessionActive) + key;
    timers.execOnceEvery(fullKey, timeWindowMs, this, startImmediately, callback, useOldFlag);
  }

  timerActive(key: string, onlyDuringSessionActive: boolean): boolean {
    return timers.timerActive(this.getKeyPrefix(onlyDuringSessionActive) + key);
  }

  runAsync(
    onlyDuringSessionActive: boolean,
    loggingDescriptor: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    method: () => void,
    timeout = 1,
  ) {
    this.debugLogText(loggingType, logLevel, `Scheduling async action: ${loggingDescriptor}`);
    const action = () => {
      this.debugLogText(loggingType, logLevel, `Executing async action: ${loggingDescriptor}`);
      return method();
    };
    timers.runAsync(this, action, timeout, this.getKeyPrefix(onlyDuringSessionActive));
  }

  /** Rejects with an `EndedError` when the session ends first. */
  runAsyncPromise(
    onlyDuringSessionActive: boolean,
    loggingDescriptor: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    timeout = 1,
  ): Promise<void> {
    return timers.promiseUnder(this.getKeyPrefix(onlyDuringSessionActive) + loggingDescriptor, (resolve) =>
      this.runAsync(onlyDuringSessionActive, loggingDescriptor, loggingType, logLevel, resolve, timeout),
    );
  }

  /** Resolves with true for the last request of a burst and with false for the others. */
  rescheduleTimerPromise(key: string, onlyDuringSessionActive: boolean, timeWindowMs = 1): Promise<boolean> {
    return timers.rescheduleTimerPromise(
      this.getKeyPrefix(onlyDuringSessionActive) + key,
      timeWindowMs,
      this,
    );
  }

  /** As `rescheduleTimerPromise`, answered at most once in a time window. */
  execOnceEveryPromise(
    key: string,
    onlyDuringSessionActive: boolean,
    timeWindowMs = 1,
    startImmediately = true,
  ): Promise<boolean> {
    const fullKey = this.getKeyPrefix(onlyDuringSessionActive) + key;
    return timers.execOnceEveryPromise(fullKey, timeWindowMs, this, startImmediately);
  }

  /** For storing and sending that nobody waits for: a failure is in the log and stops nobody. */
  inBackground(work: Promise<unknown>, location = "in the background") {
    work.catch((error) => this.debugLogException("DataStorage", error, location));
  }

  /** A plain delay: it outlives a logoff. */
  delayMilliseconds(milliseconds: number): Promise<void> {
    return timers.delayMilliseconds(milliseconds);
  }
}
