import { EoQVResult } from "../../base/EoQVResult";
import { KVOError } from "../../base/KVOError";
import { LibControllerBase } from "../../base/LibControllerBase";
import type { ServerLink } from "../../base/Session";
import { addDebugFunctionCallLog, errorToString } from "../../helpers/debugLog";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { platformIDCode } from "../../helpers/platform";
import { settings } from "../../settings";
import type { EoQVResponsePackagesBalance } from "../lookupTables/EoPackageBalances";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import type { EoQVResponseTasks } from "../tasks/records/EoQVResponseTasks";
import * as events from "./EventTypes";
import type { LinkSession } from "./LinkSession";
import type { LinkStatus } from "./LinkState";
import { type LegacyPosition, legacyPositionMessage } from "./legacyPosition";
import { EoQVHardwareCode } from "./loginMessages";
import { OfficeNews } from "./OfficeNews";
import { QuorvaTransportHandler } from "./QuorvaTransportHandler";
import { messageClass, type Received } from "./receivedMessages";
import type { ServerRequest } from "./ServerRequestRegistration";
import { tutorialStatus } from "./tutorialStatus";

/**
 * The app's only way to the communication server. It lives as long as the page; one driver's session lasts from
 * `login` to `logoff`. In the tutorial it reports a healthy link and sends nothing.
 */
export class QuorvaController extends LibControllerBase implements ServerLink, LinkStatus {
  declare readonly Session: LinkSession;
  private readonly _TransportHandler = new QuorvaTransportHandler(this.Session);
  readonly #state = this._TransportHandler.state;
  readonly #queue = this._TransportHandler.queue;

  readonly OnAuthenticated = this._TransportHandler.OnAuthenticated;
  readonly OnAuthenticationFailure = this._TransportHandler.OnAuthenticationFailure;
  readonly OnConnectionFailure = this._TransportHandler.OnConnectionFailure;
  readonly OnConnectionInfo = this._TransportHandler.OnConnectionInfo;
  readonly OnRawReceive = this._TransportHandler.OnRawReceive;
  readonly OnRawSend = this._TransportHandler.OnRawSend;
  readonly OnPing = this._TransportHandler.OnPing;
  readonly OnCurrentQVLoad = this._TransportHandler.OnCurrentQVLoad;

  readonly OnTasksChanged = new events.OnNewTasksEvent(this, this);
  readonly OnPackageBalancesChanged = new events.OnNewPackageBalancesEvent(this, this);
  readonly OnChatMessageSend = new events.OnChatMessageSend(this, this);
  readonly OnChatMessageRead = new events.OnChatMessageRead(this, this);
  readonly OnNotifyTaskCompletionProcessed = new events.OnNotifyTaskCompletionProcessed(this, this);
  readonly OnNotifyGoodsChanged = new events.OnNotifyGoodsChanged(this, this);

  readonly #news = new OfficeNews(this);
  #quorvaHost: EoQuorvaHost | null = null;
  #transportStarted = false;

  constructor(session: LinkSession) {
    super(session);
    this.OnConnectionFailure.subscribeToEvent(this, () => this.#news.forgetTaskListRequest());
    this.OnTasksChanged.subscribeToEvent(this, () => {
      this.#state.AwaitsTaskList = false;
    });
    this._TransportHandler.OnUnsollicitedMessage.subscribeToEvent(this, (type, message) => {
      // A logoff waits for what the driver has done; the office's news comes at the next login.
      if (!session.LogoffPending) this.#news.process(type, message);
    });
    this.OnAuthenticated.subscribeToEvent(this, () => {
      const { HardwareCode, PushRegistrationToken } = session.GlobalSettings;
      const registering = this.registerHardwareCode(HardwareCode, PushRegistrationToken, session.CompanyId);
      this.inBackground(registering, "registering the device");
    });
  }

  // The session of the link

  login(companyId: string, quorvaHost: EoQuorvaHost, username: string, password: string) {
    this.#transportStarted = true;
    if (this.Session.InTutorialMode) {
      this._TransportHandler.logoff();
      return;
    }
    addDebugFunctionCallLog("QuorvaController login");
    this.#news.forgetTaskListRequest();
    // It may be the host of another company, whose driver was logged in before.
    this.#quorvaHost = null;
    this.#state.AwaitsTaskList = true;
    this._TransportHandler.login(quorvaHost, companyId, username, password);
  }

  logoff() {
    this.#transportStarted = false;
    addDebugFunctionCallLog("QuorvaController logoff");
    this._TransportHandler.logoff();
    this.endWorkOfSession();
  }

  /**
   * Works over TLS only, since both passwords travel. Rejects with the server's own reason, or with an `EndedError`
   * when there is no such line to ask it.
   */
  changePassword(username: string, passwordNew: string, passwordOld: string): Promise<void> {
    return this._TransportHandler.handshake.sendPasswordChangeRequest(username, passwordNew, passwordOld);
  }

  get TransportStarted(): boolean {
    return this.#transportStarted;
  }

  get QuorvaHost(): EoQuorvaHost | null {
    return this.#quorvaHost;
  }

  /** Where the link has moved since its login, which it does when this is set. */
  set QuorvaHost(host: EoQuorvaHost | null) {
    if (this.Session.InTutorialMode) return;
    this.#quorvaHost = host;
    if (host) this._TransportHandler.setQuorvaHost(host);
  }

  // Messages

  /**
   * Queues a package once the user's data are loaded, and resolves with the typed answer or, where none is expected,
   * when it has gone out. Rejects with an `EndedError` when the session ends first, or the connection of a package
   * that is never retried, and with another error when the server gives no usable answer.
   */
  send<T extends object>(
    requestPackage: object,
    reference: string | undefined,
    skipID: boolean,
    neverRetry: boolean,
    needsToBeAuthenticated: boolean,
    returnTypeConstructor?: RecordClass<T>,
    upfront?: boolean,
    setCancelCallback?: (cancel: () => void) => void,
  ): Promise<Received<T>> {
    return this.#post({
      requestPackage,
      reference: reference ?? "",
      skipID,
      neverRetry,
      needsToBeAuthenticated,
      returnTypeConstructor,
      upfront,
      setCancelCallback,
    });
  }

  /** Asks for data, a few times more when the server's answer is of no use. */
  sendRequest<T extends object>(
    requestType: string,
    responseTypeConstructor: RecordClass<T>,
    upfront = false,
    params: readonly string[] = [],
    values: readonly unknown[] = [],
    withRetry = false,
    setCancelCallback?: (cancel: () => void) => void,
  ): Promise<Received<T>> {
    const parameters = Object.fromEntries(params.map((name, i) => [name, values[i]]));
    return this.#post({
      requestPackage: { ...parameters, type: requestType },
      reference: `request_${requestType}`,
      // The one answer without an id: only its type tells what it answers.
      skipID: responseTypeConstructor.name === "EoQVResponseDialNumbers",
      neverRetry: !withRetry,
      needsToBeAuthenticated: true,
      returnTypeConstructor: responseTypeConstructor,
      upfront,
      // Until he sees his stops, whatever leads to them.
      isAwaited: this.#state.AwaitsTaskList,
      setCancelCallback,
      // Whoever may cancel has somebody waiting in front of the screen.
      asksAgain: !setCancelCallback,
    });
  }

  async #post<T extends object>(request: ServerRequest<T>): Promise<Received<T>> {
    const noAnswer = undefined as unknown as T;
    if (this.Session.InTutorialMode) return noAnswer;
    await this.Session.whenReady(this);
    return this.Session.InTutorialMode ? noAnswer : this._TransportHandler.requests.send(request);
  }

  /** Tells the server that its package was processed; until then it sends it again after each login. */
  confirmServerPackage({ _QVPId: id }: Received) {
    if (id === undefined) return;
    this.inBackground(
      this.send(EoQVResult.new(id, true), `confirm_${id}`, true, true, true),
      "a confirmation",
    );
  }

  async registerHardwareCode(hardwareCode: string, pushRegistrationToken: string, companyId: string) {
    const message = EoQVHardwareCode.new({
      HardwareCode: hardwareCode,
      PushRegistrationToken: pushRegistrationToken,
      PushRegistrationPlatform: platformIDCode(),
      CompanyName: companyId,
    });
    const result = await this.send(message, "hardwareCode", false, true, true, EoQVResult, true);
    if (result && !result.IsSuccessfull) {
      throw new KVOError(
        `Server reported error during sending of 'HardwareCode', msg: '${result.ErrorMessage}`,
      );
    }
  }

  sendStorePositionNoFix(position: LegacyPosition) {
    this.inBackground(
      this.send(legacyPositionMessage(position), "position", false, true, true),
      "a position",
    );
  }

  RequestTasks(): Promise<Received<EoQVResponseTasks>> {
    return this.#news.requestTasks();
  }

  async RequestPackageBalances(taskIds: readonly number[]): Promise<Received<EoQVResponsePackagesBalance>> {
    const type = messageClass<EoQVResponsePackagesBalance>("EoQVResponsePackagesBalance");
    const answer = await this.sendRequest(
      "RequestPackagesBalance",
      type,
      false,
      ["taskIds"],
      [taskIds],
      true,
    );
    if (!answer) return answer;
    this.log("Received package balances");
    answer.ClientBalancesList.Sequence = Date.now();
    this.OnPackageBalancesChanged.triggerEvent(answer);
    return answer;
  }

  /** Resolves when no upload is needed or the one that it started has ended. */
  async sendPictures(): Promise<void> {
    try {
      await this._TransportHandler.pictures.sendPictures();
      this.log("Checked if need to start sending pictures");
    } catch (reason) {
      this.log(`sendPictures; failure reported: ${errorToString(reason)}`);
      throw reason;
    }
  }

  // How the link is doing

  get #status(): LinkStatus {
    return this.Session.InTutorialMode ? tutorialStatus : this.#state;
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

  get AwaitsTaskList() {
    return this.#status.AwaitsTaskList;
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

  get LastServerRXTimestamp() {
    return this.#status.LastServerRXTimestamp;
  }

  get LastPingTimestamp() {
    return this.#status.LastPingTimestamp;
  }

  get CompanyId() {
    return this.#state.CompanyId;
  }

  get Username() {
    return this.#state.Username;
  }

  /** The background location service logs in by itself with it. */
  get Password() {
    return this.#state.Password;
  }

  get UsingTLS() {
    return this.#state.route.usingTls;
  }

  get SessionID() {
    return this.#state.SessionID;
  }

  get CurrentQVLoad() {
    return this.#state.CurrentQVLoad;
  }

  /** Where the host gives out its own certificate: without TLS, so never where a redirect leads. A company may name a safe place. */
  get CertificateAddress(): string {
    if (settings.serverCertificate) return settings.serverCertificate;
    const { host, port } = this.#state.route.origin;
    return `http://${host}:${port}/cacertificate`;
  }

  get PicturesSendingInProgress(): boolean {
    return !this.Session.InTutorialMode && this._TransportHandler.pictures.isRunning;
  }

  /** Whether everything has gone out at least once and nothing is repeated. */
  get SendQueueIsEmpty(): boolean {
    return this.Session.InTutorialMode || !this.#queue.hasReadyToSendRegistration(true);
  }

  /** Whether nothing waits for an answer either. */
  get SendQueueIdle(): boolean {
    return this.Session.InTutorialMode || !this.#queue.HasActiveRegistrations;
  }

  haveQueuedTransmissions(): boolean {
    return !this.SendQueueIdle;
  }

  isQueuedForTransmission(reference: string): boolean {
    return this.Session.InTutorialMode || this.#queue.hasRegistration(reference);
  }
}
