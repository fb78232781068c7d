import { globalObject } from "../../helpers/context";
import { settings } from "../../settings";
import { simulatedSocket } from "../quorva/simulatedServer";

const pingMs = 40_000;

interface DemonstrationSocket {
  receiveMessageAtInterval(frame: string, intervalMs: number): void;
  stopIntervals(): void;
}

/** One company id is served inside the app, for demonstrations; a login with any other goes to a real server. */
export function switchSimulatedServer(companyId: string) {
  const isSimulated = companyId === settings.simulatedServer.companyId;
  const socket = simulatedSocket() as unknown as DemonstrationSocket | undefined;
  if (isSimulated && !socket) {
    const create = globalObject.createMockWebsocket as
      | ((answers: unknown) => DemonstrationSocket)
      | undefined;
    create?.(globalObject.demoDict).receiveMessageAtInterval('["!"]', pingMs);
  }
  if (!isSimulated && socket) {
    // Emptying the slot alone would leave its timers running.
    socket.stopIntervals();
    globalObject.mockWebsocket = undefined;
  }
}
