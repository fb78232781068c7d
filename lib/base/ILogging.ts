import type { CrashReports } from "../platform/crashReports";

/** How much is written; a higher level means more detail. */
export enum LogLevel {
  Never = 0,
  Exceptions = 1,
  Normal = 2,
  Insane = 3,
}

/** The category that every log call names. */
export type LoggingType =
  | "UserActions"
  | "FlowLogic"
  | "DataStorage"
  | "DataCommunications"
  | "Timers"
  | "EventHandlers"
  | "CodeFramework";

/** The most detailed level that one controller writes in each category; a missing category restricts nothing. */
export type LevelMap = Partial<Record<LoggingType, LogLevel>>;

/** The level maps of all controllers, by class name. */
export type ILibControllerLogSettings = Record<string, LevelMap>;

/** Anything that writes log entries under a category; every controller is one. */
export interface Logger {
  debugLogText(loggingType: LoggingType, logLevel: LogLevel, description: string): void;
  debugLogObject(loggingType: LoggingType, logLevel: LogLevel, obj: unknown): void;
  debugLogException(loggingType: LoggingType, e: unknown, location: string): void;
}

/** Where entries go once a controller's levels have let them pass. */
export interface ILoggingTransport {
  logTxt(title: string, description: string): void;
  logObj(title: string, obj: unknown): void;
  logException(title: string, error: unknown, location: string): void;
  /** The client of the crash-report service; nothing where the app has none. */
  getCrashReporter?(): Pick<CrashReports, "captureMessage"> | undefined;
}
