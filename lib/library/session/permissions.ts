/** What the driver must allow on Android before the app can work. Elsewhere nothing is asked. */
import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { KVOError, messageOf } from "../../base/KVOError";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { androidMajorVersion, isNativeShell, needRuntimePermissions } from "../../helpers/platform";
import { within } from "../../helpers/timers";
import type { LocationAccess, Permission, RuntimePermissions } from "../../platform/permissions";
import { phone } from "../../platform/phone";
import { explainAlwaysLocation } from "./locationNotice";

/** For what the phone knows. The driver may take his time. */
const patienceMs = 5000;

const refusalText =
  "Karvo Derado heeft enkele machtigingen nodig om correct te kunnen functioneren. " +
  "Verleen a.u.b.de gevraagde machtigingen.";

type Log = Pick<ControllerBase, "debugLogException" | "debugLogText">;

export function getRequiredStartPermissions(): Permission[] {
  addDebugFunctionCallLog("SessionController getRequiredStartPermissions");
  if (!needRuntimePermissions() || !phone("runtimePermissions")) return [];
  const permissions: Permission[] = ["WRITE_EXTERNAL_STORAGE", "ACCESS_FINE_LOCATION"];
  if (androidMajorVersion() < 10) permissions.push("READ_PHONE_STATE");
  return permissions.filter(canBeGranted);
}

/** Newer systems give every app files of its own and refuse this permission without asking the driver. */
function canBeGranted(permission: Permission): boolean {
  return permission !== "WRITE_EXTERNAL_STORAGE" || androidMajorVersion() < 13;
}

/** Settles when all of them are granted; a refusal is a text for the driver. Nothing else holds up the app. */
export async function requestRequiredPermissions(
  log: Log,
  permissions: readonly Permission[],
): Promise<void> {
  addDebugFunctionCallLog("SessionController requestRequiredPermissions");
  if (!isNativeShell() || !permissions.length) return;
  log.debugLogText("CodeFramework", LogLevel.Insane, "Starting permission requesting");
  const runtimePermissions = phone("runtimePermissions");
  if (!runtimePermissions) return;
  try {
    await requestAll(log, runtimePermissions, permissions.filter(canBeGranted));
  } catch (error) {
    log.debugLogException("CodeFramework", error, "requestRequiredPermissions");
    throw new KVOError(refusalText, true);
  }
  // Not in front of the camera: whoever has refused it would be asked at each scan.
  if (!permissions.includes("CAMERA")) void improveAccess(log);
}

/** The app works without, if not as well: a phone may not say, and a company's own rules may forbid it. */
async function improveAccess(log: Log) {
  await checkLocationAccess(log);
  await checkAndRequestBatteryPermissions().catch((error) => logFailure(log, error));
}

async function requestAll(log: Log, runtime: RuntimePermissions, permissions: readonly Permission[]) {
  const granted = await ask(runtime, permissions).catch((error) => {
    log.debugLogText("CodeFramework", LogLevel.Normal, `Permissions can't be asked for: ${messageOf(error)}`);
    throw new KVOError("Error while asking for required permissions.");
  });
  permissions.forEach((permission, i) => {
    const answer = granted[i] ? "granted" : "NOT granted";
    log.debugLogText("CodeFramework", LogLevel.Normal, `${permission} ${answer}`);
  });
  if (granted.includes(false)) throw new KVOError("Not all permissions granted", true);
  log.debugLogText("CodeFramework", LogLevel.Normal, "SUCCESS all permissions OK");
}

async function ask(runtime: RuntimePermissions, permissions: readonly Permission[]): Promise<boolean[]> {
  if (permissions.length) await runtime.request(permissions);
  const granted = Promise.all(permissions.map((permission) => runtime.isGranted(permission)));
  return within(patienceMs, "The phone", granted);
}

/** All that make up access to the location at any time. */
export function locationPermissions(): Permission[] {
  const permissions: Permission[] = ["ACCESS_COARSE_LOCATION", "ACCESS_FINE_LOCATION"];
  if (androidMajorVersion() >= 10) permissions.push("ACCESS_BACKGROUND_LOCATION");
  return permissions;
}

/** The driver is told when the app may not use the location all the time; nothing waits for his answer. */
async function checkLocationAccess(log: Log) {
  const access = phone("locationAccess");
  if (!access) return;
  const permissions = locationPermissions();
  try {
    const statuses = await within(patienceMs, "The phone", access.statuses(permissions));
    const allGranted = permissions.every((permission) => statuses[permission] === "granted");
    explainAlwaysLocation(allGranted, statuses.ACCESS_BACKGROUND_LOCATION, {
      openSettings: () => void access.openAppSettings().catch((error) => logFailure(log, error)),
      requestAlways: () => void requestAlways(log, access),
    });
  } catch (error) {
    logFailure(log, error);
  }
}

async function requestAlways(log: Log, access: LocationAccess) {
  try {
    await access.requestAlways();
    await checkAndRequestBatteryPermissions();
  } catch (error) {
    logFailure(log, error);
  }
}

function logFailure(log: Log, error: unknown) {
  log.debugLogText("CodeFramework", LogLevel.Normal, `LocationAuthorization: ${messageOf(error)}`);
}

/** The system must not put the app to sleep while it records. Fails when it can't be exempted. */
export async function checkAndRequestBatteryPermissions(): Promise<void> {
  addDebugFunctionCallLog("SessionController checkAndRequestBatteryPermissions");
  const battery = phone("batteryOptimisation");
  const isExempt = await battery?.isExempt().catch(() => true);
  if (isExempt === false) await battery?.requestExemption();
}
