import { openDatabase } from "./databases";

const table = "files";

/** A small database for files, each with its path as `key`. */
export const openFileTable = (name: string): Promise<IDBDatabase> =>
  openDatabase(name, 1, (database) => void database.createObjectStore(table, { keyPath: "key" }));

/** One request, after which the database is closed. */
export async function askFileTable<Result>(
  database: IDBDatabase,
  mode: IDBTransactionMode,
  ask: (files: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  try {
    return await new Promise((resolve, reject) => {
      // A driver's photo exists nowhere else: it counts as stored when the disk has it.
      const transaction = database.transaction(table, mode, { durability: "strict" });
      const request = ask(transaction.objectStore(table));
      transaction.oncomplete = () => resolve(request.result);
      transaction.onabort = () => reject(transaction.error);
    });
  } finally {
    database.close();
  }
}
