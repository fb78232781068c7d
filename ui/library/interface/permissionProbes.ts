/** What the driver has allowed the app on Android; nobody is asked for anything. Null: that can't be told here. */
import { isAndroid, needRuntimePermissions } from "../../../lib/helpers/platform";
import { locationPermissions } from "../../../lib/library/session/permissions";
import type { LocationPermissionStatus, Permission } from "../../../lib/platform/permissions";
import { phone } from "../../../lib/platform/phone";

/**
 * Asks all at once. A question that the phone refuses becomes null in `answerOf`, so it doesn't
 * cost the caller the other answers.
 */
export async function getAllPermissionStatuses() {
  const [phoneState, location, battery, systemAlert, camera, fileSystem] = await Promise.all([
    getPhoneStatePermission(),
    getLocationPermissions(),
    getIgnoreBatteryOptimization(),
    getSystemAlertWindowPermission(),
    getCameraPermission(),
    getFilesystemPermission(),
  ]);
  return { phoneState, location, battery, systemAlert, camera, fileSystem };
}

export const getPhoneStatePermission = () => isGranted("READ_PHONE_STATE");
export const getCameraPermission = () => isGranted("CAMERA");
export const getFilesystemPermission = () => isGranted("WRITE_EXTERNAL_STORAGE");

/**
 * Null where permissions aren't asked for at run time, and also where the phone offers no
 * `runtimePermissions`: the optional call then hands `undefined` to `answerOf`.
 */
async function isGranted(permission: Permission): Promise<boolean | null> {
  return needRuntimePermissions() ? answerOf(phone("runtimePermissions")?.isGranted(permission)) : null;
}

/**
 * One status for each name in `locationPermissions()` that the phone answers for; null stands for
 * the whole answer, not for a single permission.
 */
export async function getLocationPermissions(): Promise<Partial<
  Record<Permission, LocationPermissionStatus>
> | null> {
  if (!isAndroid()) return null;
  return answerOf(phone("locationAccess")?.statuses(locationPermissions()));
}

export async function getIgnoreBatteryOptimization(): Promise<boolean | null> {
  return isAndroid() ? answerOf(phone("batteryOptimisation")?.isExempt()) : null;
}

export async function getSystemAlertWindowPermission(): Promise<boolean | null> {
  return isAndroid() ? answerOf(phone("overlayPermission")?.isGranted()) : null;
}

/**
 * Takes the promise itself, so that a rejection is caught here and not in each probe. A missing
 * promise and a failed one both end as null.
 */
async function answerOf<Answer>(answer: Promise<Answer> | undefined): Promise<Answer | null> {
  try {
    // Only null and undefined are replaced: `false` means refused and must stay apart from "can't
    // be told".
    return (await answer) ?? null;
  } catch {
    return null;
  }
}
