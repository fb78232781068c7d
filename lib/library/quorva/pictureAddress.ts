import { companyFolder } from "../../helpers/files/paths";
import type { LinkPicture } from "./LinkPictures";

/**
 * "ZQT", the task id, "-", the moment and "-" with the kind of picture. A task that the app made has a negative id,
 * and a phone whose clock was never set believes that it is 1970.
 */
export const pictureNames = /^ZQT-?\d+-\d{4}[01]\d[0-3]\d[0-2]\d[0-5]\d[0-5]\d(-\d*)?\.jpg/;

export const pictureFolder = (companyId: string) => companyFolder("/Karvo_Mobile/photos", companyId);

/** Apart from those of all companies: everything in it may be deleted. */
export const practiceFolder = "/Karvo_Mobile/practice";

/** The name under which a picture is uploaded, and the kind of picture that its file name tells. */
export function splitUploadFileName(fileName: string): { fn: string; ut: number } {
  // The server knows the app's own tasks by their absolute numbers.
  const name = fileName.replace(/^ZQT-/, "ZQT");
  const [, fn, type, extension] = /^([^-]*-[^-]*)-(\d*)[^.]*(.*)$/.exec(name) ?? [];
  return fn === undefined ? { fn: name, ut: 1 } : { fn: `${fn}${extension}`, ut: Number(type || 1) };
}

/** The query under which the server files a picture; without an offset it asks how much the server has. */
export function pictureQuery(
  fileName: string,
  size: number,
  picture: LinkPicture | null | undefined,
  offset?: number,
): string {
  const { fn, ut } = splitUploadFileName(fileName);
  const taskIds = picture?.TaskIdsOfConsolidatedTasksAsCsv().replaceAll("-", "");
  const keys = [`fn=${encodeURIComponent(fn)}`, `ut=${ut}`, `fs=${size}`];
  if (offset !== undefined) keys.push(`rs=${offset}`);
  keys.push(`taskIds=${taskIds || 0}`);
  if (picture?.QuestionnaireKey) keys.push(`qk=${encodeURIComponent(picture.QuestionnaireKey)}`);
  if (picture?.RideId && !taskIds) keys.push(`rideId=${picture.RideId}`);
  return `?${keys.join("&")}`;
}
