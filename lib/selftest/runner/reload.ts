import { KVOError } from "../../base/KVOError";
import { reloadPage } from "../../helpers/browser";
import { delayMilliseconds } from "../../helpers/timers";

const patienceMs = 60_000;

/** Never returns: the run goes on in the next life of the page. */
export async function reloadForTests(): Promise<never> {
  await delayMilliseconds(1000);
  reloadPage();
  await delayMilliseconds(patienceMs);
  throw new KVOError("The page did not reload");
}
