import { phone } from "../../platform/phone";
import { isFullDevice } from "../../platform/storage";

/** What the app asks for at first, and asks for more each time it runs out. */
export const roomStepBytes = 25 * 1024 * 1024;

let grantedBytes = 0;
let lastRepeatedPath = "";

/** Runs the operation again, once more room is granted, when the file system is full. */
export async function withRoom<Result>(path: string, operation: () => Promise<Result>): Promise<Result> {
  try {
    return await operation();
  } catch (error) {
    if (!isFullDevice(error) || !(await getMoreRoom()) || path === lastRepeatedPath) throw error;
    lastRepeatedPath = path;
    return withRoom(path, operation);
  }
}

async function getMoreRoom(): Promise<boolean> {
  const before = grantedBytes;
  grantedBytes = (await phone("files")?.requestQuota?.(before * 2 + roomStepBytes)) ?? before;
  return grantedBytes !== before;
}
