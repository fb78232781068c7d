import { delayMilliseconds } from "../../helpers/timers";
import type { RequestBody, ZQStateController } from "./ZQStateController";

/** The virtual back-end that runs in this page, if any. */
export let simulatedZQState: ZQStateController | null = null;

export function setSimulatedZQState(state: ZQStateController | null) {
  simulatedZQState = state;
}

/** One request to the company's servers, whichever it is for, with a network's delay. */
export async function simulateZQRequest(url: string, request?: RequestBody): Promise<string> {
  await delayMilliseconds(50 + Math.round(Math.random() * 200));
  if (!simulatedZQState) throw "Socket error";
  return simulatedZQState.serveRequest(url, request);
}
