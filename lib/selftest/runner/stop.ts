import { KVOError } from "../../base/KVOError";
import { storedRun } from "./storedRun";

/** What goes on now and ends with the run. */
const underWay = new Set<(reason: Error) => void>();

const stopped = () => new KVOError("Stopped by the one who holds the phone");

/** Ends the run at the test that it has reached, also when the page is about to reload. */
export function stopRun() {
  storedRun.isStopped = 1;
  for (const end of underWay) end(stopped());
}

export function throwIfStopped() {
  if (storedRun.isStopped) throw stopped();
}

export async function unlessStopped<T>(work: Promise<T>): Promise<T> {
  let end = (_reason: Error) => {};
  const stop = new Promise<never>((_, reject) => {
    end = reject;
  });
  underWay.add(end);
  try {
    return await Promise.race([work, stop]);
  } finally {
    underWay.delete(end);
  }
}
