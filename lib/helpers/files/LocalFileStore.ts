/** Files as texts under their full paths, in a database of their own. On iOS it takes the file system's place. */

import { askFileTable, openFileTable } from "../../platform/fileTable";
import { globalObject } from "../context";
import { KVOError, orDeviceFull } from "../KVOError";
import { within } from "../namedTimers";

const patienceMs = 30_000;

interface StoredFile {
  key: string;
  value: string;
}

export async function putFileBase64(key: string, value: string): Promise<void> {
  await transact("readwrite", (files) => files.put({ key, value } satisfies StoredFile));
}

export async function getFileBase64(key: string): Promise<string> {
  const file = await transact<StoredFile | undefined>("readonly", (files) => files.get(key));
  if (!file) throw new KVOError(missingFileText(key));
  return file.value;
}

/** A flag gives it the words of the legacy file storage, for whoever compares reports with those of before. */
function missingFileText(key: string): string {
  const flags = globalObject.featureFlags as { useLegacyFileStorageCode?: boolean } | undefined;
  return flags?.useLegacyFileStorageCode
    ? `There is no file ${key}`
    : `getFileBase64: result is missing for ${key}`;
}

export async function deleteFileBase64(key: string): Promise<void> {
  await transact("readwrite", (files) => files.delete(key));
}

export async function listFilesBase64(prefix: string): Promise<string[]> {
  const keys = await transact("readonly", (files) => files.getAllKeys());
  return keys.map(String).filter((key) => key.startsWith(prefix));
}

async function transact<Result>(
  mode: IDBTransactionMode,
  ask: (files: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  const database = await within(patienceMs, "The file store", openFileTable("files"));
  return askFileTable(database, mode, ask).catch((error) => {
    throw orDeviceFull(error);
  });
}
