import { KVOError } from "../../../lib/base/KVOError";
import { canMakeAndSendBinaryPhotos } from "../../../lib/helpers/platform";
import type { IEoPicture, IPictureMeta } from "../../../lib/library/pictures/HasPictures";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { invokeCamera, isCancel } from "./camera";
import type { DeviceController } from "./DeviceController";
import { canScanDocuments, invokeDocumentScanner } from "./documentScan";
import { forgetPicture, type PicturePurpose, rememberPurpose, storePicture } from "./pendingPicture";

/** Answers with the stored picture; with nothing when the driver left the camera without one. */
export async function takePicture(
  device: DeviceController,
  uploadType: UploadType,
  meta: IPictureMeta | undefined,
  forceOldDocumentScanner: boolean,
): Promise<IEoPicture | undefined> {
  const purpose = purposeOf(device, uploadType, meta);
  if (!canMakeAndSendBinaryPhotos()) {
    const advice = "use PlatformHelper.canMakeAndSendBinaryPhotos()";
    throw new KVOError(`Not supported on this platform, ${advice}`, true);
  }
  rememberPurpose(device, purpose);
  if (uploadType === UploadType.DOCUMENT && canScanDocuments(device, forceOldDocumentScanner)) {
    try {
      const document = await invokeDocumentScanner(device, forceOldDocumentScanner);
      return await storePicture(device, purpose, document);
    } finally {
      forgetPicture();
    }
  }
  const fileAddress = await photograph(device);
  return fileAddress === undefined ? undefined : storePicture(device, purpose, fileAddress);
}

/** Fixed before the camera opens: another stop may be the current one when the driver comes back. */
function purposeOf(
  { Session }: DeviceController,
  uploadType: UploadType,
  meta?: IPictureMeta,
): PicturePurpose {
  if (!Session.Started) throw new KVOError("No active session");
  const stop = Session.ConsolidatedTasks.Current;
  if (!stop && uploadType !== UploadType.QUESTIONNAIRE) {
    throw new KVOError("No current task or not a questionnaire picture");
  }
  return { stop, uploadType, meta, companyId: Session.CompanyId };
}

async function photograph(device: DeviceController): Promise<string | undefined> {
  try {
    return await invokeCamera(device);
  } catch (failure) {
    if (isCancel(failure)) return undefined;
    device.debugLogException("CodeFramework", failure, "takePicture");
    throw failure;
  }
}
