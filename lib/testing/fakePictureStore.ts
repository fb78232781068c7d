/*
 * Takes pictures in, writes them through the file helpers and keeps a list of them for the test.
 * Both ways in run alike: `#next` makes the record and its name, the file is put in place, and
 * only then does `#keep` list it, so a failed write leaves no entry.
 */
import { MoveFileFromEntry, ResolveLocalFileSystemURL, WriteFileContent } from "../helpers/files";
import type { HasPictures, IEoPicture, IPictureMeta, PictureStop } from "../library/pictures/HasPictures";
import type { UploadType } from "../library/pictures/UploadType";

interface StoredPicture extends IEoPicture {
  readonly stop?: number;
  readonly uploadType: UploadType;
  readonly meta?: IPictureMeta;
  state: "Waiting" | "SendReady";
}

/** Keeps pictures as files, and lists what it was told about them, the newest last. */
export class FakePictureStore implements HasPictures {
  readonly stored: StoredPicture[] = [];
  /** What the next pictures fail with. */
  failure?: Error;
  #count = 0;

  readonly Pictures: HasPictures["Pictures"] = {
    processNewPictureFile: async (stop, uploadType, fileAddress, meta) => {
      // Runs before the first await, so pictures taken at the same time still get different
      // numbers.
      const picture = this.#next(stop, uploadType, meta);
      await MoveFileFromEntry(await ResolveLocalFileSystemURL(fileAddress), picture.FullPath);
      return this.#keep(picture);
    },
    addPicture: async (uploadType, base64Content, meta) => {
      const picture = this.#next(null, uploadType, meta);
      await WriteFileContent(picture.FullPath, base64Content);
      return this.#keep(picture);
    },
    deletePicture: async (picture) => {
      this.stored.splice(this.#placeOf(picture), 1);
    },
    setSendReady: (picture) => {
      // A picture that is not listed changes nothing: the assignment then goes to a throwaway
      // object.
      Object.assign(this.stored[this.#placeOf(picture)] ?? {}, { state: "SendReady" });
    },
  };

  #next(stop: PictureStop | null | undefined, uploadType: UploadType, meta?: IPictureMeta): StoredPicture {
    // Comes before the count, so a refused picture uses up no number.
    if (this.failure) throw this.failure;
    this.#count += 1;
    // The second picture, for task 12, begins with `ZQT12-20240101120002-`. Without a stop the
    // name has 0, but the record's `stop` stays undefined.
    const FileName = `ZQT${stop?.TaskId ?? 0}-2024010112000${this.#count}-${uploadType}.jpg`;
    return {
      FileName,
      FullPath: `/photos/${FileName}`,
      stop: stop?.TaskId,
      uploadType,
      meta,
      state: "Waiting",
    };
  }

  #keep(picture: StoredPicture): IEoPicture {
    this.stored.push(picture);
    // The listed object itself, so its later state also shows on the caller's picture.
    return picture;
  }

  #placeOf = ({ FileName }: IEoPicture) => this.stored.findIndex((other) => other.FileName === FileName);
}
