/** A picture belongs to what its driver did when the camera opened, whatever happens until he has taken it. */
import { messageOf } from "../../../lib/base/KVOError";
import { isNotFound } from "../../../lib/helpers/files";
import { stringifyToJson } from "../../../lib/helpers/serialization";
import type { IEoPicture, IPictureMeta, PictureStop } from "../../../lib/library/pictures/HasPictures";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { localStore } from "../../../lib/platform/storage";
import type { DeviceController } from "./DeviceController";

type Keeper = Pick<DeviceController, "Session" | "log" | "debugLogException">;

export interface PicturePurpose {
  readonly stop?: PictureStop | null;
  readonly uploadType: UploadType;
  readonly meta?: IPictureMeta;
  /** Whose driver takes it. */
  readonly companyId: string;
}

/** The purpose of the last picture, as the device keeps it. */
interface LastPicture {
  meta?: IPictureMeta;
  /** The stop as JSON text; empty without one. */
  currentTask?: string;
  uploadType?: UploadType;
  companyId?: string;
  /** Where it lies while a scanner works on it. */
  photo?: string;
}

const lastPictureKey = "lastPicture";

/** To be called before the camera opens, since the system may close the app behind it. */
export function rememberPurpose(device: Keeper, { stop, ...purpose }: PicturePurpose) {
  keep(device, { ...purpose, currentTask: stop ? stringifyToJson(stop) : "" });
}

/** To be called before a scanner opens the photo: the system may close the app behind that, too. */
export function rememberPhoto(device: Keeper, photo: string) {
  keep(device, { ...lastPicture(), photo });
}

/** To be called when a scanner is done: the next start would store its photo once more. */
export function forgetPicture() {
  localStore()?.removeItem(lastPictureKey);
}

const lastPicture = (): LastPicture => JSON.parse(localStore()?.getItem(lastPictureKey) ?? "{}");

function keep(device: Keeper, record: LastPicture) {
  try {
    // The purpose of an earlier picture must not stay where the device has no room for this one.
    localStore()?.removeItem(lastPictureKey);
    localStore()?.setItem(lastPictureKey, JSON.stringify(record));
  } catch (error) {
    device.log(`A restart behind the camera would lose the picture: ${messageOf(error)}`);
  }
}

/** Stores a picture that the driver took while the system closed the app: behind the camera, or behind a scanner. */
export async function storePendingPicture(device: Keeper, fromCamera?: string) {
  const { Session } = device;
  try {
    const { currentTask, uploadType = UploadType.UNDEFINED, meta, companyId = "", photo } = lastPicture();
    const fileAddress = fromCamera ?? photo;
    if (!fileAddress) return;
    const stop = currentTask ? JSON.parse(currentTask) : undefined;
    if (!Session.Initialized) await Session.OnInitialized.next();
    await storePicture(device, { stop, uploadType, meta, companyId }, fileAddress);
    forgetPicture();
  } catch (error) {
    // What is gone doesn't come back; all else is tried again at the next start.
    if (isNotFound(error)) forgetPicture();
    device.debugLogException("CodeFramework", error, "storing the picture taken before a restart");
  }
}

/** At once, whoever is logged in by now: until then it lies in the camera's own folder, which the phone may empty. */
export function storePicture(
  { Session }: Keeper,
  { stop, uploadType, meta, companyId }: PicturePurpose,
  fileAddress: string,
): Promise<IEoPicture> {
  return Session.Pictures.processNewPictureFile(stop, uploadType, fileAddress, meta, companyId);
}
