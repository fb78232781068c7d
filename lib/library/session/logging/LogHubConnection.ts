/** The client of the hub protocol. Load this module only when it is needed: it brings two large packages along. */
import "./jQueryForHubClient";
import "signalr";
import jQuery from "jquery";

export type HubState = "connecting" | "connected" | "started" | "reconnecting" | "disconnected";

export interface HubListener {
  /** What the hub may call, by name. */
  readonly methods: Readonly<Record<string, (...args: never[]) => void>>;
  onStateChanged(state: HubState): void;
}

const states = { 0: "connecting", 1: "connected", 2: "reconnecting", 4: "disconnected" } as const;

/** One attempt to reach the hub, and the connection that comes of it. */
export class LogHubConnection {
  readonly #connection;
  readonly #hub;
  #isClosed = false;

  constructor(url: string, listener: HubListener) {
    const report = (state: HubState) => !this.#isClosed && listener.onStateChanged(state);
    this.#connection = jQuery.hubConnection(url, { useDefaultPath: false });
    this.#hub = this.#connection.createHubProxy("logHub");
    for (const [name, method] of Object.entries(listener.methods)) this.#hub.on(name, method);
    this.#connection.error((reason) => reason && console.log("SignalR Error: ", reason.message));
    this.#connection.stateChanged(({ newState }) => report(states[newState]));
    this.#connection
      .start({ transport: "webSockets" })
      .done(() => report("started"))
      .fail(() => report("disconnected"));
  }

  /** Of no effect while the hub can't be reached. */
  call(method: string, ...args: unknown[]) {
    try {
      this.#hub.invoke(method, ...args);
    } catch {
      // The protocol's client refuses calls while it has no connection.
    }
  }

  /** Nothing is reported of it any more. */
  close() {
    this.#isClosed = true;
    this.#connection.stop();
  }
}
