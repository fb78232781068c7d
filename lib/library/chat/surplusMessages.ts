import type { EoChatMessage } from "./EoChatMessage";

const maxMessages = 100;

/** Which of them have to go before one more comes: the oldest, but none with news that the office has yet to get. */
export function surplusMessages(messages: readonly EoChatMessage[]): EoChatMessage[] {
  const count = Math.max(0, messages.length + 1 - maxMessages);
  return messages.filter((message) => !message.HasUnsentChanges).slice(0, count);
}
