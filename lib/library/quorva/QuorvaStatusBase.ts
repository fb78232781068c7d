import { LibControllerBase } from "../../base/LibControllerBase";
import type { LinkSession } from "./LinkSession";
import { QuorvaTransportHandler } from "./QuorvaTransportHandler";
import { type LinkStatus, tutorialStatus } from "./tutorialStatus";

/** What others may see of the transport: its events, and how the link is doing. */
export class QuorvaStatusBase extends LibControllerBase implements LinkStatus {
  declare readonly Session: LinkSession;
  protected readonly _TransportHandler: QuorvaTransportHandler;

  constructor(session: LinkSession) {
    super(session);
    this._TransportHandler = new QuorvaTransportHandler(session);
  }

  get #status(): LinkStatus {
    return this.Session.InTutorialMode ? tutorialStatus : this._TransportHandler;
  }

  get OnAuthenticated() {
    return this._TransportHandler.OnAuthenticated;
  }

  get OnAuthenticationFailure() {
    return this._TransportHandler.OnAuthenticationFailure;
  }

  get OnConnectionFailure() {
    return this._TransportHandler.OnConnectionFailure;
  }

  get OnConnectionInfo() {
    return this._TransportHandler.OnConnectionInfo;
  }

  get OnRawReceive() {
    return this._TransportHandler.OnRawReceive;
  }

  get OnRawSend() {
    return this._TransportHandler.OnRawSend;
  }

  get OnPing() {
    return this._TransportHandler.OnPing;
  }

  get OnCurrentQVLoad() {
    return this._TransportHandler.OnCurrentQVLoad;
  }

  get CompanyId() {
    return this._TransportHandler.CompanyId;
  }

  get Username() {
    return this._TransportHandler.Username;
  }

  /** The background location service logs in by itself with it. */
  get Password() {
    return this._TransportHandler.Password;
  }

  get UsingTLS() {
    return this._TransportHandler.UsingTLS;
  }

  get SessionID() {
    return this._TransportHandler.SessionID;
  }

  get CurrentQVLoad() {
    return this._TransportHandler.CurrentQVLoad;
  }

  get IsAuthenticated() {
    return this.#status.IsAuthenticated;
  }

  get IsConnected() {
    return this.#status.IsConnected;
  }

  get IsCloudProxy() {
    return this.#status.IsCloudProxy;
  }

  get ConnectionMethod() {
    return this.#status.ConnectionMethod;
  }

  get LastConnectionError() {
    return this.#status.LastConnectionError;
  }

  get QuorvaHostAddress() {
    return this.#status.QuorvaHostAddress;
  }

  get QuorvaHttpPort() {
    return this.#status.QuorvaHttpPort;
  }

  /** Where the host gives out its own certificate: without TLS, so never where a redirect leads. */
  get CertificateAddress(): string {
    const { host, port } = this._TransportHandler.route.origin;
    return `http://${host}:${port}/cacertificate`;
  }

  get PicturesSendingInProgress() {
    return this.#status.PicturesSendingInProgress;
  }

  get SendQueueIsEmpty() {
    return this.#status.SendQueueIsEmpty;
  }

  get SendQueueIdle() {
    return this.#status.SendQueueIdle;
  }

  get LastServerRXTimestamp() {
    return this.#status.LastServerRXTimestamp;
  }

  get LastPingTimestamp() {
    return this.#status.LastPingTimestamp;
  }

  isQueuedForTransmission(reference: string): boolean {
    return this.Session.InTutorialMode || this._TransportHandler.requests.hasRegistration(reference);
  }

  haveQueuedTransmissions(): boolean {
    return !this.SendQueueIdle;
  }
}
