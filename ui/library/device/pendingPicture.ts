import { localStore } from "../../../lib/platform/storage";
import type { DeviceController } from "./DeviceController";

/** What the last picture was taken for, kept on the device before the camera opens. */
export interface LastPicture {
  /** What the caller wants to have stored with it. */
  meta?: object;
  /** The stop as JSON text; empty without one. */
  currentTask?: string;
  uploadType?: number;
}

export const lastPictureKey = "lastPicture";

/**
 * Stores a picture that the driver took while the system closed the app behind the camera. It belongs to his
 * session, so it waits until the data of that are there again.
 */
export function storePendingPicture(device: DeviceController, fileAddress: string) {
  const { Session } = device;
  const store = () =>
    storePicture(device, fileAddress).catch((error) =>
      device.debugLogException("CodeFramework", error, "storing the picture taken before a restart"),
    );
  if (Session.SessionDataLoaded) void store();
  else Session.OnSessionDataLoaded.once(device, () => void store());
}

async function storePicture({ Session }: DeviceController, fileAddress: string) {
  const { meta, currentTask, uploadType }: LastPicture = JSON.parse(
    localStore()?.getItem(lastPictureKey) ?? "{}",
  );
  const task = currentTask ? JSON.parse(currentTask) : undefined;
  await Session.Pictures.processNewPictureFile(task, uploadType, fileAddress, meta);
}
