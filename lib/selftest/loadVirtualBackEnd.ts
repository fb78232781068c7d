import { replaceTransport } from "../helpers/ajax";

/**
 * Puts the virtual back-end in the network's place, until the page reloads. It comes in a chunk of its own, which
 * no driver's phone loads otherwise. Nobody answers until there is a `simulatedZQState`.
 */
export async function loadVirtualBackEnd() {
  const backEnd = await import("./backEnd/virtualBackEnd");
  replaceTransport(backEnd.virtualNetwork);
  return backEnd;
}
