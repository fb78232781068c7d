/*
 * Supplies the Dutch words for incoming messages and the chat page, with the English table serving
 * only as the type.
 */
import type { chatTexts as english } from "../english/chat";

/**
 * The footer of a refused message says that a tap sends it again. The one for an unconfirmed
 * message asks for a tap without promising that.
 */
export const chatTexts: typeof english = {
  ChatPage: {
    OnNewMessageCaption: "Bericht ontvangen",
    OnNewMessageTitle: "Je hebt een nieuw bericht ontvangen:",
    OnNewMessageRespond: "Antwoorden",
    OnNewMessageCancel: "OK",
    MessageFooterRead: "gelezen",
    MessageFooterSent: "verstuurd",
    MessageFooterQueuedForSending: "nog niet verstuurd",
    MessageFooterRefused: "niet bezorgd, tik om opnieuw te versturen",
    MessageFooterUnconfirmed: "tik hier",
    ChatInputPlaceHolder: "Tik hier om te typen",
    CharacterCounterLabel: "tekens over:",
  },
  ContactsPage: {},
};
