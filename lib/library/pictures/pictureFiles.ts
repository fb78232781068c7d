import {
  type FileEntry,
  GetDirectoryContent,
  isNotFound,
  MoveFileFromEntry,
  ResolveLocalFileSystemURL,
  readAsDataUrl,
} from "../../helpers/files";
import { putFileBase64 } from "../../helpers/files/LocalFileStore";
import { isIOS } from "../../helpers/platform";
import type { EoPicture } from "./EoPicture";

/**
 * The server knows a picture by this name: the task without the sign that the app gives its own ones, the second in UTC
 * and the kind of picture.
 */
export function pictureName(
  { TaskId = 0, UploadType }: Pick<EoPicture, "TaskId" | "UploadType">,
  second: number,
): string {
  const moment = new Date(second * 1000).toISOString().replace(/\D/g, "").slice(0, "yyyyMMddHHmmss".length);
  return `ZQT${Math.abs(TaskId)}-${moment}-${UploadType}.jpg`;
}

/** When the picture with this name was taken. */
export const momentOfPicture = (name: string): number =>
  Date.parse(name.replace(/^.*-(\d{4})(..)(..)(..)(..)(..)-.*$/, "$1-$2-$3T$4:$5:$6Z"));

/** A phone without room may leave a file with nothing in it. That is no picture, also not at the next start. */
export function requireContent({ size }: Blob) {
  if (size === 0) throw new DOMException("The picture is empty", "NotFoundError");
}

/** Takes over the file of a camera or scanner. On iOS pictures lie in the local file store, and that file stays. */
export async function fetchFromCamera(fileAddress: string, path: string): Promise<void> {
  const file = await ResolveLocalFileSystemURL(fileAddress);
  const photo = await file.read();
  requireContent(photo);
  if (isIOS()) await putFileBase64(path, await readAsDataUrl(photo));
  else await MoveFileFromEntry(file, path);
}

/** Until the first picture is taken there is no folder. */
export async function listPictureFiles(folder: string): Promise<FileEntry[]> {
  try {
    const entries = await GetDirectoryContent(folder, null, true);
    return entries.filter((entry): entry is FileEntry => entry.isFile);
  } catch (error) {
    if (isNotFound(error)) return [];
    throw error;
  }
}
