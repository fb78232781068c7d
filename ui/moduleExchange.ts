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
  const wanted = readMap(sessionStore()?.getItem("TestMockMaps"));
  const isExchange = wanted?.[transport] === virtualTransport && wanted[virtualTransport] === transport;
  if (isExchange) await loadVirtualBackEnd();
}

function readMap(text: string | null | undefined): Record<string, unknown> | undefined {
  try {
    return JSON.parse(text || "{}") ?? undefined;
  } catch {
    console.warn(`The module map of a test run is no JSON: ${text}`);
    return undefined;
  }
}
