import { ChatController } from "../library/chat/ChatController";
import type { HasChat } from "../library/chat/HasChat";
import { fakeTasksSession } from "./fakeTasksSession";

/** What the driver writes stands in `Items`; the office's texts come with `addInBoundMessage`. */
export function fakeChat(session = fakeTasksSession()) {
  return { Chat: new ChatController(session) } satisfies HasChat;
}
