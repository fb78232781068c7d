import type { HasLongTasks } from "../../base/Session";
import { decodeArrayBuffer } from "../../helpers/binary";
import { type FileEntry, LocalFileEntry, ReadFileContent } from "../../helpers/files";
import { getFileBase64 } from "../../helpers/files/LocalFileStore";
import { isNativeShell } from "../../helpers/platform";
import { delayMilliseconds } from "../../helpers/timers";

/** The bytes of one picture. Kept while it is tried again, they are neither read anew nor cut from their start. */
export class PictureContent {
  /** The bytes from the offset on. */
  #rest: ArrayBuffer;
  #offset = 0;

  private constructor(
    readonly path: string,
    private readonly whole: ArrayBuffer,
    private readonly session: HasLongTasks,
  ) {
    this.#rest = whole;
  }

  static async read(file: FileEntry, session: HasLongTasks): Promise<PictureContent> {
    const read = () => readPicture(file);
    const content = await (isNativeShell() ? announced(session, 1, read) : read());
    return new PictureContent(file.fullPath, content, session);
  }

  get size(): number {
    return this.whole.byteLength;
  }

  async from(offset: number): Promise<ArrayBuffer> {
    if (offset === 0) return this.whole;
    if (offset !== this.#offset) {
      const [source, start] = offset > this.#offset ? [this.#rest, this.#offset] : [this.whole, 0];
      this.#rest = await announced(this.session, 500, async () => source.slice(offset - start));
      this.#offset = offset;
    }
    return this.#rest;
  }
}

/** Work that blocks the page: the driver sees that he has to wait, and always sees the end of it. */
async function announced<Result>(
  session: HasLongTasks,
  delayMs: number,
  work: () => Promise<Result>,
): Promise<Result> {
  session.startLongRunningTask();
  try {
    await delayMilliseconds(delayMs);
    return await work();
  } finally {
    session.stopLongRunningTask();
  }
}

async function readPicture(file: FileEntry): Promise<ArrayBuffer> {
  if (!(file instanceof LocalFileEntry)) return ReadFileContent(file.fullPath);
  const dataUrl = await getFileBase64(file.fullPath);
  return decodeArrayBuffer(dataUrl.slice(dataUrl.indexOf(",") + 1));
}
