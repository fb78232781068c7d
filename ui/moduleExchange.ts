import { replaceTransport } from "../lib/helpers/ajax";
import { sessionStore } from "../lib/platform/storage";
import { loadSimulatedTransport } from "./library/notBuiltYet";

/** The names by which test runs ask for the app's transport and for the one of the simulated company. */
const transport = "@karvoeu/kvolib/helpers/ajax";
const simulatedTransport = "@karvoeu/kvolib/tests/mockModules/ajax";

/**
 * Lets an in-app test run put the simulated company in the network's place; it writes the wish down and reloads
 * the page. Nothing else can be exchanged, whatever stands there.
 */
export async function exchangeModules() {
  const wanted = readMap(sessionStore()?.getItem("TestMockMaps"));
  if (wanted?.[transport] !== simulatedTransport || wanted[simulatedTransport] !== transport) return;
  replaceTransport(await loadSimulatedTransport());
}

function readMap(text: string | null | undefined): Record<string, unknown> | undefined {
  try {
    return JSON.parse(text || "{}") ?? undefined;
  } catch {
    console.warn(`The module map of a test run is no JSON: ${text}`);
    return undefined;
  }
}
