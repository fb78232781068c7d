import { forgetTestRun, testRunSubstitutes } from "../lib/base/testRunState";
import { sessionStore } from "../lib/platform/storage";
import { loadVirtualBackEnd } from "../lib/selftest/loadVirtualBackEnd";

/** The names by which test runs ask for the app's transport and for that of the virtual back-end. */
const transport = "@karvoeu/kvolib/helpers/ajax";
const virtualTransport = "@karvoeu/kvolib/tests/mockModules/ajax";

/**
 * Lets an in-app test run put the virtual back-end in the network's place; it writes the wish down and reloads
 * the page. Nothing else can be exchanged, whatever stands there.
 */
export async function exchangeModules() {
  const wanted = readMap(sessionStore()?.getItem(testRunSubstitutes.modules));
  const isExchange = wanted?.[transport] === virtualTransport && wanted[virtualTransport] === transport;
  // Without it the run can't go on, and the app starts as it always does.
  if (isExchange) await loadVirtualBackEnd().catch(forgetTestRun);
}

function readMap(text: string | null | undefined): Record<string, unknown> | undefined {
  try {
    return JSON.parse(text || "{}") ?? undefined;
  } catch {
    console.warn(`The module map of a test run is no JSON: ${text}`);
    return undefined;
  }
}
