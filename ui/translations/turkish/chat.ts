/*
 * Turkish wording for chat: the new-message dialog, the status of sent messages and the input box.
 */
import type { chatTexts as english } from "../english/chat";

/**
 * The empty ContactsPage gives its class an object in textTable rather than undefined.
 */
export const chatTexts: typeof english = {
  ChatPage: {
    OnNewMessageCaption: "Mesaj alındı",
    OnNewMessageTitle: "Yeni bir mesajınız var:",
    OnNewMessageRespond: "Yanıtla",
    OnNewMessageCancel: "Tamam",
    MessageFooterRead: "okundu",
    MessageFooterSent: "gönderildi",
    MessageFooterQueuedForSending: "henüz gönderilmedi",
    MessageFooterRefused: "iletilmedi, yeniden göndermek için dokunun",
    MessageFooterUnconfirmed: "buraya dokunun",
    ChatInputPlaceHolder: "Yazmak için dokunun",
    CharacterCounterLabel: "kalan karakter:",
  },
  ContactsPage: {},
};
