/*
 * Carries frames between a websocket and the owner of the link. Opening makes the owner look at
 * its send queue, and each incoming frame is split into messages that are handed over one by one.
 * Errors and an unexpected end become connection failures. Once the channel is closed, later
 * socket events have no effect on the owner.
 */
import { KVOWebSocket } from "../../helpers/ajax";
import type { Channel, ChannelOwner } from "./Channel";
import { errorKind, redactFrame } from "./frames";
import { QuorvaMessage } from "./QuorvaMessage";
import { getMockWebsocket } from "./simulatedServer";

export class WebsocketChannel implements Channel {
  /**
   * TlsHostLookup moves the link only while no busy channel exists, so an existing websocket puts
   * off that move.
   */
  readonly isBusy = true;
  readonly #socket: KVOWebSocket;
  #isOpen = false;
  #isClosed = false;

  constructor(
    address: string,
    private readonly owner: ChannelOwner,
  ) {
    this.#socket = getMockWebsocket(address) ?? new KVOWebSocket(address, "quorva");
    this.#socket.onopen = () => this.#onOpen();
    this.#socket.onmessage = (frame) => this.#onMessage(frame);
    this.#socket.onerror = () => this.#onFailure("Websocket reported an error");
    this.#socket.onclose = () => this.#onFailure("Websocket got disconnected suddenly");
  }

  get canSend(): boolean {
    return this.#isOpen && !this.#isClosed;
  }

  send(frame?: string) {
    if (frame !== undefined) this.#socket.send(frame);
  }

  /** A socket delivers messages at any time as it is. */
  startDuplexMode() {}

  close() {
    // Set before the socket closes, or its close event would be reported as a sudden
    // disconnection.
    this.#isClosed = true;
    this.#socket.close();
  }

  #onOpen() {
    // A socket can still open after close() was called; the owner must not start sending over it.
    if (this.#isClosed) return;
    this.#isOpen = true;
    this.owner.noteServerActivity();
    this.owner.checkSendQueue();
  }

  #onMessage(frame: string) {
    if (this.#isClosed) return;
    this.owner.noteServerActivity();
    this.owner.OnRawReceive.triggerEvent(frame);
    try {
      // If one message throws, the rest of the frame is skipped and the connection counts as
      // failed.
      for (const message of QuorvaMessage.getAllMessagesFromJson(frame)) {
        this.owner.processServerPackage(message);
      }
    } catch (error) {
      const received = `received: '${redactFrame(frame)}', Exception: ${errorKind(error)}`;
      this.owner.handleConnectionFailure(
        true,
        `Exception occurred during processing of websocket received message, ${received}`,
      );
    }
  }

  #onFailure(message: string) {
    if (!this.#isClosed) this.owner.handleConnectionFailure(false, message);
  }
}
