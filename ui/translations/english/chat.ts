/** Messages to and from the office, and whom to call. */
export const chatTexts = {
  ChatPage: {
    OnNewMessageCaption: "Message received",
    OnNewMessageTitle: "You received a new message:",
    OnNewMessageRespond: "Respond",
    OnNewMessageCancel: "OK",
    MessageFooterRead: "read",
    MessageFooterSent: "sent",
    MessageFooterQueuedForSending: "not yet sent",
    MessageFooterRefused: "not delivered, tap to send again",
    MessageFooterUnconfirmed: "tap here",
    ChatInputPlaceHolder: "Tap here to type",
    CharacterCounterLabel: "characters left:",
  },
  ContactsPage: {},
};
