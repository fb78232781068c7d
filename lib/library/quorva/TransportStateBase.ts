/*
 * Holds the state of one link to the server: who is logged in, the session, the route, the current
 * channel and the events that tell others of changes. Host, port, TLS and connectedness are not
 * stored separately but read from the route. Replacing the route thus changes them all at once,
 * together with the addresses built from them.
 */
import { LibControllerBase } from "../../base/LibControllerBase";
import { canUseWebsockets } from "../../helpers/platform";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import type { Channel } from "./Channel";
import * as events from "./EventTypes";
import type { LinkSession } from "./LinkSession";
import { newSessionId } from "./login";
import { firstRoute } from "./route";

/** What the parts of the transport share. They alone write it; everybody else reads it through the facade. */
export class TransportStateBase extends LibControllerBase {
  /**
   * This only narrows the type. Without "declare" a field could be defined here that overwrites
   * what the base class has set.
   */
  declare readonly Session: LinkSession;

  readonly OnAuthenticated = new events.OnAuthenticatedEvent(this, this);
  readonly OnAuthenticationFailure = new events.OnAuthenticationFailureEvent(this, this);
  readonly OnConnectionFailure = new events.OnConnectionFailureEvent(this, this);
  readonly OnConnectionInfo = new events.OnConnectionInfoEvent(this, this);
  readonly OnRawReceive = new events.OnRawReceiveEvent(this, this);
  readonly OnRawSend = new events.OnRawSendEvent(this, this);
  readonly OnPing = new events.OnPingEvent(this, this);
  readonly OnCurrentQVLoad = new events.OnCurrentQVLoadEvent(this, this);
  readonly OnUnsollicitedMessage = new events.OnUnsollicitedMessageEvent(this, this);

  CompanyId = "unspecified";
  /** Empty while the link is not in use. */
  Username = "";
  Password = "";
  QuorvaHost: EoQuorvaHost | null = null;
  /** Names this connection in every address. */
  SessionID = newSessionId();
  IsAuthenticated = false;
  CurrentQVLoad = 0;
  /** What the state page shows: the last failure, or where the link is connecting to. */
  LastConnectionError = "";
  LastServerRXTimestamp: number | undefined;
  LastPingTimestamp: string | undefined;
  route = firstRoute;
  /**
   * Undefined while there is no connection; SilenceWatch then neither starts its timer nor reports
   * itself overdue.
   */
  channel: Channel | undefined;

  get QuorvaHostAddress(): string {
    return this.route.address.host;
  }

  get QuorvaHttpPort(): number {
    return this.route.address.port;
  }

  get IsCloudProxy(): boolean {
    return this.route.isCloudProxy;
  }

  get UsingTLS(): boolean {
    return this.route.usingTls;
  }

  /**
   * Tells that no failure is counted on the route, not that a channel is open.
   */
  get IsConnected(): boolean {
    return this.route.failureCount === 0;
  }

  get ConnectionMethod(): events.ConnectionMethod {
    return canUseWebsockets() ? "Websocket" : "Ajax";
  }

  /**
   * The "s" is appended to the scheme: with TLS "ws" becomes "wss" and "http" becomes "https".
   */
  messageAddress(scheme: "ws" | "http"): string {
    return `${scheme}${this.UsingTLS ? "s" : ""}://${this.describeAddress()}/qv/json/${this.sessionPath}/`;
  }

  /**
   * Both parts are encoded so that a slash can't add a path segment: "A/B" becomes "A%2FB".
   */
  get sessionPath(): string {
    return `${encodeURIComponent(this.SessionID)}/${encodeURIComponent(this.CompanyId)}`;
  }

  describeAddress(): string {
    return `${this.QuorvaHostAddress}:${this.QuorvaHttpPort}`;
  }

  describeMethod(): string {
    return this.ConnectionMethod === "Websocket" ? "websockets" : "ajax";
  }
}
