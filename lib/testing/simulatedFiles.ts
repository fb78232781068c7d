/*
 * Keeps a tree of folders and files in memory behind the app's file system interface. Both ways
 * in, the root and an address, end at the same root folder, so a file's own address leads back to
 * it. Each folder holds its entries by name in a map, and opening, creating, moving and removing
 * all work on these maps. Each call of the factory starts with an empty tree.
 */
import { existsAlready, pathIn } from "../platform/browserFiles";
import type { FileEntry, FileSystem, FolderEntry } from "../platform/files";

/** A phone's file system in memory, for tests: `new SimulatedPhone({ files: simulatedFiles() })`. */
export function simulatedFiles(): FileSystem {
  const root = new MemoryFolder("");
  return {
    openRoot: async () => root,
    async openAddress(address) {
      // Splits before it decodes, so that an encoded slash stays within its name: "/a/b%2Fc" gives
      // the folder "a" and the file "b/c".
      const names = new URL(address).pathname.slice(1).split("/").map(decodeURIComponent);
      const fileName = names.pop() ?? "";
      let folder: FolderEntry = root;
      for (const name of names) folder = await folder.openFolder(name);
      return folder.openFile(fileName);
    },
  };
}

class MemoryFolder implements FolderEntry {
  readonly isFile = false;
  readonly isDirectory = true;
  readonly entries = new Map<string, MemoryFile | MemoryFolder>();
  fullPath: string;

  constructor(
    readonly name: string,
    private parent?: MemoryFolder,
  ) {
    this.fullPath = pathIn(parent, name);
  }

  async openFolder(name: string, { create = false } = {}) {
    const found = this.find(name, create, () => new MemoryFolder(name, this));
    if (found.isFile) throw new DOMException(`${found.fullPath} is a file`, "TypeMismatchError");
    return found;
  }

  async openFile(name: string, { create = false, exclusive = false } = {}) {
    // Has to come before the lookup, which would hand out the existing entry. Without `create`,
    // `exclusive` has no effect.
    if (create && exclusive && this.entries.has(name)) throw existsAlready(pathIn(this, name));
    const found = this.find(name, create, () => new MemoryFile(name, this));
    if (!found.isFile) throw new DOMException(`${found.fullPath} is a folder`, "TypeMismatchError");
    return found;
  }

  async list(): Promise<(FileEntry | FolderEntry)[]> {
    return [...this.entries.values()];
  }

  /**
   * Takes everything below along, empty or not. The root has no parent and therefore always
   * refuses.
   */
  async remove() {
    if (!this.parent?.entries.delete(this.name))
      throw new DOMException(`${this.fullPath} cannot be removed`, "NoModificationAllowedError");
  }

  private find(name: string, create: boolean, make: () => MemoryFile | MemoryFolder) {
    const found = this.entries.get(name) ?? (create ? make() : undefined);
    if (!found) throw new DOMException(`${name} is not in ${this.fullPath}`, "NotFoundError");
    this.entries.set(name, found);
    return found;
  }
}

class MemoryFile implements FileEntry {
  readonly isFile = true;
  readonly isDirectory = false;
  fullPath: string;
  private content = new Blob();

  constructor(
    readonly name: string,
    private folder: MemoryFolder,
  ) {
    this.fullPath = pathIn(folder, name);
  }

  async address() {
    return `file://${this.fullPath.split("/").map(encodeURIComponent).join("/")}`;
  }

  async read() {
    return this.content;
  }

  async write(content: Blob) {
    this.content = content;
  }

  /**
   * Overwrites a file that already has the new name. Moved onto itself, it must not be removed, or
   * its content would be lost.
   */
  async moveTo(folder: FolderEntry, name: string) {
    const target = await folder.openFile(name, { create: true });
    await target.write(this.content);
    if (target !== this) await this.remove();
    return target;
  }

  async remove() {
    if (!this.folder.entries.delete(this.name))
      throw new DOMException(`${this.fullPath} is gone already`, "NotFoundError");
  }
}
