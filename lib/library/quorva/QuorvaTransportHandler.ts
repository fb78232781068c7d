import { LogLevel } from "../../base/ILogging";
import { globalObject } from "../../helpers/context";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { canMakeAndSendBinaryPhotos, canUseWebsockets } from "../../helpers/platform";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { AjaxChannel } from "./AjaxChannel";
import type { ChannelOwner } from "./Channel";
import type * as events from "./EventTypes";
import type { LinkSession } from "./LinkSession";
import { LoginHandshake } from "./LoginHandshake";
import { newSessionId } from "./login";
import { MessageDispatcher } from "./MessageDispatcher";
import { PictureUpload } from "./PictureUpload";
import { splitUploadFileName } from "./pictureAddress";
import type { QuorvaMessage } from "./QuorvaMessage";
import { RequestSender } from "./RequestSender";
import * as routes from "./route";
import { SilenceWatch } from "./SilenceWatch";
import { TlsHostLookup } from "./TlsHostLookup";
import { TransportStateBase } from "./TransportStateBase";
import type { LinkStatus } from "./tutorialStatus";
import { WebsocketChannel } from "./WebsocketChannel";

/**
 * Keeps the one connection to the company's server: it logs in, and after every failure connects again until
 * somebody logs off. What travels over the connection is the business of its parts.
 */
export class QuorvaTransportHandler extends TransportStateBase implements ChannelOwner, LinkStatus {
  static readonly splitUploadFileName = splitUploadFileName;

  readonly requests = new RequestSender(this);
  readonly pictures = new PictureUpload(this);
  readonly handshake = new LoginHandshake(this);
  readonly #dispatcher = new MessageDispatcher(this);
  readonly #tlsHostLookup = new TlsHostLookup(this);
  readonly #silenceWatch = new SilenceWatch(this);

  constructor(session: LinkSession) {
    super(session);
    session.OnLongProcessEnd.subscribeToEvent(this, () => this.rescheduleActivityTimeoutTimer(80_000));
    session.OnApplicationResume.subscribeToEvent(this, () => this.#silenceWatch.checkAfterResume());
    globalObject.QuorvaTransportHandler = () => this;
  }

  get PicturesSendingInProgress(): boolean {
    return this.pictures.isRunning;
  }

  /** Whether everything has gone out at least once and nothing is repeated. */
  get SendQueueIsEmpty(): boolean {
    return !this.requests.hasReadyToSendRegistration(true);
  }

  get SendQueueIdle(): boolean {
    return !this.requests.HasActiveRegistrations;
  }

  /** A reconnect keeps what earlier attempts have taught; a fresh login doesn't. */
  login(host: EoQuorvaHost, companyId: string, username: string, password: string, reconnect = false) {
    this.runAsync(true, "Login", "FlowLogic", LogLevel.Normal, () => {
      this.disconnect();
      // The session may log the same driver in again: what he asked for is still wanted.
      if (companyId !== this.CompanyId || username !== this.Username) this.requests.clear();
      if (!reconnect) this.route = routes.forgetAttempts(this.route);
      this.CompanyId = companyId;
      this.Username = username;
      this.Password = password;
      this.setQuorvaHost(host);
      this.SessionID = newSessionId();
      this.LastServerRXTimestamp = Date.now();
      this.LastConnectionError = `Connecting to host ${this.describeAddress()} using ${this.describeMethod()}`;
      this.OnConnectionInfo.triggerEvent(this.LastConnectionError);
      void this.handshake.sendLoginRequest();
    });
  }

  logoff() {
    this.disconnect();
    this.cancelTimers(true);
    this.cancelAllSynchronizedAsyncActions(true);
    this.QuorvaHost = null;
    this.Username = "";
    this.Password = "";
    this.CurrentQVLoad = 0;
    this.requests.clear();
  }

  /** Takes effect with the next connection. */
  setQuorvaHost(host: EoQuorvaHost) {
    this.QuorvaHost = host;
    const route = routes.routeToHost(this.route, host, this.CompanyId);
    this.route = routes.chooseAddress(route, canUseWebsockets());
    if (!this.UsingTLS) {
      this.Logger.logTxt("tls", `trying without tls using un-redirected ${this.describeAddress()}`);
    }
    this.#tlsHostLookup.lookupHostName();
  }

  disconnect() {
    this.#closeConnection();
    this.#tlsHostLookup.abort();
  }

  openChannel() {
    try {
      this.channel =
        this.ConnectionMethod === "Websocket"
          ? new WebsocketChannel(this.messageAddress("ws"), this)
          : new AjaxChannel(() => this.messageAddress("http"), this);
      this.rescheduleActivityTimeoutTimer(75_000);
    } catch (error) {
      // A page that came with TLS, for one, may not open a socket without it.
      this.handleConnectionFailure(false, `Websocket could not be opened: ${error}`);
    }
  }

  /** Every failure of a connection ends here: it is announced once, and the next attempt goes another way. */
  handleConnectionFailure(isServerFault: boolean, errorMessage: string) {
    const outcome = this.IsAuthenticated ? "Error occurred @host" : "Could not connect to";
    const method = `${this.UsingTLS ? "secure " : ""}${this.describeMethod()}`;
    this.LastConnectionError = `${errorMessage} - ${outcome} ${this.describeAddress()} using ${method}`;
    addDebugFunctionCallLog(`QuorvaTransportHandler handleConnectionFailure ${this.LastConnectionError}`);

    this.reconnectLater();
    const { route, requireNextAddress } = routes.nextWay(this.route, canUseWebsockets());
    this.route = this.#isTlsUnwanted() ? { ...route, usingTls: false, tlsHasWorked: false } : route;
    this.OnConnectionFailure.triggerEvent(isServerFault, this.LastConnectionError, requireNextAddress);
  }

  reconnectLater() {
    this.#closeConnection();
    this.route = routes.countFailure(this.route);
    const { Username, QuorvaHost } = this;
    if (!Username || !QuorvaHost) return;
    this.rescheduleTimer("Reconnect", true, routes.reconnectDelay(this.route.failureCount), () => {
      this.login(this.QuorvaHost ?? QuorvaHost, this.CompanyId, this.Username, this.Password, true);
    });
  }

  get isWaitingToReconnect(): boolean {
    return this.timerActive("Reconnect", true);
  }

  confirmLogin() {
    this.IsAuthenticated = true;
    this.route = routes.confirmRoute(this.route);
    this.#tlsHostLookup.lookupHostName();
    this.OnAuthenticated.triggerEvent(this.ConnectionMethod);
    this.checkSendQueue();
    if (canMakeAndSendBinaryPhotos()) this.pictures.startLater();
  }

  /** No connection failure: the same password would only be refused again. */
  refuseLogin(errorMessage: string, securityLevel: events.SecurityLevel) {
    this.OnAuthenticationFailure.triggerEvent(errorMessage, securityLevel);
    this.logoff();
  }

  /** The next connection goes where the server sends it. */
  followRedirect(to: routes.Address) {
    this.route = routes.followRedirect(routes.addRedirect(this.route, this.route.origin, to), to);
  }

  moveToTls(to: routes.Address) {
    this.followRedirect(to);
    this.handleConnectionFailure(true, "Tls Required");
  }

  checkSendQueue() {
    this.requests.checkSendQueue();
  }

  processServerPackage(message: QuorvaMessage) {
    this.#dispatcher.processServerPackage(message);
  }

  fireOnRawReceive(frame: string) {
    this.OnRawReceive.triggerEvent(frame);
  }

  noteServerActivity() {
    this.LastServerRXTimestamp = Date.now();
    this.rescheduleActivityTimeoutTimer();
  }

  rescheduleActivityTimeoutTimer(timeout?: number) {
    this.#silenceWatch.restart(timeout);
  }

  #closeConnection() {
    for (const name of ["Reconnect", "Send", "ReceiveAjaxPackage"]) this.cancelTimer(name, true);
    this.#silenceWatch.stop();
    this.channel?.close();
    this.channel = undefined;
    this.IsAuthenticated = false;
    this.LastServerRXTimestamp = undefined;
    this.pictures.abort();
    this.handshake.reset();
    this.requests.clearNonRetryable();
  }

  #isTlsUnwanted(): boolean {
    const { FeatureFlags, SessionDataLoaded, CompanySettings } = this.Session;
    if (!FeatureFlags.enableOldUseTlsSettings || !SessionDataLoaded) return false;
    return !CompanySettings.Item.UseTLSAuthentication;
  }
}
