/*
 * Romanian wording for incoming messages, the status of a sent message and the input box.
 */
import type { chatTexts as english } from "../english/chat";

/**
 * MessageFooterRefused has to keep both halves: the message wasn't delivered, and a tap sends it
 * again. ContactsPage is empty yet required.
 */
export const chatTexts: typeof english = {
  ChatPage: {
    OnNewMessageCaption: "Mesaj primit",
    OnNewMessageTitle: "Ați primit un mesaj nou:",
    OnNewMessageRespond: "Răspundeți",
    OnNewMessageCancel: "OK",
    MessageFooterRead: "citit",
    MessageFooterSent: "trimis",
    MessageFooterQueuedForSending: "netrimis încă",
    MessageFooterRefused: "nelivrat, apăsați pentru a retrimite",
    MessageFooterUnconfirmed: "apăsați aici",
    ChatInputPlaceHolder: "Apăsați aici și scrieți",
    CharacterCounterLabel: "caractere rămase:",
  },
  ContactsPage: {},
};
