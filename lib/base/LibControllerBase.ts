import { buildSettings } from "./buildSettings";
import { ControllerBase } from "./ControllerBase";
import type { ILibControllerLogSettings, LevelMap, LoggingType, LogLevel } from "./ILogging";
import { EndedError } from "./KVOError";
import { levelTableInForce } from "./loggingSettings";
import type { Session } from "./Session";

// Shared by all controllers: a forgotten table entry is reported once in a page life, not at every log call.
let missingKeyExceptionDoneForDebug = false;
let missingKeyExceptionDoneForDebugMode = false;

/** The base of every controller that hangs off the session. Its session-bound timers run only while one is started. */
export class LibControllerBase extends ControllerBase {
  constructor(readonly Session: Session) {
    super(Session.LoggingTransportHandler);
  }

  get ControllerLoggingSettings(): ILibControllerLogSettings {
    return levelTableInForce(this.Session);
  }

  override get LoggingSettings(): LevelMap | undefined {
    const levels = this.ControllerLoggingSettings[this.ControllerName];
    if (!levels) this.#reportMissingKey();
    return levels;
  }

  override rescheduleTimer(
    key: string,
    onlyDuringSessionActive: boolean,
    timeWindowMs: number,
    callback: () => void,
  ) {
    if (this.#mayRun(onlyDuringSessionActive)) {
      super.rescheduleTimer(key, onlyDuringSessionActive, timeWindowMs, callback);
    }
  }

  override execOnceEvery(
    key: string,
    onlyDuringSessionActive: boolean,
    timeWindowMs: number,
    startImmediately: boolean,
    callback: () => void,
  ) {
    if (!this.#mayRun(onlyDuringSessionActive)) return;
    const useOldFlag = this.Session.FeatureFlags.useOldExecOnceEvery;
    super.execOnceEvery(key, onlyDuringSessionActive, timeWindowMs, startImmediately, callback, useOldFlag);
  }

  override runAsync(
    onlyDuringSessionActive: boolean,
    loggingDescriptor: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    method: () => void,
    timeout?: number,
  ) {
    if (this.#mayRun(onlyDuringSessionActive)) {
      super.runAsync(onlyDuringSessionActive, loggingDescriptor, loggingType, logLevel, method, timeout);
    }
  }

  override async runAsyncPromise(
    onlyDuringSessionActive: boolean,
    loggingDescriptor: string,
    loggingType: LoggingType,
    logLevel: LogLevel,
    timeout?: number,
  ) {
    if (!this.#mayRun(onlyDuringSessionActive)) throw new EndedError("The session");
    return super.runAsyncPromise(onlyDuringSessionActive, loggingDescriptor, loggingType, logLevel, timeout);
  }

  override async rescheduleTimerPromise(
    key: string,
    onlyDuringSessionActive: boolean,
    timeWindowMs?: number,
  ) {
    if (!this.#mayRun(onlyDuringSessionActive)) return false;
    return super.rescheduleTimerPromise(key, onlyDuringSessionActive, timeWindowMs);
  }

  override async execOnceEveryPromise(
    key: string,
    onlyDuringSessionActive: boolean,
    timeWindowMs?: number,
    startImmediately?: boolean,
  ) {
    if (!this.#mayRun(onlyDuringSessionActive)) return false;
    return super.execOnceEveryPromise(key, onlyDuringSessionActive, timeWindowMs, startImmediately);
  }

  #mayRun(onlyDuringSessionActive: boolean): boolean {
    return !onlyDuringSessionActive || this.Session.Started;
  }

  #reportMissingKey() {
    // The flags are set first, since logging the exception comes through here again.
    let table: string;
    if (buildSettings.DebugMode && !missingKeyExceptionDoneForDebug) {
      missingKeyExceptionDoneForDebug = true;
      table = "LoggingSettings_Debug";
    } else if (this.Session.InDebugMode && !missingKeyExceptionDoneForDebugMode) {
      missingKeyExceptionDoneForDebugMode = true;
      table = "LoggingSettings_DebugMode";
    } else return;
    const message = `Missing logging settings key "${this.ControllerName}" in kvolib\\${table}`;
    this.debugLogException("CodeFramework", message, "get LoggingSettings()");
  }
}
