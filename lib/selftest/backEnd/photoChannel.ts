import { EoQVResumeInfo } from "../../library/quorva/redirectMessages";
import { splitUrl } from "./endPoints";
import { expectSessionToBeAuthenticated, lookupOrCreateSession } from "./sessions";
import type { ZQDataSet, ZQPhotoUpload } from "./ZQDataSet";
import type { RequestBody, ZQStateController } from "./ZQStateController";

/** Counts the bytes of a picture; without any it tells how many are here. */
export function servePhotoRequest(server: ZQStateController, url: string, request: RequestBody): string {
  const { path, query } = splitUrl(url);
  const [, , sessionId = "", companyId = ""] = path;
  expectSessionToBeAuthenticated(lookupOrCreateSession(server, sessionId, companyId, false));
  const keys = new URLSearchParams(query);
  const upload = lookupOrCreateUpload(server.Data, keys);
  if (request instanceof ArrayBuffer) {
    // An upload that is made again begins where the app says, and its bytes count once.
    const begin = Number(keys.get("rs") ?? upload.Received);
    upload.Received = Math.min(upload.Filesize, begin + request.byteLength);
  }
  return Object.assign(new EoQVResumeInfo(), { Success: true, Resume: upload.Received }).toJSON();
}

function lookupOrCreateUpload(data: ZQDataSet, keys: URLSearchParams): ZQPhotoUpload {
  const Filename = keys.get("fn") ?? "";
  const known = data.lookupFileUpload(Filename);
  if (known) return known;
  const [Filesize, UploadType] = [Number(keys.get("fs")), Number(keys.get("ut"))];
  const upload = { Filename, Filesize, UploadType, Received: 0 };
  data._PhotoUploads.push(upload);
  return upload;
}
