import { matchesAll, type PatternQuestion } from "./patternMatch";
import { within } from "./timers";

/** Some patterns need years for a sentence that doesn't match. */
const patienceMs = 1000;

/** Beside the app, which goes on meanwhile. What can't be told within a second doesn't match. */
export async function matchesAllInTime(question: PatternQuestion): Promise<boolean> {
  const worker = startWorker();
  if (!worker) return matchesAll(question);
  const answer = new Promise<boolean>((resolve) => {
    worker.onmessage = ({ data }) => resolve(data);
    // Where the shell hands out no workers.
    worker.onerror = () => resolve(matchesAll(question));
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

function startWorker(): Worker | undefined {
  try {
    return new Worker(new URL("./patternWorker.ts", import.meta.url), { type: "module" });
  } catch {
    return undefined;
  }
}
