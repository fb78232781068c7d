import type { ControllerBase } from "../../../lib/base/ControllerBase";
import { readDeviceKeys } from "../../../lib/base/deviceKey";
import { RowCipher } from "../../../lib/base/rowEncryption";

/** Opens the device's secrets. Only the first that it can't read is reported: with a lost key none can be. */
export async function openRowCipher(log: Pick<ControllerBase, "debugLogException">): Promise<RowCipher> {
  let hasReported = false;
  return new RowCipher(await readDeviceKeys(), (error) => {
    if (!hasReported) log.debugLogException("DataStorage", error, "decrypting a stored secret");
    hasReported = true;
  });
}
