import type { ChatController } from "./ChatController";

/** The texts between the driver and the office. */
export interface HasChat {
  readonly Chat: Pick<
    ChatController,
    | "addInBoundMessage"
    | "confirmAsRead"
    | "Count"
    | "HaveChatMessages"
    | "Items"
    | "OnChatMessageRead"
    | "OnChatMessageRefused"
    | "OnChatMessageSend"
    | "OnNewChatMessage"
    | "OnUnreadCountChanged"
    | "sendAgain"
    | "sendNewChatMessage"
    | "UnreadCount"
  >;
}
