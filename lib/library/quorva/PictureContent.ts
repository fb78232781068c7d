import { decodeArrayBuffer } from "../../helpers/binary";
import { type FileEntry, LocalFileEntry, ReadFileContent } from "../../helpers/files";
import { getFileBase64 } from "../../helpers/files/LocalFileStore";
import { isNativeShell } from "../../helpers/platform";
import type { LinkSession } from "./LinkSession";

/** The picture read last: one that is tried again is neither read anew nor cut from its start. */
export class PictureContent {
  #path = "";
  #whole = new ArrayBuffer(0);
  /** The bytes from the offset on. */
  #rest = this.#whole;
  #offset = 0;

  constructor(private readonly session: LinkSession) {}

  async read(file: FileEntry): Promise<ArrayBuffer> {
    if (this.#path === file.fullPath && this.#whole.byteLength) return this.#whole;
    const read = () => readPicture(file);
    const content = await (isNativeShell() ? this.#announced(1, read) : read());
    this.#keep(file.fullPath, content);
    return content;
  }

  async from(offset: number): Promise<ArrayBuffer> {
    if (offset === 0) return this.#whole;
    if (offset !== this.#offset) {
      const [source, start] = offset > this.#offset ? [this.#rest, this.#offset] : [this.#whole, 0];
      this.#rest = await this.#announced(500, async () => source.slice(offset - start));
      this.#offset = offset;
    }
    return this.#rest;
  }

  clear() {
    this.#keep("", new ArrayBuffer(0));
  }

  #keep(path: string, content: ArrayBuffer) {
    this.#path = path;
    this.#whole = content;
    this.#rest = content;
    this.#offset = 0;
  }

  /** Work that blocks the page: the driver sees that he has to wait, and always sees the end of it. */
  async #announced<Result>(delayMs: number, work: () => Promise<Result>): Promise<Result> {
    this.session.startLongRunningTask();
    try {
      await new Promise((resolve) => setTimeout(resolve, delayMs));
      return await work();
    } finally {
      this.session.stopLongRunningTask();
    }
  }
}

async function readPicture(file: FileEntry): Promise<ArrayBuffer> {
  if (!(file instanceof LocalFileEntry)) return ReadFileContent(file.fullPath);
  const dataUrl = await getFileBase64(file.fullPath);
  return decodeArrayBuffer(dataUrl.slice(dataUrl.indexOf(",") + 1));
}
