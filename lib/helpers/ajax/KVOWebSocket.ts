import { globalObject } from "../context";
import type { KVOWebSocket as Socket } from "./Ajax";

/** A socket that leaves behind why the last connection closed. */
export class KVOWebSocket implements Socket {
  onmessage?: (data: string) => void;
  onerror?: () => void;
  onopen?: () => void;
  onclose?: () => void;

  readonly #socket: WebSocket;

  constructor(url: string, protocolName: string) {
    this.#socket = new WebSocket(url, protocolName);
    this.#socket.onmessage = ({ data }) => this.onmessage?.(data);
    this.#socket.onerror = () => this.onerror?.();
    this.#socket.onopen = () => this.onopen?.();
    this.#socket.onclose = ({ code, reason }) => {
      globalObject.lastWSError = `${code}:${reason}`;
      this.onclose?.();
    };
  }

  get readyState() {
    return this.#socket.readyState;
  }

  send(data: string) {
    this.#socket.send(data);
  }

  close(code?: number, reason?: string) {
    this.#socket.close(code, reason);
  }
}
