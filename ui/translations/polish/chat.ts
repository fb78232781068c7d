/*
 * Polish wording for receiving, answering and writing chat messages, held to the English keys by a
 * type-only import that leaves nothing at run time.
 */
import type { chatTexts as english } from "../english/chat";

/**
 * ContactsPage stays although empty, because the English type requires the key.
 */
export const chatTexts: typeof english = {
  ChatPage: {
    OnNewMessageCaption: "Odebrano wiadomość",
    OnNewMessageTitle: "Masz nową wiadomość:",
    OnNewMessageRespond: "Odpowiedz",
    OnNewMessageCancel: "OK",
    MessageFooterRead: "przeczytano",
    MessageFooterSent: "wysłano",
    MessageFooterQueuedForSending: "jeszcze nie wysłano",
    MessageFooterRefused: "nie dostarczono, dotknij, aby wysłać ponownie",
    MessageFooterUnconfirmed: "dotknij tutaj",
    ChatInputPlaceHolder: "Dotknij, aby pisać",
    CharacterCounterLabel: "pozostało znaków:",
  },
  ContactsPage: {},
};
