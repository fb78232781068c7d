/** The app's one way to files. Paths are absolute; on iOS pictures and logos live in the local file store. */
import type { FileEntry, FileSystem, FolderEntry } from "../platform/files";
import { phone } from "../platform/phone";
import { dataURItoBlob, decodeArrayBuffer } from "./binary";
import { LocalFileEntry } from "./files/LocalFileEntry";
import { listFilesBase64, putFileBase64 } from "./files/LocalFileStore";
import { folderNames, splitFilePath, withSlashes } from "./files/paths";
import { roomStepBytes, withRoom } from "./files/room";
import { isIOS } from "./platform";

export { type FileEntry, type FolderEntry, LocalFileEntry };

function fileSystem(): FileSystem {
  const files = phone("files");
  if (!files) throw new Error("no filesystem");
  return files;
}

export async function OpenDirectory(path: string, allowCreate: boolean): Promise<FolderEntry> {
  return withRoom(path, async () => {
    let folder = await fileSystem().openRoot(roomStepBytes);
    for (const name of folderNames(path)) folder = await folder.openFolder(name, { create: allowCreate });
    return folder;
  });
}

/** With `allowCreate` but not `allowShared`, the file must be new. */
export async function OpenFile(path: string, allowCreate: boolean, allowShared: boolean): Promise<FileEntry> {
  if (isIOS()) return new LocalFileEntry(path);
  const { folder, name } = splitFilePath(path);
  const parent = await OpenDirectory(folder, allowCreate);
  return withRoom(path, () => parent.openFile(name, { create: allowCreate, exclusive: !allowShared }));
}

/** Replaces the file's content. */
export async function WriteFileContent(path: string, base64Content: string): Promise<FileEntry> {
  if (!isIOS()) return writeFile(path, new Blob([decodeArrayBuffer(base64Content)]));
  await putFileBase64(path, `data:image/jpg;base64,${base64Content}`);
  return new LocalFileEntry(path);
}

/** Replaces the file's content. */
export function WriteTextFileContent(path: string, content: string | ArrayBuffer): Promise<FileEntry> {
  return writeFile(path, new Blob([content], { type: "text/plain" }));
}

/** Replaces the file's content, where files lie in a file system: the local file store takes texts. */
export async function writeFile(path: string, content: Blob): Promise<FileEntry> {
  const existing = await OpenFile(path, false, true).catch(() => undefined);
  const file = existing ?? (await OpenFile(path, true, false));
  try {
    await withRoom(path, () => file.write(content));
    return file;
  } catch (error) {
    // An empty file would be taken for a picture and uploaded.
    if (!existing) await file.remove().catch(() => {});
    throw error;
  }
}

export async function ReadFileContent(path: string): Promise<ArrayBuffer> {
  return (await read(path)).arrayBuffer();
}

export async function ReadTextFileContent(path: string): Promise<string> {
  return ReadTextFileContentByFileEntry(await read(path));
}

export function ReadTextFileContentByFileEntry(file: Blob): Promise<string> {
  return file.text();
}

export async function ReadFileContentAsDataUrl(path: string): Promise<string> {
  return readAsDataUrl(await read(path));
}

/** The content as an address of its own: "data:", its type, ";base64," and the content. */
export function readAsDataUrl(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(content);
  });
}

/** Wherever it lies. Of a file in a file system the browser reads only what is used. */
export async function readPicture(file: FileEntry): Promise<Blob> {
  return file instanceof LocalFileEntry ? dataURItoBlob(await file.address()) : file.read();
}

async function read(path: string): Promise<Blob> {
  return (await OpenFile(path, false, true)).read();
}

/** The pattern is matched against names, not paths. On iOS everything in the folder and below is listed. */
export async function GetDirectoryContent(
  path: string,
  pattern?: RegExp | null,
  filesOnly = false,
): Promise<(FileEntry | FolderEntry)[]> {
  if (isIOS()) return storedFilesIn(path);
  const entries = await (await OpenDirectory(path, false)).list();
  return entries.filter(
    ({ name, isFile }) => (!pattern || name.search(pattern) >= 0) && (isFile || !filesOnly),
  );
}

async function storedFilesIn(folderPath: string): Promise<LocalFileEntry[]> {
  const paths = await listFilesBase64(folderPath.endsWith("/") ? folderPath : `${folderPath}/`);
  return paths.map((path) => new LocalFileEntry(path));
}

export async function DeleteDirectory(path: string): Promise<void> {
  if (isIOS()) await Promise.all((await storedFilesIn(path)).map((file) => file.remove()));
  else await (await OpenDirectory(path, false)).remove();
}

export async function DeleteFile(path: string): Promise<void> {
  await (await OpenFile(path, false, true)).remove();
}

/** Makes the folders that are missing on the way; the given entry takes the new path. */
export async function MoveFileFromEntry(fromFileEntry: FileEntry, toPath: string): Promise<FileEntry> {
  const { folder, name } = splitFilePath(toPath);
  const moved = await fromFileEntry.moveTo(await OpenDirectory(folder, true), name);
  fromFileEntry.fullPath = withSlashes(toPath);
  return moved;
}

/** Whether an operation failed because there is no such file or folder. */
export function isNotFound(error: unknown): boolean {
  return error instanceof DOMException && error.name === "NotFoundError";
}

/** The file behind an address that a camera or scanner gave. */
export async function ResolveLocalFileSystemURL(url: string): Promise<FileEntry> {
  // Some scanners write "file:// /" and the path.
  const file = await fileSystem().openAddress?.(url.replace(/^file:\/\/ \/+/, "file:///"));
  if (!file) throw new Error(`no filesystem for ${url}`);
  return file;
}
