import { matchesAll, type PatternQuestion } from "./patternMatch";
import { within } from "./timers";

/** Some patterns need years for a sentence that doesn't match. */
const patienceMs = 1000;
/** The worker is a file of its own, which a browser may have to fetch over a slow line. */
const startMs = 10_000;

/** Beside the app, which goes on meanwhile. What can't be told within a second doesn't match. */
export async function matchesAllInTime(question: PatternQuestion): Promise<boolean> {
  const worker = await startWorker();
  if (!worker) return matchesAll(question);
  const answer = new Promise<boolean>((resolve) => {
    worker.onmessage = ({ data }) => resolve(data);
  });
  worker.postMessage(question);
  try {
    return await within(patienceMs, `Matching ${question.pattern}`, answer);
  } catch {
    return false;
  } finally {
    worker.terminate();
  }
}

/** One that is ready to work, or nothing where the shell hands out no workers. */
async function startWorker(): Promise<Worker | undefined> {
  try {
    const worker = new Worker(new URL("./patternWorker.ts", import.meta.url), { type: "module" });
    const isReady = new Promise((resolve, reject) => {
      worker.onmessage = resolve;
      worker.onerror = reject;
    });
    await within(startMs, "Starting a worker", isReady).catch((reason) => {
      worker.terminate();
      throw reason;
    });
    return worker;
  } catch {
    return undefined;
  }
}
