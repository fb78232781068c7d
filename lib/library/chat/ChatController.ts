import type { EoQVResult } from "../../base/EoQVResult";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import type { QuorvaRetryableMsgDefinitionBase } from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import type { Message } from "../../base/sendQueue/messages";
import { isOfUser } from "../../base/sessionRows";
import { isoDateToUnixTimestamp } from "../../helpers/dates";
import { change } from "../../helpers/make";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { Received } from "../quorva/receivedMessages";
import type { HasUsers } from "../session/user/HasUsers";
import { EoChatMessage } from "./EoChatMessage";
import { EoChatState } from "./EoChatState";
import type { EoQVChatMessageRead } from "./EoQVChatMessageRead";
import type { EoQVChatMessageSend } from "./EoQVChatMessageSend";
import * as events from "./EventTypes";
import { QVMsgChatMessageSend } from "./QVMsgChatMessageSend";
import { surplusMessages } from "./surplusMessages";

const tutorialAnswerMs = 1500;
const takeAgainMs = 10_000;

type ChatSession = Session & HasQuorva & Pick<HasUsers, "User">;

/** Keeps the latest texts between the driver and the office, and carries each to the other side once. */
export class ChatController extends SessionMultipleCompanyBasedQVRetryable<EoChatMessage> {
  declare readonly Session: ChatSession;

  readonly OnNewChatMessage = new events.OnNewChatMessageEvent(this, this);
  readonly OnChatMessageSend = new events.OnChatMessageSendEvent(this, this);
  readonly OnChatMessageRefused = new events.OnChatMessageRefusedEvent(this, this);
  readonly OnChatMessageRead = new events.OnChatMessageReadEvent(this, this);
  readonly OnUnreadCountChanged = new events.OnUnreadCountChangedEvent(this, this);
  #announcedUnreadCount = 0;

  constructor(session: ChatSession) {
    super(EoChatState, session, EoChatMessage);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { OnSessionDataLoaded, Quorva } = this.Session;
    OnSessionDataLoaded.subscribeToEvent(this, () => this.#announceUnreadCount(false));
    Quorva.OnChatMessageSend.subscribeToEvent(this, this.#onMessageOfOffice);
    Quorva.OnChatMessageRead.subscribeToEvent(this, this.#onReadByOffice);
    this.OnItemSend.subscribeToEvent(this, this.#onItemSend);
  }

  override loadSessionData(): Promise<void> {
    return super.loadSessionData(undefined, [["MomentSent", "ASC"]]);
  }

  override async clearSession(): Promise<void> {
    await super.clearSession();
    this.#announcedUnreadCount = 0;
  }

  get HaveChatMessages(): boolean {
    return this.Count > 0;
  }

  /** How many texts of the office the driver has not read yet. */
  get UnreadCount(): number {
    return this.Items.filter((message) => message.Inbound && !message.IsRead).length;
  }

  // From the driver

  /** It is on its way when this returns; storing and sending go on by themselves. */
  sendNewChatMessage(text: string) {
    this.#requireSession();
    this.log(`User sends chat message: ${text}`);
    this.#makeRoom();
    const message = EoChatMessage.new({
      OperatorId: this.Session.User.CurrentUserOperatorId,
      Inbound: false,
      ChatMessage: text,
    });
    const sending = this.flagDirtyAndScheduleSending(message.RM_ChatMessageSend);
    this.inBackground(this.#tellAfter(sending, () => this.OnNewChatMessage.triggerEvent(message)));
    if (this.Session.InTutorialMode) this.#answerInTutorial(message);
  }

  /** For a text that the server has refused. */
  sendAgain(message: EoChatMessage) {
    this.inBackground(this.flagDirtyAndScheduleSending(message.RM_ChatMessageSend));
  }

  /** The driver has read a text of the office. */
  confirmAsRead(messageId: number) {
    this.#requireSession();
    this.log(`User has read chat message ${messageId}`);
    const message = this.#lookup(messageId);
    if (!message) throw new KVOError("Message is not found, use .MessageId property!");
    if (!message.Inbound || message.IsRead) return;
    message.IsRead = true;
    const sending = this.flagDirtyAndScheduleSending(message.RM_ChatMessageRead);
    this.inBackground(this.#tellAfter(sending, () => this.#announceRead(message)));
  }

  #requireSession() {
    if (!this.Session.Started) throw new KVOError("No user-session started");
  }

  #answerInTutorial(message: EoChatMessage) {
    const answer = () => this.#markSent(message);
    this.runAsyncInSession("Office gets message", "FlowLogic", LogLevel.Normal, answer, tutorialAnswerMs);
  }

  readonly #onItemSend = (sent: QuorvaRetryableMsgDefinitionBase) => {
    if (sent instanceof QVMsgChatMessageSend) this.#markSent(sent.Item);
  };

  override processSentItem(message: Message, dirtySequence: number, result: EoQVResult) {
    super.processSentItem(message, dirtySequence, result);
    const { Item } = message;
    if (Item instanceof EoChatMessage && Item.IsRefused) this.OnChatMessageRefused.triggerEvent(Item);
  }

  #markSent(message: EoChatMessage) {
    message.IsSent = true;
    this.OnChatMessageSend.triggerEvent(message);
  }

  // From the office

  readonly #onMessageOfOffice = (received: Received<EoQVChatMessageSend>) => {
    this.log("Office sends chat message", received);
    return this.#take(received, () => {
      const { User, CompanySettings } = this.Session;
      const { ChatMessage, MessageId, MomentSent } = received;
      const message = EoChatMessage.new({
        OperatorId: User.CurrentUserOperatorId,
        Inbound: true,
        ChatMessage,
      });
      const moment = isoDateToUnixTimestamp(MomentSent) || message.MomentSent;
      const owner = { CompanyId: CompanySettings.Item.Id, UserId: User.Item.Id };
      // A text without a number can't be told from an earlier one, so it gets a number of its own.
      const number = MessageId || message.MessageId;
      return this.addInBoundMessage(change(message, { ...owner, MessageId: number, MomentSent: moment }));
    });
  };

  readonly #onReadByOffice = (received: Received<EoQVChatMessageRead>) => {
    this.log(`Office has read chat message ${received.MessageId}`);
    return this.#take(received, async () => {
      await this.completeList();
      const message = this.#lookup(received.MessageId);
      if (!message) return;
      message.IsRead = true;
      await this.#tellAfter(this.storeItems([message]), () => this.#announceRead(message));
    });
  };

  /** Only what the device has stored is confirmed: the office sends all else again at the next login. */
  async #take(received: Received, store: () => Promise<void>): Promise<void> {
    const { State, Quorva } = this.Session;
    if (!(await this.sessionIsReady())) return;
    try {
      await store();
      if (!State.IsOver) Quorva.confirmServerPackage(received);
    } catch {
      // The store reports its failure. What it refuses stands in the list; without a list the message has to wait.
      if (this.lacksRows) this.#takeLater(store);
    }
  }

  /** The number of its package may mean another one by then. */
  #takeLater(store: () => Promise<void>) {
    const take = () => this.#take({}, store);
    this.runAsyncInSession("Taking it later", "FlowLogic", LogLevel.Normal, take, takeAgainMs);
  }

  /** Takes a text for any user of this device, once. Settles as the store answers. */
  async addInBoundMessage(message: EoChatMessage): Promise<void> {
    // A text that comes again would stand a second time beside rows that are not loaded.
    await this.completeList();
    if (!isOfUser(message, this.Session)) return this.#keepForOtherUser(message);
    const known = this.#lookup(message.MessageId);
    if (known) {
      // The device may not have had room for it the first time.
      if (this.unstored.has(known)) await this.storeItems([known]);
      return;
    }
    this.#makeRoom();
    this.Items.push(message);
    await this.#tellAfter(this.storeItems([message]), () => {
      this.#announceUnreadCount(false);
      this.OnNewChatMessage.triggerEvent(message);
    });
  }

  /** He finds it at his next login. */
  async #keepForOtherUser(message: EoChatMessage): Promise<void> {
    const { UserId, MessageId } = message;
    const stored = await this.Session.DataStore.loadCollection(EoChatMessage, [["UserId", "==", UserId]]);
    const known = [...stored, ...this.unstored.of(EoChatMessage)];
    if (known.some((other) => other.UserId === UserId && other.MessageId === MessageId)) return;
    await this.storeItems([message]);
  }

  // What both have in common

  /** The driver sees what has happened on a full device too; the answer is that of the store. */
  async #tellAfter(storing: Promise<void>, tell: () => void): Promise<void> {
    const { State } = this.Session;
    try {
      await storing;
    } finally {
      if (!State.IsOver) tell();
    }
  }

  #lookup(messageId: number): EoChatMessage | undefined {
    return this.Items.find((message) => message.MessageId === messageId);
  }

  /** For one more. */
  #makeRoom() {
    const surplus = surplusMessages(this.Items);
    if (!surplus.length) return;
    this.log(`Removing ${surplus.length} old chat messages`);
    this.replaceCollection(this.Items.filter((message) => !surplus.includes(message)));
    this.inBackground(this.deleteItems(surplus));
  }

  #announceRead(message: EoChatMessage) {
    this.#announceUnreadCount(true);
    this.OnChatMessageRead.triggerEvent(message);
  }

  /** Without an alert only a change is news. */
  #announceUnreadCount(skipAlert: boolean) {
    const count = this.UnreadCount;
    if (skipAlert && count === this.#announcedUnreadCount) return;
    this.#announcedUnreadCount = count;
    this.OnUnreadCountChanged.triggerEvent(count, skipAlert);
  }
}
