import { globalObject } from "../../helpers/context";
import { settings } from "../../settings";
import type { AnswerOverride, MockWebsocket } from "../quorva/demonstration/MockWebsocket";
import { simulatedSocket } from "../quorva/simulatedServer";
import type { SessionState } from "./SessionState";

const pingMs = 40_000;

type Driver = Pick<SessionState, "CompanyId" | "UserName" | "IsOver">;

const loadDemonstration = () => import("../quorva/demonstration");

/** Whoever drives the app from outside may prepare a server before anybody logs in. */
function initGlobalMockWebsocket() {
  globalObject.mockWebsocket = undefined;
  globalObject.createMockWebsocket = async (answers?: readonly AnswerOverride[]) =>
    (await loadDemonstration()).createMockWebsocket(answers);
}
initGlobalMockWebsocket();

/** The server that was made here, and for whom. */
let started: { readonly socket: MockWebsocket; readonly driver: Driver } | undefined;

/**
 * One company id is served inside the app, for demonstrations; a login with any other goes to a real server. Each login
 * finds a new server, with the day and in the language of now, unless somebody has prepared one. Answers what the link
 * has to wait for, if anything.
 */
export function switchSimulatedServer(driver: Driver): Promise<void> | undefined {
  const isSimulated = driver.CompanyId === settings.simulatedServer.companyId;
  const socket = simulatedSocket() as MockWebsocket | undefined;
  const isOfEarlierLogin = socket !== undefined && socket === started?.socket && driver !== started.driver;
  if (!isSimulated || isOfEarlierLogin) {
    // Emptying the slot alone would leave its timers running.
    socket?.stopIntervals();
    globalObject.mockWebsocket = undefined;
  }
  const present = simulatedSocket() as MockWebsocket | undefined;
  return isSimulated && !present?.intervals.size ? startSimulatedServer(driver) : undefined;
}

/** The one that somebody has prepared, or a new one. */
async function startSimulatedServer(driver: Driver) {
  const { createMockWebsocket, demoData } = await loadDemonstration();
  if (driver.IsOver) return;
  if (!simulatedSocket()) {
    const answers = globalObject.demoDict as AnswerOverride[] | undefined;
    started = { socket: createMockWebsocket(answers), driver };
  }
  const socket = simulatedSocket() as MockWebsocket;
  if (driver.UserName === settings.simulatedServer.demoUser) socket.replaceUsualResponses(demoData());
  socket.receiveMessageAtInterval('["!"]', pingMs);
}
