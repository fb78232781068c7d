import { globalObject } from "../../helpers/context";
import { settings } from "../../settings";
import type { AnswerOverride, MockWebsocket } from "../quorva/demonstration/MockWebsocket";
import { simulatedSocket } from "../quorva/simulatedServer";
import type { SessionState } from "./SessionState";

const pingMs = 40_000;

type Driver = Pick<SessionState, "CompanyId" | "UserName" | "IsOver">;

/**
 * One company id is served inside the app, for demonstrations; a login with any other goes to a real server. Answers
 * what the link has to wait for, if anything.
 */
export function switchSimulatedServer(driver: Driver): Promise<void> | undefined {
  const isSimulated = driver.CompanyId === settings.simulatedServer.companyId;
  const socket = simulatedSocket() as MockWebsocket | undefined;
  if (isSimulated) return socket ? undefined : startSimulatedServer(driver);
  // Emptying the slot alone would leave its timers running.
  socket?.stopIntervals();
  globalObject.mockWebsocket = undefined;
  return undefined;
}

async function startSimulatedServer(driver: Driver) {
  const { createMockWebsocket, demoData } = await import("../quorva/demonstration");
  if (driver.IsOver || simulatedSocket()) return;
  if (driver.UserName === settings.simulatedServer.demoUser) globalObject.demoDict = demoData();
  const answers = globalObject.demoDict as AnswerOverride[] | undefined;
  createMockWebsocket(answers).receiveMessageAtInterval('["!"]', pingMs);
}
