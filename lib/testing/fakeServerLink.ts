import { EoQVResult } from "../base/EoQVResult";
import { EndedError } from "../base/KVOError";
import { QuorvaMsgEntityBase } from "../base/QuorvaMsgEntityBase";
import * as events from "../library/quorva/EventTypes";
import type { HasQuorva } from "../library/quorva/HasQuorva";

type FakedLink = HasQuorva["Quorva"];
type Answer = QuorvaMsgEntityBase | undefined;

/** The link to a server that answers what the test says. Raise its events for what the office says by itself. */
export class FakeServerLink implements FakedLink {
  IsAuthenticated = true;
  LastServerRXTimestamp: number | undefined;
  PicturesSendingInProgress = false;
  readonly OnAuthenticated = new events.OnAuthenticatedEvent(this);
  readonly OnAuthenticationFailure = new events.OnAuthenticationFailureEvent(this);
  readonly OnConnectionFailure = new events.OnConnectionFailureEvent(this);
  readonly OnConnectionInfo = new events.OnConnectionInfoEvent(this);
  readonly OnRawSend = new events.OnRawSendEvent(this);
  readonly OnRawReceive = new events.OnRawReceiveEvent(this);
  readonly OnPing = new events.OnPingEvent(this);
  readonly OnCurrentQVLoad = new events.OnCurrentQVLoadEvent(this);
  readonly OnTasksChanged = new events.OnNewTasksEvent(this);
  readonly OnPackageBalancesChanged = new events.OnNewPackageBalancesEvent(this);
  readonly OnChatMessageSend = new events.OnChatMessageSend(this);
  readonly OnChatMessageRead = new events.OnChatMessageRead(this);
  readonly OnNotifyTaskCompletionProcessed = new events.OnNotifyTaskCompletionProcessed(this);
  readonly OnNotifyGoodsChanged = new events.OnNotifyGoodsChanged(this);

  /** Messages and requests, oldest first. */
  readonly sent: { message: QuorvaMsgEntityBase; reference?: string }[] = [];
  /** The server's packages that the app has processed. */
  readonly confirmed: object[] = [];
  /** When the app asked for the task list; the answer is an event. */
  readonly taskRequests: number[] = [];
  /** For which tasks it asked for package balances; the answer is an event. */
  readonly balanceRequests: (readonly number[])[] = [];
  readonly #underWay = new Map<object, { reference: string; drop: (reason: EndedError) => void }>();

  /** Replace it to answer otherwise; a promise that never settles is a lost answer. */
  answer: (message: QuorvaMsgEntityBase) => Answer | Promise<Answer> = () => EoQVResult.new(1, true);

  get IsConnected() {
    return this.IsAuthenticated;
  }

  isQueuedForTransmission(reference: string) {
    return [...this.#underWay.values()].some((request) => request.reference === reference);
  }

  haveQueuedTransmissions() {
    return this.#underWay.size > 0;
  }

  send<T extends object>(requestPackage: object, reference = ""): Promise<T> {
    const message = requestPackage as QuorvaMsgEntityBase;
    this.sent.push({ message, reference });
    return this.#answered(message, reference);
  }

  sendRequest<T extends object>(
    type: string,
    _answerType?: unknown,
    _upFront = false,
    names: readonly string[] = [],
    values: readonly unknown[] = [],
  ): Promise<T> {
    const parameters = Object.fromEntries(names.map((name, i) => [name, values[i]]));
    const message = Object.assign(new QuorvaMsgEntityBase(), parameters, { type });
    this.sent.push({ message });
    return this.#answered(message, `request_${type}`);
  }

  async #answered<T>(message: QuorvaMsgEntityBase, reference: string): Promise<T> {
    const dropped = new Promise<never>((_, drop) => this.#underWay.set(message, { reference, drop }));
    try {
      return (await Promise.race([this.answer(message), dropped])) as T;
    } finally {
      this.#underWay.delete(message);
    }
  }

  confirmServerPackage(message: object) {
    this.confirmed.push(message);
  }

  async RequestTasks() {
    this.taskRequests.push(Date.now());
    return undefined as never;
  }

  async RequestPackageBalances(taskIds: readonly number[]) {
    this.balanceRequests.push(taskIds);
    return undefined as never;
  }

  async registerHardwareCode() {}
  async sendPictures() {}
  sendStorePositionNoFix() {}

  /** Drops what is under way, as the link does when its connection is lost. */
  disconnect() {
    this.IsAuthenticated = false;
    for (const { drop } of this.#underWay.values()) drop(new EndedError("The connection"));
    this.#underWay.clear();
    this.OnConnectionFailure.triggerEvent(false, "connection lost", false);
  }

  authenticate() {
    this.IsAuthenticated = true;
    this.OnAuthenticated.triggerEvent("Websocket");
  }
}
