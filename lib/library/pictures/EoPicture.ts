import { CompanyBasedEntity } from "../../base/CompanyBasedEntity";
import { persisted } from "../../base/entityRegistry";
import { KVOError } from "../../base/KVOError";
import { field, sealed } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import type { LinkPicture } from "../quorva/LinkPictures";
import type { IEoPicture, IPictureMeta, PictureStop } from "./HasPictures";
import { UploadType } from "./UploadType";

/**
 * - "Waiting": for the end of its stop, or for the driver's OK where it answers a question.
 * - "SendReady", "Uploading": a logoff waits for it.
 * - "Send": the server has it. This and "Deleted" are never stored.
 */
export type PictureState = "Waiting" | "SendReady" | "Uploading" | "Send" | "Deleted";

/** What a picture belongs to and how far it has come. Its content lies in a file of the company's folder. */
@sealed
@persisted
export class EoPicture extends CompanyBasedEntity implements IEoPicture, LinkPicture {
  @field("int") UploadType = UploadType.UNDEFINED;
  @field("string") State: PictureState = "Waiting";
  @field("string") FullPath = "";
  @field("string") FileName = "";
  /** The camera's own file, as long as the picture is on its way from there into the file above. */
  @field("string") Source: string | null = null;
  /** `Id` of the user record of the driver who took it; 0 when the app had ended behind the camera. */
  @field("int") TakenBy = 0;
  /** The question that it answers. */
  @field("string") QuestionnaireKey?: string;
  @field("int") RideId = 0;
  /** Of its stop, as it was when the picture was taken. */
  @field("int") TaskId?: number;
  /** All tasks of the stop. */
  @field("int[]") TaskIdsOfConsolidatedTasks: number[] = [];
  /** Since when its stop has been gone from the plan, in milliseconds since 1970; 0 while it is there. */
  @field("int") StopLostMoment = 0;
  /** It is on its way, and the company has another one of its stop: without it the visit has a picture, too. */
  @field("bool") IsSpare = false;
  /** Nothing changes it. */
  @field("bool") Loading = false;

  constructor() {
    super([["CompanyId"]]);
  }

  /** Fails where nobody would know what it shows. */
  static new(
    uploadType: UploadType,
    stop: PictureStop | null | undefined,
    meta: IPictureMeta = {},
  ): EoPicture {
    const { questionnaireKey, questionnaireHook, rideId } = meta;
    if (!questionnaireKey && !stop?.TaskId) throw new KVOError("No taskId or questionnaireKey provided");
    // The questions at the start and the end of a ride, whichever stop the driver looks at.
    const isOfRide = String(questionnaireHook?.[0]).toLowerCase() === "tasks";
    const ownStop = isOfRide || !stop?.TaskId ? undefined : stop;
    return make(EoPicture, {
      UploadType: uploadType,
      QuestionnaireKey: questionnaireKey,
      RideId: rideId ?? 0,
      TaskId: ownStop?.TaskId,
      TaskIdsOfConsolidatedTasks: ownStop?.Tasks.map(({ TaskId }) => TaskId) ?? [],
    });
  }

  get UploadTypeName(): "Damage" | "Document" | "Misc" {
    if (this.UploadType === UploadType.DAMAGE) return "Damage";
    return this.UploadType === UploadType.DOCUMENT ? "Document" : "Misc";
  }

  get isToBeSend(): boolean {
    return this.Source === null && (this.State === "SendReady" || this.State === "Uploading");
  }

  /** The server has it only once its row is gone. */
  override get HasUnsentChanges(): boolean {
    return true;
  }

  TaskIdsOfConsolidatedTasksAsCsv(): string {
    return this.TaskIdsOfConsolidatedTasks.join(",");
  }
}
