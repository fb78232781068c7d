/*
 * Gives the upload its view of the session's pictures: it asks whether a file still has to go,
 * finds the picture behind a file, and has broken ones deleted. The events follow one file from
 * the start of its turn through reading, sending and progress to success or failure.
 */
import type { Delegate } from "../../base/events";
import type { FileEntry } from "../../helpers/files";
import type { IEoPicture } from "../pictures/HasPictures";

/** What the upload knows of a picture. */
export interface LinkPicture {
  readonly QuestionnaireKey?: string | null;
  readonly RideId: number;
  TaskIdsOfConsolidatedTasksAsCsv(): string;
}

type PictureFile = Pick<FileEntry, "name" | "fullPath">;

/** The pictures of the session, as the upload sees them; it raises their events. */
export interface LinkPictures {
  isToBeSend(file: PictureFile): boolean;
  getPictureByFileEntry(file: PictureFile): (LinkPicture & IEoPicture) | null | undefined;
  deletePicture(picture: IEoPicture): Promise<unknown>;

  readonly OnStartingPictureSendProcess: Delegate<[file: FileEntry, fileName: string]>;
  readonly OnGotPictureContent: Delegate<[file: FileEntry, fileName: string, size: number]>;
  readonly OnPictureSendStart: Delegate<[file: FileEntry, fileName: string, size: number, resume: number]>;
  /**
   * bytesSent starts again at 0 for each upload, also when resume is above 0.
   */
  readonly OnPictureSendProgress: Delegate<
    [fileName: string, size: number, resume: number, bytesSent: number]
  >;
  readonly OnPictureSent: Delegate<[fileName: string, file: FileEntry]>;
  readonly OnPictureSendError: Delegate<[failure: unknown]>;
  readonly OnAllPicturesSent: Delegate;
}
