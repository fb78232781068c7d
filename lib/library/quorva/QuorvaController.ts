import { EoQVResult } from "../../base/EoQVResult";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { ServerLink } from "../../base/Session";
import { addDebugFunctionCallLog, errorToString } from "../../helpers/debugLog";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { platformIDCode } from "../../helpers/platform";
import type { EoQVResponsePackagesBalance } from "../lookupTables/EoPackageBalances";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import type { EoQVNotifyGoodsChanged } from "../tasks/EoQVNotifyGoodsChanged";
import type { EoQVNotifyTaskCompletionProcessed } from "../tasks/EoQVNotifyTaskCompletionProcessed";
import type { EoQVResponseTasks } from "../tasks/EoQVResponseTasks";
import * as events from "./EventTypes";
import type { LinkSession } from "./LinkSession";
import { type LegacyPosition, legacyPositionMessage } from "./legacyPosition";
import { EoQVHardwareCode } from "./loginMessages";
import { QuorvaStatusBase } from "./QuorvaStatusBase";
import { messageClass, type Received } from "./receivedMessages";

type Message = Received<QuorvaMsgEntityBase>;

/** Task changes that are queued reach the server before it is asked for the new list. */
const taskListDelayMs = 2000;

/**
 * The app's only way to the communication server. It lives as long as the page; one driver's session lasts from
 * `login` to `logoff`. In the tutorial it reports a healthy link and sends nothing.
 */
export class QuorvaController extends QuorvaStatusBase implements ServerLink {
  readonly OnTasksChanged = new events.OnNewTasksEvent(this, this);
  readonly OnPackageBalancesChanged = new events.OnNewPackageBalancesEvent(this, this);
  readonly OnChatMessageSend = new events.OnChatMessageSend(this, this);
  readonly OnChatMessageRead = new events.OnChatMessageRead(this, this);
  readonly OnNotifyTaskCompletionProcessed = new events.OnNotifyTaskCompletionProcessed(this, this);
  readonly OnNotifyGoodsChanged = new events.OnNotifyGoodsChanged(this, this);

  #quorvaHost: EoQuorvaHost | null = null;
  #transportStarted = false;
  #taskListRequestPending = false;

  constructor(session: LinkSession) {
    super(session);
    this.OnConnectionFailure.subscribeToEvent(this, () => this.#forgetTaskListRequest());
    this._TransportHandler.OnUnsollicitedMessage.subscribeToEvent(this, (type, message) => {
      // A logoff waits for what the driver has done; the office's news comes at the next login.
      if (!session.LogoffPending) this.#dispatch(type, message);
    });
    this.OnAuthenticated.subscribeToEvent(this, () => {
      const { HardwareCode, PushRegistrationToken } = session.GlobalSettings;
      this.#unawaited(this.registerHardwareCode(HardwareCode, PushRegistrationToken, session.CompanyId));
    });
  }

  login(companyId: string, quorvaHost: EoQuorvaHost, username: string, password: string) {
    this.#transportStarted = true;
    if (this.Session.InTutorialMode) {
      this._TransportHandler.logoff();
      return;
    }
    addDebugFunctionCallLog("QuorvaController login");
    this.#forgetTaskListRequest();
    // It may be the host of another company, whose driver was logged in before.
    this.#quorvaHost = null;
    this._TransportHandler.login(quorvaHost, companyId, username, password);
  }

  logoff() {
    this.#transportStarted = false;
    addDebugFunctionCallLog("QuorvaController logoff");
    this._TransportHandler.logoff();
    this.cancelTimers(true);
    this.cancelAllSynchronizedAsyncActions(true);
  }

  /** Rejects with the server's own reason, or with an `EndedError` when there is no line to ask it. */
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

  /**
   * Queues a package once the user's data are loaded, and resolves with the typed answer. A package that is never
   * retried is dropped when the connection fails; its promise then stays open.
   */
  async send<T extends object>(
    requestPackage: object,
    reference: string | undefined,
    skipID: boolean,
    neverRetry: boolean,
    needsToBeAuthenticated: boolean,
    returnTypeConstructor?: RecordClass<T>,
    upfront?: boolean,
    setCancelCallback?: (cancel: () => void) => void,
  ): Promise<Received<T>> {
    const noAnswer = undefined as unknown as T;
    if (this.Session.InTutorialMode) return noAnswer;
    await this.Session.whenReady(this);
    if (this.Session.InTutorialMode) return noAnswer;
    return this._TransportHandler.requests.send({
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

  sendRequest<T extends object>(
    requestType: string,
    responseTypeConstructor: RecordClass<T>,
    upFront = false,
    params: readonly string[] = [],
    values: readonly unknown[] = [],
    withRetry = false,
    setCancelCallback?: (cancel: () => void) => void,
  ): Promise<Received<T>> {
    const parameters = Object.fromEntries(params.map((name, i) => [name, values[i]]));
    return this.send(
      { ...parameters, type: requestType },
      `request_${requestType}`,
      // The one answer without an id: only its type tells what it answers.
      responseTypeConstructor.name === "EoQVResponseDialNumbers",
      !withRetry,
      true,
      responseTypeConstructor,
      upFront,
      setCancelCallback,
    );
  }

  /** Tells the server that its package was processed; until then it sends it again after each login. */
  confirmServerPackage({ _QVPId: id }: Received) {
    if (id === undefined) return;
    this.#unawaited(this.send(EoQVResult.new(id, true), `confirm_${id}`, true, true, true));
  }

  async registerHardwareCode(hardwareCode: string, pushRegistrationToken: string, companyId: string) {
    const message = EoQVHardwareCode.new(hardwareCode, pushRegistrationToken, platformIDCode(), companyId);
    const result = await this.send(message, "hardwareCode", false, true, true, EoQVResult, true);
    if (result && !result.IsSuccessfull) {
      throw `Server reported error during sending of 'HardwareCode', msg: '${result.ErrorMessage}`;
    }
  }

  sendStorePositionNoFix(position: LegacyPosition) {
    this.#unawaited(this.send(legacyPositionMessage(position), "position", false, true, true));
  }

  async RequestTasks(): Promise<Received<EoQVResponseTasks>> {
    this.#taskListRequestPending = true;
    try {
      const type = messageClass<EoQVResponseTasks>("EoQVResponseTasks");
      const answer = await this.sendRequest("RequestTasks", type);
      if (answer) this.OnTasksChanged.triggerEvent(answer);
      return answer;
    } finally {
      this.#taskListRequestPending = false;
    }
  }

  async RequestPackageBalances(taskIds: readonly number[]): Promise<Message> {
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

  #dispatch(type: string, message: Message) {
    switch (type) {
      case "NotifyTasksChanged":
        this.confirmServerPackage(message);
        return this.#requestTasksSoon();
      case "ChatMessageSend":
        return this.OnChatMessageSend.triggerEvent(message);
      case "ChatMessageRead":
        return this.OnChatMessageRead.triggerEvent(message);
      case "NotifyTaskCompletionProcessed":
        return this.OnNotifyTaskCompletionProcessed.triggerEvent(
          (message as EoQVNotifyTaskCompletionProcessed).TaskId,
        );
      case "NotifyGoodsChanged":
        return this.OnNotifyGoodsChanged.triggerEvent(message as Received<EoQVNotifyGoodsChanged>);
      default:
        this.debugLogException(
          "CodeFramework",
          `Unknown message type received from Quorva: ${type}`,
          "dispatch",
        );
    }
  }

  #requestTasksSoon() {
    if (this.#taskListRequestPending) return;
    this.#taskListRequestPending = true;
    this.rescheduleTimer("RequestTasks", true, taskListDelayMs, () => this.#unawaited(this.RequestTasks()));
  }

  #forgetTaskListRequest() {
    this.cancelTimer("RequestTasks", true);
    this.#taskListRequestPending = false;
  }

  /** Nobody waits for these. A session that ends first rejects them, which is no failure. */
  #unawaited(sending: Promise<unknown>) {
    sending.catch((reason) => this.log(`Not sent: ${errorToString(reason)}`));
  }
}
