import type { Delegate } from "../../base/events";
import type { HasCompanySettings, Session } from "../../base/Session";
import type { FileEntry } from "../../helpers/files";
import type { FeatureFlags } from "../session/featureFlagDefaults";

/** Who is logged in, or wants to be. */
export interface HasIdentity {
  readonly CompanyId: string;
  readonly UserName: string;
}

/** Work that blocks the page for a moment: the driver sees that he has to wait. */
export interface HasLongTasks {
  /** Whether such work may run now. */
  readonly LongRunningTasksAllowed: boolean;
  readonly OnLongProcessEnd: Delegate;
  startLongRunningTask(): void;
  stopLongRunningTask(): void;
}

export interface HasDevice {
  readonly GlobalSettings: {
    readonly HardwareCode: string;
    readonly PushRegistrationToken: string;
    readonly Item: { readonly InstallDate: string };
  };
}

export interface HasUploadedPictures {
  readonly Pictures: LinkPictures;
}

/** The session as the server link sees it; each of its parts names the ports that it needs. */
export interface LinkSession extends Session, HasIdentity, HasLongTasks, HasDevice, HasUploadedPictures {
  /** References of requests that are answered at once with an empty answer. */
  readonly requestBlacklist: readonly string[];
  readonly FeatureFlags: FeatureFlags;
  readonly CompanySettings: HasCompanySettings["CompanySettings"] & {
    readonly Item: { readonly UseTLSAuthentication: boolean };
  };
}

/** What the upload knows of a picture. */
export interface LinkPicture {
  readonly QuestionnaireKey?: string | null;
  readonly RideId: number;
  TaskIdsOfConsolidatedTasksAsCsv(): string;
}

type PictureFile = Pick<FileEntry, "name" | "fullPath">;

/** The pictures of the session, as the upload sees them; it raises their events. */
export interface LinkPictures<Picture extends LinkPicture = LinkPicture> {
  isToBeSend(file: PictureFile): boolean;
  getPictureByFileEntry(file: PictureFile): Picture | null | undefined;
  deletePicture(picture: Picture): Promise<unknown>;

  readonly OnStartingPictureSendProcess: Delegate<[file: FileEntry, fileName: string]>;
  readonly OnGotPictureContent: Delegate<[file: FileEntry, fileName: string, size: number]>;
  readonly OnPictureSendStart: Delegate<[file: FileEntry, fileName: string, size: number, resume: number]>;
  readonly OnPictureSendProgress: Delegate<
    [fileName: string, size: number, resume: number, bytesSent: number]
  >;
  readonly OnPictureSent: Delegate<[fileName: string, file: FileEntry]>;
  readonly OnPictureSendError: Delegate<[failure: unknown]>;
  readonly OnAllPicturesSent: Delegate;
}
