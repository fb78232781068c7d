import type { CrashReports } from "../../../platform/crashReports";
import { inNativeShell } from "../../../platform/nativeShell";
import { phone } from "../../../platform/phone";
import { settings } from "../../../settings";
import { WebCrashReports } from "./WebCrashReports";

let webCrashReports: WebCrashReports | undefined;

/** The client of the crash-report service, which only the app in the native shell has. Ask at each use. */
export function crashReports(): CrashReports | undefined {
  const ownOfTheShell = phone("crashReports");
  if (ownOfTheShell || !inNativeShell() || !settings.crashReportKey) return ownOfTheShell;
  webCrashReports ??= new WebCrashReports();
  return webCrashReports;
}
