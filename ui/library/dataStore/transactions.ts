import { KVOError, orDeviceFull } from "../../../lib/base/KVOError";
import { answerOf } from "../../../lib/platform/databases";

/**
 * Does the work in the transaction and answers once it is committed. A failure of any part undoes all of it.
 * The work may await requests of the transaction and nothing else.
 */
export async function commit<T>(transaction: IDBTransaction, work: () => Promise<T>): Promise<T> {
  const committed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new KVOError("The transaction was aborted"));
  });
  const worked = work().catch((error) => {
    abort(transaction);
    throw error;
  });
  const [result] = await Promise.all([worked, committed]).catch((error) => {
    // The requests of an aborted transaction say only that it was aborted.
    throw orDeviceFull(transaction.error ?? error);
  });
  return result;
}

function abort(transaction: IDBTransaction) {
  try {
    transaction.abort();
  } catch {
    // A failed request has aborted it already.
  }
}

/**
 * Waits until the earlier transactions on these tables have ended. Their records have got their keys by then:
 * a record stored twice in a row is one row, and one deleted right after its first store is gone.
 */
export async function turnOf(transaction: IDBTransaction): Promise<void> {
  const [name = ""] = transaction.objectStoreNames;
  await answerOf(transaction.objectStore(name).getKey(0));
}
