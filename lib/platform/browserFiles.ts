import { DatabaseFolder } from "./databaseFolder";
import type { FileEntry, FileSystem, FolderEntry } from "./files";
import { keepText, localStore } from "./storage";

/** What is used here of the browser's own folders. */
export interface FolderHandle {
  readonly kind: "directory";
  readonly name: string;
  getDirectoryHandle(name: string, options?: { create?: boolean }): Promise<FolderHandle>;
  getFileHandle(name: string, options?: { create?: boolean }): Promise<FileHandle>;
  values(): AsyncIterable<FolderHandle | FileHandle>;
  removeEntry(name: string, options?: { recursive?: boolean }): Promise<void>;
}

export interface FileHandle {
  readonly kind: "file";
  readonly name: string;
  getFile(): Promise<File>;
  /** The content is exchanged when the stream closes. */
  createWritable(): Promise<WritableStream>;
}

/** Files that the browser keeps for this site. Room for them grows without asking. */
export function browserFiles(): FileSystem | undefined {
  if (!("indexedDB" in globalThis)) return undefined;
  return { openRoot: async () => new BrowserFolder(await openRoot()) };
}

const placeKey = "FilePlace";

/**
 * In the browser's private file system, or in a database where a page can't write there: in Safari before iOS 26, and in
 * its private tabs. The first use decides for good, since what lies in one isn't found in the other.
 */
async function openRoot(): Promise<FolderHandle> {
  const place = localStore()?.getItem(placeKey);
  if (place !== "database" && canWriteFiles()) {
    try {
      const root = await navigator.storage.getDirectory();
      if (!place) keepText(placeKey, "file system");
      return root;
    } catch (error) {
      if (place) throw error;
    }
  }
  if (!place) keepText(placeKey, "database");
  return new DatabaseFolder();
}

const canWriteFiles = () => "createWritable" in (globalThis.FileSystemFileHandle?.prototype ?? {});

class BrowserFolder implements FolderEntry {
  readonly isFile = false;
  readonly isDirectory = true;
  fullPath: string;

  constructor(
    readonly handle: FolderHandle,
    private parent?: BrowserFolder,
  ) {
    this.fullPath = pathIn(parent, handle.name);
  }

  get name() {
    return this.handle.name;
  }

  async openFolder(name: string, { create = false } = {}) {
    return new BrowserFolder(await this.handle.getDirectoryHandle(name, { create }), this);
  }

  async openFile(name: string, { create = false, exclusive = false } = {}) {
    if (create && exclusive && (await this.has(name))) throw existsAlready(pathIn(this, name));
    return new BrowserFile(await this.handle.getFileHandle(name, { create }), this);
  }

  async list() {
    const entries: (FileEntry | FolderEntry)[] = [];
    for await (const handle of this.handle.values())
      entries.push(handle.kind === "file" ? new BrowserFile(handle, this) : new BrowserFolder(handle, this));
    return entries;
  }

  async remove() {
    if (!this.parent)
      throw new DOMException("The root folder cannot be removed", "NoModificationAllowedError");
    await this.parent.handle.removeEntry(this.name, { recursive: true });
  }

  private has(name: string) {
    return this.handle.getFileHandle(name).then(
      () => true,
      () => false,
    );
  }
}

class BrowserFile implements FileEntry {
  readonly isFile = true;
  readonly isDirectory = false;
  fullPath: string;

  constructor(
    private handle: FileHandle,
    private folder: BrowserFolder,
  ) {
    this.fullPath = pathIn(folder, handle.name);
  }

  get name() {
    return this.handle.name;
  }

  async address() {
    return addressOf(this.path, await this.handle.getFile());
  }

  read() {
    return this.handle.getFile();
  }

  async write(content: Blob) {
    // Written beside the file and exchanged when closed, so that a failure leaves the old content.
    await content.stream().pipeTo(await this.handle.createWritable());
    forgetAddress(this.path);
  }

  async moveTo(folder: FolderEntry, name: string) {
    const target = await folder.openFile(name, { create: true });
    if (target.fullPath === this.path) return target;
    await target.write(await this.read());
    await this.remove();
    return target;
  }

  async remove() {
    await this.folder.handle.removeEntry(this.name);
    forgetAddress(this.path);
  }

  // `fullPath` belongs to the callers, who may change it.
  private get path() {
    return pathIn(this.folder, this.name);
  }
}

export const pathIn = (folder: { readonly fullPath: string } | undefined, name: string) =>
  folder ? `${folder.fullPath === "/" ? "" : folder.fullPath}/${name}` : "/";

export const existsAlready = (path: string) =>
  new DOMException(`${path} exists already`, "InvalidModificationError");

const addresses = new Map<string, string>();

/** One address for each file until its content changes, since every address holds on to memory. */
function addressOf(path: string, file: File): string {
  const address = addresses.get(path) ?? URL.createObjectURL(file);
  addresses.set(path, address);
  return address;
}

function forgetAddress(path: string) {
  URL.revokeObjectURL(addresses.get(path) ?? "");
  addresses.delete(path);
}
