/*
 * Supplies the Czech words for incoming messages and the chat page. The English table is imported
 * as a type only, so loading Czech does not load English.
 */
import type { chatTexts as english } from "../english/chat";

/**
 * The label of the counter ends in a colon, so the number belongs behind it, as in "zbývá znaků:
 * 20".
 */
export const chatTexts: typeof english = {
  ChatPage: {
    OnNewMessageCaption: "Přijatá zpráva",
    OnNewMessageTitle: "Máte novou zprávu:",
    OnNewMessageRespond: "Odpovědět",
    OnNewMessageCancel: "OK",
    MessageFooterRead: "přečteno",
    MessageFooterSent: "odesláno",
    MessageFooterQueuedForSending: "zatím neodesláno",
    MessageFooterRefused: "nedoručeno, klepnutím odešlete znovu",
    MessageFooterUnconfirmed: "klepněte zde",
    ChatInputPlaceHolder: "Klepněte a pište",
    CharacterCounterLabel: "zbývá znaků:",
  },
  ContactsPage: {},
};
