import type { FileEntry } from "../../platform/files";
import { deleteFileBase64, getFileBase64 } from "./LocalFileStore";

/** The entry of a file that is kept in the local file store. It can only be shown and removed. */
export class LocalFileEntry implements FileEntry {
  readonly isFile = true;
  readonly isDirectory = false;
  readonly name: string;

  constructor(public fullPath: string) {
    this.name = fullPath.slice(fullPath.lastIndexOf("/") + 1);
  }

  address() {
    return getFileBase64(this.fullPath);
  }

  remove() {
    return deleteFileBase64(this.fullPath);
  }

  read = notImplemented;
  write = notImplemented;
  moveTo = notImplemented;
}

async function notImplemented(): Promise<never> {
  throw new Error("not implemented");
}
