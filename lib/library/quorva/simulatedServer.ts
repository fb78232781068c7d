/** The link's door to the simulated server of the demonstration; whoever starts one puts its socket into the slot. */
import type { KVOWebSocket, UploadHandle } from "../../helpers/ajax";
import { globalObject } from "../../helpers/context";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { parseJson } from "../../helpers/serialization";
import { runAsync } from "../../helpers/timers";

export interface SimulatedSocket extends KVOWebSocket {
  url: string;
  protocolName: string;
  receiveOpen(): void;
}

export function simulatedSocket(): SimulatedSocket | undefined {
  return globalObject.mockWebsocket as SimulatedSocket | undefined;
}

/** The simulated server's socket, which opens a moment later; nothing while the real server is used. */
export function getMockWebsocket(address: string): KVOWebSocket | undefined {
  const socket = simulatedSocket();
  if (!socket) return undefined;
  socket.url = address;
  socket.protocolName = "quorva";
  runAsync(undefined, () => socket.receiveOpen());
  return socket;
}

/** The simulated server holds nothing of any picture yet. */
export async function mockPostJsonRequest<T extends object>(type: RecordClass<T>): Promise<T> {
  return parseJson('{"Resume":0,"Success":true}', type) as T;
}

export function mockPostArrayBuffer(): UploadHandle {
  let report: ((answer: unknown) => void) | undefined;
  runAsync(undefined, () => report?.({ Success: true }), 100);
  return {
    onError() {
      return this;
    },
    onSuccess(callback) {
      report = callback;
      return this;
    },
    onProgress() {
      return this;
    },
    abort() {},
  };
}
