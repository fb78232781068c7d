/** The list of the chat page. */
import { html } from "lit-html";
import { hourMs } from "../../../lib/helpers/dates";
import type { EoChatMessage } from "../../../lib/library/chat/EoChatMessage";
import { inOrder } from "../../../lib/library/chat/inOrder";
import { uiTxt } from "../../base/Translations";
import { keyedRows } from "../../helpers/keyedRows";

/** Both sides have done with them for an hour. The last two of the conversation always stay with the new ones. */
export function oldMessagesOf(messages: readonly EoChatMessage[], now = Date.now()): EoChatMessage[] {
  // The last two go by their place in the list, so two messages or fewer yield nothing old. A
  // message sent exactly an hour ago is still new, because the comparison is strict.
  return messages.slice(0, -2).filter(({ IsRead, MomentSent }) => IsRead && now - MomentSent > hourMs);
}

interface Reactions {
  confirm(message: EoChatMessage): void;
  sendAgain(message: EoChatMessage): void;
}

/**
 * Divides the messages by whether the set holds the very same object; a copy with an equal
 * MessageId would count as new. Both parts run from newest to oldest, and the old ones follow in a
 * block of their own.
 */
export function messageList(
  messages: readonly EoChatMessage[],
  old: ReadonlySet<EoChatMessage>,
  reactions: Reactions,
) {
  const newestFirst = inOrder(messages).reverse();
  const rows = (shown: EoChatMessage[]) =>
    keyedRows(
      shown,
      ({ MessageId }) => MessageId,
      (message) => row(message, reactions),
    );
  return html`
    ${rows(newestFirst.filter((message) => !old.has(message)))}
    <div class="oldchat">${rows(newestFirst.filter((message) => old.has(message)))}</div>`;
}

/** Line feeds of the text count, so there are none around it. */
function row(message: EoChatMessage, { confirm, sendAgain }: Reactions) {
  const { Inbound, IsRead, MessageId, ChatMessage } = message;
  const id = `chatmessage${MessageId}`;
  const footer = footerOf(message);
  // A message is a button only while a tap has something to do: confirm an unread one of the
  // office, or send a refused one of the driver again. Otherwise it is text that can be selected.
  if (Inbound && !IsRead) {
    return html`<button type="button" id=${id} class="chatIn" @tap=${() => confirm(message)}
      >${ChatMessage}<span class="chatF unAckMsg">${footer}</span></button>`;
  }
  if (message.IsRefused) {
    return html`<button type="button" id=${id} class="chatOut" @tap=${() => sendAgain(message)}
      >${ChatMessage}<span class="chatF unAckMsg">${footer}</span></button>`;
  }
  return html`<div id=${id} class="${Inbound ? "chatIn" : "chatOut"} selectable-text"
    >${ChatMessage}<span class="chatF quiet">${footer}</span></div>`;
}

function footerOf(message: EoChatMessage): string {
  return `${stateOf(message)} | ${uiTxt.formatDate(message.MomentSent)}`;
}

function stateOf({ Inbound, IsRefused, IsSent, IsRead }: EoChatMessage): string {
  const { ChatPage: texts } = uiTxt.Current.controllers;
  if (Inbound) return IsRead ? texts.MessageFooterRead : texts.MessageFooterUnconfirmed;
  // This comes before the question of IsSent, so a refused message that isn't marked as sent
  // doesn't read as queued.
  if (IsRefused) return texts.MessageFooterRefused;
  if (!IsSent) return texts.MessageFooterQueuedForSending;
  return IsRead ? texts.MessageFooterRead : texts.MessageFooterSent;
}
