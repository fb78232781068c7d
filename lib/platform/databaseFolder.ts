/*
 * Keeps a tree of folders and files as flat records in one database table, behind the same methods
 * as the browser's own handles. A record's key is its full path, and a folder's key ends with a
 * slash, so one range of keys covers a folder and all below it. Handles hold just a name and a
 * path; each operation asks the table anew.
 */
import type { FileHandle, FolderHandle } from "./browserFiles";
import { askFileTable, openFileTable } from "./fileTable";

interface StoredFile {
  key: string;
  /** Not as a blob, which a private tab refuses. Nothing in a folder or a new file. */
  value?: ArrayBuffer;
}

/** A folder in the browser's database, in place of one in its private file system. Its own path ends with "/". */
export class DatabaseFolder implements FolderHandle {
  readonly kind = "directory";

  constructor(
    readonly name = "",
    private readonly path = "/",
  ) {}

  async getDirectoryHandle(name: string, { create = false } = {}) {
    const path = `${this.path}${name}/`;
    await provide(path, create);
    return new DatabaseFolder(name, path);
  }

  async getFileHandle(name: string, { create = false } = {}) {
    const path = this.path + name;
    await provide(path, create);
    return new DatabaseFile(name, path);
  }

  async *values() {
    const keys = await ask("readonly", (files) => files.getAllKeys(inside(this.path)));
    for (const key of keys) {
      // In the folder "/a/", the key "/a/" leaves no name and "/a/b/c" has something below b, so
      // both are skipped; "/a/b/" gives a folder and "/a/d" a file.
      const [, name, slash, below] = /^([^/]*)(\/?)(.*)$/.exec(String(key).slice(this.path.length)) ?? [];
      if (!name || below) continue;
      yield slash ? new DatabaseFolder(name, String(key)) : new DatabaseFile(name, String(key));
    }
  }

  async removeEntry(name: string, { recursive = false } = {}) {
    const path = this.path + name;
    // For "/a" the range runs from "/a/" up to but not including "/a0", so "/ab" stays. A key that
    // doesn't exist is no error.
    await ask("readwrite", (files) => files.delete(recursive ? inside(`${path}/`) : path));
  }
}

class DatabaseFile implements FileHandle {
  readonly kind = "file";

  constructor(
    readonly name: string,
    private readonly path: string,
  ) {}

  async getFile() {
    const file: StoredFile | undefined = await ask("readonly", (files) => files.get(this.path));
    if (!file) throw missing(this.path);
    return new File([file.value ?? ""], this.name);
  }

  async createWritable() {
    // The parts wait in memory and reach the table in one put on closing, so a stream that is
    // aborted leaves the old content.
    const parts: BlobPart[] = [];
    const close = async () => {
      const value = await new Blob(parts).arrayBuffer();
      await ask("readwrite", (files) => files.put({ key: this.path, value } satisfies StoredFile));
    };
    return new WritableStream<BlobPart>({ write: (part) => void parts.push(part), close });
  }
}

/** The folder itself and everything in it: "0" follows "/". */
const inside = (folder: string) => IDBKeyRange.bound(folder, `${folder.slice(0, -1)}0`, false, true);

async function provide(key: string, create: boolean) {
  if (await ask("readonly", (files) => files.getKey(key))) return;
  if (!create) throw missing(key);
  // Unlike put, add refuses a key that exists, so a file that was made and filled since the check
  // above keeps its content.
  await ask("readwrite", (files) => files.add({ key } satisfies StoredFile)).catch((error) => {
    // Somebody else has made it meanwhile.
    if (error.name !== "ConstraintError") throw error;
  });
}

const missing = (path: string) => new DOMException(`${path} does not exist`, "NotFoundError");

const ask = async <Result>(
  mode: IDBTransactionMode,
  request: (files: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> => askFileTable(await openFileTable("file system"), mode, request);
