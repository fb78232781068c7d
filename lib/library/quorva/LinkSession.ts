import type { Delegate } from "../../base/events";
import type { Session } from "../../base/Session";
import type { FileEntry } from "../../helpers/files";
import type { FeatureFlags } from "../session/featureFlagDefaults";

/** The session as the server link and the company lookup see it. */
export interface LinkSession extends Session {
  readonly CompanyId: string;
  readonly UserName: string;
  /** Whether work that blocks the page for a moment may run now. */
  readonly LongRunningTasksAllowed: boolean;
  /** References of requests that are answered at once with an empty answer. */
  readonly requestBlacklist: readonly string[];
  readonly FeatureFlags: FeatureFlags;
  readonly CompanySettings: Session["CompanySettings"] & { readonly Item: { UseTLSAuthentication: boolean } };
  readonly GlobalSettings: {
    readonly HardwareCode: string;
    readonly PushRegistrationToken: string;
    readonly Item: { InstallDate: string };
  };
  readonly Pictures: LinkPictures;
  readonly OnLongProcessEnd: Delegate;
  startLongRunningTask(): void;
  stopLongRunningTask(): void;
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
