import { Delegate } from "../../base/events";
import type { EoChatMessage } from "./EoChatMessage";

/** A text was written here or has arrived. The device has stored it, unless it has no room. */
export class OnNewChatMessageEvent extends Delegate<[newMessage: EoChatMessage]> {}
/** The server has a text of the driver. */
export class OnChatMessageSendEvent extends Delegate<[chatMessage: EoChatMessage]> {}
/** The server doesn't take a text of the driver. */
export class OnChatMessageRefusedEvent extends Delegate<[chatMessage: EoChatMessage]> {}
/** The driver or the office has read a text of the other. */
export class OnChatMessageReadEvent extends Delegate<[chatMessage: EoChatMessage]> {}
/** The unread texts of the office were counted again. */
export class OnUnreadCountChangedEvent extends Delegate<
  [nrOfInboundUnreadChatMessages: number, skipAlert: boolean]
> {}
