import type { ILoggingTransport } from "./ILogging";

/** Tells the makers of the app what should not have happened. Where the app has no crash-report service, the console has it. */
export function sendCrashReport(log: ILoggingTransport, message: string) {
  const service = log.getCrashReporter?.();
  if (service) service.captureMessage(message);
  else console.warn(message);
}
