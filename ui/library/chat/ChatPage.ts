import { html } from "lit-html";
import { LogLevel } from "../../../lib/base/ILogging";
import type { EoChatMessage } from "../../../lib/library/chat/EoChatMessage";
import { inOrder } from "../../../lib/library/chat/inOrder";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { onKeyBoardEnterInput } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationDef } from "../notification/NotificationDef";
import { messageList, oldMessagesOf } from "./chatView";

/** What a driver has left unanswered longer ago he finds on the page, to which each of these leads. */
const maxAskedAgain = 5;
/** Up to here the driver still sees the top of the list, in pixels. */
const nearTop = 150;

const isUnread = ({ Inbound, IsRead }: EoChatMessage) => Inbound && !IsRead;

/** The driver's conversation with the office, the newest message on top. */
export class ChatPage extends UIPageBase<"ChatPage"> {
  /** They have a place of their own, which changes only at the next login: nothing moves under a finger. */
  #old: ReadonlySet<EoChatMessage> = new Set();
  /** Messages that wait in dialogs. */
  #dialogs: NotificationDef[] = [];

  override async initialize(): Promise<void> {
    const { Chat, OnSessionDataLoaded, OnStopped } = this.Session;
    OnStopped.subscribeToEvent(this, () => this.#clear());
    OnSessionDataLoaded.subscribeToEvent(this, () => this.#begin());
    Chat.OnNewChatMessage.subscribeToEvent(this, (message) => this.#onNewChatMessage(message));
    const changes = [Chat.OnChatMessageSend, Chat.OnChatMessageRefused, Chat.OnChatMessageRead];
    this.onAny(changes, () => this.redraw());
    this.#followInput();
    await super.initialize();
  }

  #followInput() {
    $("#chatInput")
      .on("input", () => this.#countCharacters())
      .on("focus", () => this.#scrollToTop());
    onKeyBoardEnterInput($("#chatInput"), true, () => this.#send());
    $("#btnSendChatMsg")
      // The field keeps the focus, and the phone its keyboard.
      .on("mousedown", (event) => event.preventDefault())
      .on("vtap", () => this.#send());
    $("#newChatMessageScrollUp").on("vtap", () => this.#scrollToTop());
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange) || !this.Session.CompanySettings.Item.ChatEnabled) return false;
    this.#input.placeholder = this.Txt.ChatInputPlaceHolder;
    this.#countCharacters();
    this.#showMessages();
    // A field takes the focus only once its page shows.
    const begin = () => this.#goOnWriting();
    if (onPageChange) this.runAsync("Letting the driver write", "FlowLogic", LogLevel.Insane, begin);
    return true;
  }

  #begin() {
    const { Items } = this.Session.Chat;
    this.#old = new Set(oldMessagesOf(Items));
    this.redraw();
    $("#chatNew").show();
    // Their dialogs ended with the app or his session.
    for (const message of inOrder(Items).filter(isUnread).slice(-maxAskedAgain)) this.#askWhatToDo(message);
  }

  /** What a driver was about to write must not be sent by the next one. */
  #clear() {
    this.#input.value = "";
    this.#countCharacters();
    this.#showMessages();
    $("#chatNew").hide();
  }

  #showMessages() {
    const { Chat } = this.Session;
    const reactions = {
      confirm: (message: EoChatMessage) => this.#confirm(message),
      sendAgain: (message: EoChatMessage) => {
        Chat.sendAgain(message);
        this.redraw();
      },
    };
    $("#chatMessagesContainer").render(messageList(Chat.Items, this.#old, reactions));
  }

  /** Of very many messages the oldest are dropped, also while a dialog shows them. */
  #confirm(message: EoChatMessage) {
    const { Chat } = this.Session;
    if (Chat.Items.includes(message)) Chat.confirmAsRead(message.MessageId);
  }

  // What the driver writes

  get #input(): HTMLInputElement {
    return $("#chatInput").all[0] as HTMLInputElement;
  }

  #send() {
    const text = this.#input.value.trim();
    if (text) {
      this.#confirmAll();
      this.Session.Chat.sendNewChatMessage(text);
    }
    this.#input.value = "";
    this.#countCharacters();
    this.#goOnWriting();
  }

  /** Whoever writes back has read what the office wrote, though he has tapped none of it. */
  #confirmAll() {
    for (const message of this.Session.Chat.Items) if (isUnread(message)) this.#confirm(message);
  }

  #countCharacters() {
    const { maxLength, value } = this.#input;
    $("#chatCharactersLeft").text(String(maxLength - value.trim().length));
  }

  #goOnWriting() {
    this.#input.focus();
    this.#scrollToTop();
  }

  // What the office writes

  #onNewChatMessage(message: EoChatMessage) {
    const isInView = this.#list.scrollTop < nearTop;
    this.redraw();
    if (message.Inbound) this.#announce(message, isInView);
    if (this.Session.InTutorialMode) kvoUILib.Menu.flashDemoModeLightGreenStatusIcon(3);
  }

  #announce(message: EoChatMessage, isInView: boolean) {
    kvoUILib.Sound.playNotification();
    if (!this.Showing || kvoUILib.ApplicationPaused) this.#askWhatToDo(message);
    else if (isInView) this.#scrollToTop();
    else $("#newChatMessageScrollUp").toggleClass("visible", true);
  }

  /** It counts as read once he has answered. */
  #askWhatToDo(message: EoChatMessage) {
    // Whoever scans goods must not be disturbed when he returns to the app.
    if (kvoUILib.ApplicationPaused && kvoUILib.CurrentPage === "colli") return;
    const { OnNewMessageCaption, OnNewMessageTitle, OnNewMessageCancel, OnNewMessageRespond } = this.Txt;
    const dialog = kvoUILib.Notifications.askForConfirmation({
      headerTitle: OnNewMessageCaption,
      title: OnNewMessageTitle,
      content: html`<span class="h1">${message.ChatMessage}</span>`,
      cancelCaption: OnNewMessageCancel,
      OKCaption: OnNewMessageRespond,
    })
      .cancelled(() => this.#confirm(message))
      .confirmed(() => {
        this.#confirm(message);
        this.#respond();
      });
    this.#dialogs = [...this.#dialogs.filter(({ isOpen }) => isOpen), dialog];
  }

  /** Here he sees all messages, those of the other dialogs too. */
  #respond() {
    for (const dialog of this.#dialogs) dialog.cancel();
    kvoUILib.CurrentPage = "chat";
    this.#scrollToTop();
  }

  get #list(): HTMLElement {
    return $("#chatMessages").all[0] as HTMLElement;
  }

  #scrollToTop() {
    this.#list.scrollTop = 0;
    $("#newChatMessageScrollUp").toggleClass("visible", false);
  }
}
