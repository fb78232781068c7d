import { EndedError } from "./KVOError";
import type { HasLife } from "./Session";

/** The answer of something that may never answer; rejects with an `EndedError` when the session ends first. */
export function whileSessionLasts<T>(session: Pick<HasLife, "OnStopped">, answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const unsubscribe = session.OnStopped.once(null, () => reject(new EndedError("The session")));
    answer.then(resolve, reject).finally(unsubscribe);
  });
}
