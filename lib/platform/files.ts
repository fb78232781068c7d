/** The phone's persistent file system. Failures are `DOMException`s, as those of a browser. */
export interface FileSystem {
  /** The root folder, with room for so many bytes set aside. */
  openRoot(bytes: number): Promise<FolderEntry>;
  /** The file behind an address that the camera or a scanner gave. */
  openAddress?(address: string): Promise<FileEntry>;
  /** Asks for room in bytes and answers what is granted. Absent where room needs no asking. */
  requestQuota?(bytes: number): Promise<number>;
}

interface Entry {
  readonly name: string;
  /** From the root on, beginning with "/". */
  fullPath: string;
  /** A folder goes with everything in it. */
  remove(): Promise<void>;
}

export interface FileEntry extends Entry {
  readonly isFile: true;
  readonly isDirectory: false;
  /** The address under which the page can show the file: "blob:", "data:" or "file:", or the app's own host. */
  address(): Promise<string>;
  read(): Promise<Blob>;
  /** Replaces the content; after a failure the earlier content is still there. */
  write(content: Blob): Promise<void>;
  /** Replaces a file that has the new name already. */
  moveTo(folder: FolderEntry, name: string): Promise<FileEntry>;
}

export interface FolderEntry extends Entry {
  readonly isFile: false;
  readonly isDirectory: true;
  openFolder(name: string, options?: { readonly create?: boolean }): Promise<FolderEntry>;
  /** With `exclusive`, creating fails when the file exists. */
  openFile(
    name: string,
    options?: { readonly create?: boolean; readonly exclusive?: boolean },
  ): Promise<FileEntry>;
  list(): Promise<(FileEntry | FolderEntry)[]>;
}
