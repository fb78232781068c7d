/*
 * Receives pictures in pieces and keeps each as one upload in the data set, found again by its
 * file name. Every answer tells in Resume how many bytes have arrived, so the app can go on from
 * there after a break.
 */
import { make } from "../../helpers/make";
import { EoQVResumeInfo } from "../../library/quorva/redirectMessages";
import { splitUrl } from "./endPoints";
import { expectSessionToBeAuthenticated, lookupOrCreateSession } from "./sessions";
import type { ZQDataSet, ZQPhotoUpload } from "./ZQDataSet";
import type { RequestBody, ZQStateController } from "./ZQStateController";

/** Takes in the bytes of a picture; without any it tells how many are here. */
export function servePhotoRequest(server: ZQStateController, url: string, request: RequestBody): string {
  const { path, query } = splitUrl(url);
  const [, , sessionId = "", companyId = ""] = path;
  // Comes before the upload is looked up, since that may already add a new one to the data set.
  expectSessionToBeAuthenticated(lookupOrCreateSession(server, sessionId, companyId, false));
  const keys = new URLSearchParams(query);
  const upload = lookupOrCreateUpload(server.Data, keys);
  const isUpload = request instanceof ArrayBuffer;
  if (isUpload) takeIn(upload, Number(keys.get("rs")), new Uint8Array(request));
  // Counted after the new bytes are in. A piece that leaves the file incomplete is answered with
  // Success false, a mere question with true.
  const Resume = upload.Content.length;
  return make(EoQVResumeInfo, {
    Success: !isUpload || Resume === upload.Filesize,
    Resume,
  }).toJSON();
}

/** An upload that is made again begins where the app says, and its bytes count once. */
function takeIn(upload: ZQPhotoUpload, begin: number, bytes: Uint8Array) {
  // Keeps what stands before begin and drops the rest: with 100 bytes stored, 50 new ones from 60
  // on give 110 bytes. If begin lies past the stored end, the gap is filled with zeros.
  const content = new Uint8Array(begin + bytes.length);
  content.set(upload.Content.subarray(0, begin));
  content.set(bytes, begin);
  // Bytes beyond the announced size are cut off, so Resume can't exceed a valid Filesize.
  upload.Content = content.subarray(0, upload.Filesize);
}

function lookupOrCreateUpload(data: ZQDataSet, keys: URLSearchParams): ZQPhotoUpload {
  const Filename = keys.get("fn") ?? "";
  const TaskIds = keys.get("taskIds") ?? "";
  const known = data.lookupFileUpload(Filename);
  // A known file keeps its size, type and content; only the tasks follow the latest request.
  if (known) return Object.assign(known, { TaskIds });
  const [Filesize, UploadType] = [Number(keys.get("fs")), Number(keys.get("ut"))];
  const upload = { Filename, Filesize, UploadType, TaskIds, Content: new Uint8Array() };
  data._PhotoUploads.push(upload);
  return upload;
}
