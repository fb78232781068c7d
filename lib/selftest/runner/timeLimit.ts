import { KVOError } from "../../base/KVOError";
import { cancelTimer, rescheduleTimer } from "../../helpers/timers";

export interface TimeLimit {
  limitMs: number;
  /** The failure once the time is over. */
  message: string;
  /** Asked then: time that is still granted. */
  restMs?: () => number;
}

const timer = "TestTimeLimit";

/** One thing at a time is limited. Whoever is given up may still go on with what he was doing. */
export function withinLimit<T>(work: Promise<T>, limit: TimeLimit | undefined): Promise<T> {
  if (!limit) return work;
  return new Promise<T>((resolve, reject) => {
    const wait = (ms: number) =>
      rescheduleTimer(timer, ms, null, () => {
        const restMs = limit.restMs?.() ?? 0;
        if (restMs > 0) wait(restMs);
        else reject(new KVOError(limit.message));
      });
    wait(limit.limitMs);
    work.then(resolve, reject);
  }).finally(() => cancelTimer(timer));
}
