/*
 * Wraps a browser WebSocket so that its owner hears once that the connection has ended, whether
 * the socket closes or the network goes. Both ways run through one private step, which stores the
 * reason in the global record before it calls onclose.
 */
import { onNetworkLoss } from "../../platform/network";
import { globalObject } from "../context";
import type { KVOWebSocket as Socket } from "./Ajax";

/** A socket that leaves behind why the last connection closed. */
export class KVOWebSocket implements Socket {
  onmessage?: (data: string) => void;
  onerror?: () => void;
  onopen?: () => void;
  onclose?: () => void;

  readonly #socket: WebSocket;
  readonly #forgetNetwork: () => void;

  constructor(url: string, protocolName: string) {
    this.#socket = new WebSocket(url, protocolName);
    this.#socket.onmessage = ({ data }) => this.onmessage?.(data);
    this.#socket.onerror = () => this.onerror?.();
    this.#socket.onopen = () => this.onopen?.();
    this.#socket.onclose = ({ code, reason }) => this.#end(`${code}:${reason}`);
    // The browser would keep the socket for minutes.
    this.#forgetNetwork = onNetworkLoss(() => this.#end("offline"));
  }

  #end(reason: string) {
    globalObject.lastWSError = reason;
    this.#forgetNetwork();
    // The close below fires an event of its own later. With the handler still set, the end would
    // be reported twice and "offline" overwritten.
    this.#socket.onclose = null;
    this.#socket.close();
    this.onclose?.();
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
