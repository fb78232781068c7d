import { phone } from "../../platform/phone";
import { isFullDevice } from "../../platform/storage";
import { DeviceFullError } from "../KVOError";
import { within } from "../namedTimers";

/** What the app asks for at first, and asks for more each time it runs out. */
export const roomStepBytes = 25 * 1024 * 1024;

/** Long enough for a picture on a slow phone. Every use of a file begins with an operation that ends here. */
const patienceMs = 60_000;

let grantedBytes = 0;
let lastRepeatedPath = "";

/** Runs the operation again, once more room is granted, when the file system is full. */
export async function withRoom<Result>(path: string, operation: () => Promise<Result>): Promise<Result> {
  try {
    return await within(patienceMs, "The file system", operation());
  } catch (error) {
    if (!isFullDevice(error)) throw error;
    if (!(await getMoreRoom()) || path === lastRepeatedPath) throw new DeviceFullError();
    lastRepeatedPath = path;
    return withRoom(path, operation);
  }
}

async function getMoreRoom(): Promise<boolean> {
  const before = grantedBytes;
  grantedBytes = (await phone("files")?.requestQuota?.(before * 2 + roomStepBytes)) ?? before;
  return grantedBytes !== before;
}
