import { LogLevel } from "../../base/ILogging";
import { LibControllerBase } from "../../base/LibControllerBase";
import { globalObject } from "../../helpers/context";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { canMakeAndSendBinaryPhotos, canUseWebsockets } from "../../helpers/platform";
import { onNetworkReturn } from "../../platform/network";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { AjaxChannel } from "./AjaxChannel";
import type { ChannelOwner } from "./Channel";
import * as events from "./EventTypes";
import type { LinkSession } from "./LinkSession";
import { LinkState } from "./LinkState";
import { LoginHandshake } from "./LoginHandshake";
import { newSessionId } from "./login";
import { MessageDispatcher } from "./MessageDispatcher";
import { PictureUpload } from "./PictureUpload";
import { splitUploadFileName } from "./pictureAddress";
import type { QuorvaMessage } from "./QuorvaMessage";
import { RequestSender } from "./RequestSender";
import * as routes from "./route";
import { ServerRequestRegistrationStore } from "./ServerRequestRegistrationStore";
import { SilenceWatch } from "./SilenceWatch";
import { TlsHostLookup } from "./TlsHostLookup";
import { WebsocketChannel } from "./WebsocketChannel";

const openingMs = 75_000;

/**
 * Keeps the one connection to the company's server: it logs in, and after every failure connects again until
 * somebody logs off. What travels over the connection is the business of its parts.
 */
export class QuorvaTransportHandler extends LibControllerBase implements ChannelOwner {
  static readonly splitUploadFileName = splitUploadFileName;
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

  readonly state = new LinkState();
  readonly queue = new ServerRequestRegistrationStore();
  readonly requests = new RequestSender(this.state, this.queue, this);
  readonly pictures = new PictureUpload(this.state, this);
  readonly handshake = new LoginHandshake(this.state, this.queue, this);
  readonly #dispatcher = new MessageDispatcher(this.state, this.queue, this);
  readonly #tlsHostLookup = new TlsHostLookup(this.state, this);
  readonly #silenceWatch = new SilenceWatch(this.state, this);

  constructor(session: LinkSession) {
    super(session);
    session.OnLongProcessEnd.subscribeToEvent(this, () => this.#silenceWatch.restart(80_000));
    session.OnReturnToFront.subscribeToEvent(this, () => {
      if (this.isWaitingToReconnect || this.#silenceWatch.isOverdue) this.#reconnectNow();
    });
    session.OnStopping.subscribeToEvent(this, () => {
      // What still gathers would be lost with the connection.
      if (this.state.IsAuthenticated) this.checkSendQueue();
    });
    onNetworkReturn(() => {
      // An attempt that began without a network may hang for a minute or two.
      if (!this.state.IsAuthenticated) this.#reconnectNow();
    });
    globalObject.QuorvaTransportHandler = () => this;
  }

  /** A reconnect keeps what earlier attempts have taught; a fresh login doesn't. */
  login(host: EoQuorvaHost, companyId: string, username: string, password: string, reconnect = false) {
    this.runAsyncInSession("Login", "FlowLogic", LogLevel.Normal, () => {
      const { state } = this;
      this.disconnect();
      // The session may log the same driver in again: what he asked for is still wanted.
      if (companyId !== state.CompanyId || username !== state.Username) this.queue.clear();
      if (!reconnect) state.route = routes.forgetAttempts(state.route);
      state.CompanyId = companyId;
      state.Username = username;
      state.Password = password;
      this.setQuorvaHost(host);
      state.SessionID = newSessionId();
      state.LastServerRXTimestamp = Date.now();
      state.LastConnectionError = `Connecting to host ${state.hostAndPort} using ${state.method}`;
      this.OnConnectionInfo.triggerEvent(state.LastConnectionError);
      void this.handshake.sendLoginRequest();
    });
  }

  logoff() {
    // First of all: an answer that is being handed over would be lost without a word.
    this.queue.clear();
    this.disconnect();
    this.endWorkOfSession();
    this.state.QuorvaHost = null;
    this.state.Username = "";
    this.state.Password = "";
    this.state.CurrentQVLoad = 0;
  }

  /** Takes effect with the next connection. */
  setQuorvaHost(host: EoQuorvaHost) {
    const { state } = this;
    state.QuorvaHost = host;
    const route = routes.routeToHost(state.route, host, state.CompanyId, this.#tlsDemand);
    state.route = routes.chooseAddress(route, canUseWebsockets());
    if (!state.route.usingTls) {
      this.Logger.logTxt("tls", `trying without tls using un-redirected ${state.hostAndPort}`);
    }
    this.#tlsHostLookup.lookupHostName();
  }

  disconnect() {
    this.#closeConnection();
    this.#tlsHostLookup.abort();
  }

  openChannel() {
    const { state } = this;
    try {
      state.channel =
        state.ConnectionMethod === "Websocket"
          ? new WebsocketChannel(state.address("ws", "json"), this)
          : new AjaxChannel(() => state.address("http", "json"), this);
      this.#silenceWatch.restart(Math.min(openingMs, this.handshake.firstWordPatienceMs));
    } catch (error) {
      // A page that came with TLS, for one, may not open a socket without it.
      this.handleConnectionFailure(false, `Websocket could not be opened: ${error}`);
    }
  }

  /** Every failure of a connection ends here: it is announced once, and the next attempt goes another way. */
  handleConnectionFailure(isServerFault: boolean, errorMessage: string) {
    const { state } = this;
    const outcome = state.IsAuthenticated ? "Error occurred @host" : "Could not connect to";
    const method = `${state.route.usingTls ? "secure " : ""}${state.method}`;
    state.LastConnectionError = `${errorMessage} - ${outcome} ${state.hostAndPort} using ${method}`;
    addDebugFunctionCallLog(`QuorvaTransportHandler handleConnectionFailure ${state.LastConnectionError}`);

    this.reconnectLater();
    const { route, requireNextAddress } = routes.nextWay(state.route, canUseWebsockets());
    const isUnwanted = this.#tlsDemand === "unwanted";
    state.route = isUnwanted ? { ...route, usingTls: false, tlsHasWorked: false } : route;
    this.OnConnectionFailure.triggerEvent(isServerFault, state.LastConnectionError, requireNextAddress);
  }

  reconnectLater() {
    const { state } = this;
    this.#closeConnection();
    state.route = routes.countFailure(state.route);
    if (!state.Username || !state.QuorvaHost) return;
    const delay = routes.reconnectDelay(state.route.failureCount);
    this.rescheduleTimerInSession("Reconnect", delay, () => this.#reconnect());
  }

  get isWaitingToReconnect(): boolean {
    return this.timerActive("Reconnect");
  }

  /** After hours without a network the next attempt may be minutes away, but the driver is back now. */
  #reconnectNow() {
    this.cancelTimer("Reconnect");
    this.state.route = routes.forgetWaiting(this.state.route);
    this.#reconnect();
  }

  #reconnect() {
    const { QuorvaHost, CompanyId, Username, Password } = this.state;
    if (QuorvaHost) this.login(QuorvaHost, CompanyId, Username, Password, true);
  }

  // For whoever tries the link from the console

  sendLoginRequests(qty = 1) {
    for (let i = 0; i < qty; i++) void this.handshake.sendLoginRequest();
  }

  setAuthenticated(value: boolean) {
    this.state.IsAuthenticated = value;
  }

  getRequestTimestampLog() {
    return this.queue.timestampLog;
  }

  /** The server's gateway has lost this session. */
  reAuthenticate() {
    addDebugFunctionCallLog("QuorvaTransportHandler reAuthenticate");
    this.state.IsAuthenticated = false;
    if (this.Session.FeatureFlags.dontDoConnectionFailureOnReauthenticateRequest) {
      void this.handshake.sendLoginRequest();
    } else this.reconnectLater();
  }

  confirmLogin() {
    const { state } = this;
    state.IsAuthenticated = true;
    this.#silenceWatch.restart();
    state.route = routes.confirmRoute(state.route);
    this.#tlsHostLookup.lookupHostName();
    this.OnAuthenticated.triggerEvent(state.ConnectionMethod);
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
    const { state } = this;
    state.route = routes.followRedirect(routes.addRedirect(state.route, state.route.origin, to), to);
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

  noteServerActivity() {
    this.state.LastServerRXTimestamp = Date.now();
    this.#silenceWatch.restart();
  }

  #closeConnection() {
    for (const name of ["Reconnect", "Send", "Answers", "ReceiveAjaxPackage"]) this.cancelTimer(name);
    const { state } = this;
    this.#silenceWatch.stop();
    state.channel?.close();
    state.channel = undefined;
    state.IsAuthenticated = false;
    state.LastServerRXTimestamp = undefined;
    this.pictures.abort();
    this.handshake.reset();
    this.queue.clearNonRetryable();
  }

  get #tlsDemand(): routes.TlsDemand {
    const { FeatureFlags, SessionDataLoaded, CompanySettings } = this.Session;
    if (CompanySettings.Item.UseTLSAuthentication) return "required";
    return FeatureFlags.enableOldUseTlsSettings && SessionDataLoaded ? "unwanted" : "whereItWorks";
  }
}
