import { DeviceFullError } from "../../../../lib/base/KVOError";

/** A full phone has told the driver, and keeps his work in memory until there is room: it counts. */
export async function unlessFull(storing: Promise<unknown>): Promise<void> {
  await storing.catch((error) => {
    if (!(error instanceof DeviceFullError)) throw error;
  });
}
