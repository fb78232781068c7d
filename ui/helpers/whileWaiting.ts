import type { ControllerBase } from "../../lib/base/ControllerBase";
import { kvoUILib } from "../kvoUILib";

const patienceMs = 100;

/** Covers the page until the work is over, unless that takes only a moment. */
export async function whileWaiting<T>(
  owner: Pick<ControllerBase, "rescheduleTimer" | "cancelTimer">,
  work: Promise<T>,
): Promise<T> {
  owner.rescheduleTimer("waiting", patienceMs, () => kvoUILib.WaitScreen.show());
  try {
    return await work;
  } finally {
    owner.cancelTimer("waiting");
    kvoUILib.WaitScreen.hide();
  }
}
