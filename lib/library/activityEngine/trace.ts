import type { HasLog } from "../../base/Session";
import { sendCrashReport } from "../../base/sendCrashReport";
import { addActivityLog, addDebugFunctionCallLog, debugLog } from "../../helpers/debugLog";

/** The last steps of the engine, which crash reports carry. */
export function traceStep(name: string, ...values: unknown[]) {
  addDebugFunctionCallLog(`ActivityEngineController ${name}`);
  addActivityLog([name, ...values].join(" "));
}

/** How a shift has begun. An office that wants to know it switches the tag on. */
export function traceShift(what: string, ...values: unknown[]) {
  debugLog("SHIFT", () => JSON.stringify([what, ...values]));
}

/** In debug mode the makers of the app hear of each question about the driver's hours. */
export function reportQuestion({ InDebugMode, LoggingTransportHandler }: HasLog, name: string) {
  if (InDebugMode) sendCrashReport(LoggingTransportHandler, `EXTRALOG_${name}`);
}
