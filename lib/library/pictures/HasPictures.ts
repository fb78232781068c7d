import type { UploadType } from "./UploadType";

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

/** The pictures that the driver has taken, each a file and what it belongs to. */
export interface HasPictures {
  readonly Pictures: {
    /** Takes in the file of a camera or scanner. Rejects unless the picture is stored. */
    processNewPictureFile(
      stop: PictureStop | null | undefined,
      uploadType: UploadType,
      fileAddress: string,
      meta?: IPictureMeta,
    ): Promise<IEoPicture>;
    /** Takes in the content of a JPEG file. Rejects unless the picture is stored. */
    addPicture(uploadType: UploadType, base64Content: string, meta?: IPictureMeta): Promise<IEoPicture>;
    deletePicture(picture: IEoPicture): Promise<void>;
    /**
     * The driver has confirmed this picture of a questionnaire: it may be sent. It is named, since another one may be
     * newer by now, and known by its file, since the list may have been loaded anew.
     */
    setSendReady(picture: IEoPicture): void;
  };
}
