import type { PicturesController } from "./PicturesController";

/** A picture that is stored on the device. */
export interface IEoPicture {
  readonly FileName: string;
  readonly FullPath: string;
}

/** What a picture belongs to, beside the stop. */
export interface IPictureMeta {
  /** The question that it answers, and what set the questionnaire off. */
  readonly questionnaireKey?: string;
  readonly questionnaireHook?: readonly unknown[];
  /** The ride that starts or runs. */
  readonly rideId?: number;
}

/** As much of a stop as its pictures need; it may come from before a restart of the app. */
export interface PictureStop {
  readonly TaskId: number;
  readonly Tasks: readonly { readonly TaskId: number }[];
}

type PictureEvent = Extract<keyof PicturesController, `On${string}Picture${string}`>;

/** The pictures that drivers of the company have taken, each until the server has it. */
export interface HasPictures {
  readonly Pictures: Pick<
    PicturesController,
    | PictureEvent
    | "addPicture"
    | "deletePicture"
    | "getLeftAnswer"
    | "getTaskPictures"
    | "HasPicturesForTaskId"
    | "Items"
    | "processNewPictureFile"
    | "sendAnswers"
    | "startSendingPictures"
  >;
}
