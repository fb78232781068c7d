import { addActivityLog, addDebugFunctionCallLog } from "../../helpers/debugLog";

/** The last steps of the engine, which crash reports carry. */
export function traceStep(name: string, ...values: unknown[]) {
  addDebugFunctionCallLog(`ActivityEngineController ${name}`);
  addActivityLog([name, ...values].join(" "));
}
