import { Delegate } from "../../base/events";
import type { FileEntry } from "../../helpers/files";
import type { EoPicture } from "./EoPicture";

// Raised by the link while it uploads. Sizes and offsets are in bytes.

/** Before the link reads a file that it is about to send. */
export class OnStartingPictureSendProcessEvent extends Delegate<[file: FileEntry, fileName: string]> {}
export class OnGotPictureContentEvent extends Delegate<[file: FileEntry, fileName: string, size: number]> {}
export class OnGotPictureResumeInfoEvent extends Delegate<
  [file: FileEntry, fileName: string, size: number, resume: number]
> {}
/** The server lacks a part of the file, from the offset on. */
export class OnPictureSendStartEvent extends Delegate<
  [file: FileEntry, fileName: string, size: number, resume: number]
> {}
export class OnPictureSendProgressEvent extends Delegate<
  [fileName: string, size: number, resume: number, bytesSent: number]
> {}
/** The server has the whole file. */
export class OnPictureSentEvent extends Delegate<[fileName: string, file: FileEntry]> {}
export class OnPictureSendErrorEvent extends Delegate<[failure: unknown]> {}
export class OnAllPicturesSentEvent extends Delegate {}

// Raised by the list.

/** The device has stored a new picture. */
export class OnPictureAddedEvent extends Delegate<[picture: EoPicture]> {}
export class OnPictureDeletedEvent extends Delegate<[picture: EoPicture]> {}
/** The list or a state in it may have changed. */
export class OnPictureListEvent extends Delegate<[pictures: EoPicture[]]> {}
