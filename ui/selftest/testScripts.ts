import { delayMilliseconds } from "../../lib/helpers/timers";

const patienceMs = 10_000;

/**
 * As long as a run lasts the web app keeps the scripts of the tests, so that it can start anew without a network. Other
 * pages have no worker that could, and a phone without room for them tests all the same.
 */
export async function keepTestScripts() {
  const worker = await findWorker();
  if (!worker) return;
  const { port1, port2 } = new MessageChannel();
  const isDone = new Promise((resolve) => {
    port1.onmessage = resolve;
  });
  worker.postMessage("test run begins", [port2]);
  await Promise.race([isDone, delayMilliseconds(patienceMs)]);
}

export const forgetTestScripts = async () => (await findWorker())?.postMessage("test run is over");

const findWorker = async () => (await navigator.serviceWorker?.getRegistration())?.active;
