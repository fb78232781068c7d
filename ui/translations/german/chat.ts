/*
 * Gives the German wording for messages to and from the office, with the English texts serving
 * only as the type.
 */
import type { chatTexts as english } from "../english/chat";

/**
 * „OK“ may equal the English because languages.test.ts lists it as said everywhere; another text
 * left in English would fail there unless it is listed too.
 */
export const chatTexts: typeof english = {
  ChatPage: {
    OnNewMessageCaption: "Nachricht erhalten",
    OnNewMessageTitle: "Sie haben eine neue Nachricht erhalten:",
    OnNewMessageRespond: "Antworten",
    OnNewMessageCancel: "OK",
    MessageFooterRead: "gelesen",
    MessageFooterSent: "gesendet",
    MessageFooterQueuedForSending: "noch nicht gesendet",
    MessageFooterRefused: "nicht zugestellt, tippen zum erneuten Senden",
    MessageFooterUnconfirmed: "hier tippen",
    ChatInputPlaceHolder: "Zum Schreiben hier tippen",
    CharacterCounterLabel: "Zeichen übrig:",
  },
  ContactsPage: {},
};
