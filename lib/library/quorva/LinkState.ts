import { canUseWebsockets } from "../../helpers/platform";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import type { Channel } from "./Channel";
import type { ConnectionMethod } from "./EventTypes";
import { newSessionId } from "./login";
import { firstRoute } from "./route";

/** How the link is doing, for the state page, the menu and whoever decides what may be sent. */
export interface LinkStatus {
  readonly IsAuthenticated: boolean;
  readonly IsConnected: boolean;
  readonly IsCloudProxy: boolean;
  readonly AwaitsTaskList: boolean;
  readonly ConnectionMethod: ConnectionMethod;
  readonly LastConnectionError: string;
  readonly QuorvaHostAddress: string;
  readonly QuorvaHttpPort: number;
  readonly LastServerRXTimestamp: number | undefined;
  readonly LastPingTimestamp: string | undefined;
}

/** What is true of the link now. Its parts alone write it; everybody else reads it through the facade. */
export class LinkState implements LinkStatus {
  CompanyId = "unspecified";
  /** Empty while the link is not in use. */
  Username = "";
  Password = "";
  QuorvaHost: EoQuorvaHost | null = null;
  /** Names this connection in every address. */
  SessionID = newSessionId();
  channel: Channel | undefined;
  route = firstRoute;
  IsAuthenticated = false;
  CurrentQVLoad = 0;
  /** The driver has logged in, and the office's list of his tasks is still to come. */
  AwaitsTaskList = false;
  /** What the state page shows: the last failure, or where the link is connecting to. */
  LastConnectionError = "";
  LastServerRXTimestamp: number | undefined;
  LastPingTimestamp: string | undefined;

  get IsConnected(): boolean {
    return this.route.failureCount === 0;
  }

  get IsCloudProxy(): boolean {
    return this.route.isCloudProxy;
  }

  get QuorvaHostAddress(): string {
    return this.route.address.host;
  }

  get QuorvaHttpPort(): number {
    return this.route.address.port;
  }

  get ConnectionMethod(): ConnectionMethod {
    return canUseWebsockets() ? "Websocket" : "Ajax";
  }

  get method(): string {
    return this.ConnectionMethod === "Websocket" ? "websockets" : "ajax";
  }

  get hostAndPort(): string {
    return `${this.QuorvaHostAddress}:${this.QuorvaHttpPort}`;
  }

  /** Where messages ("json") and pictures ("photo") go. */
  address(scheme: "ws" | "http", service: "json" | "photo"): string {
    const session = `${encodeURIComponent(this.SessionID)}/${encodeURIComponent(this.CompanyId)}`;
    return `${scheme}${this.route.usingTls ? "s" : ""}://${this.hostAndPort}/qv/${service}/${session}/`;
  }
}
