/** Finding the messages of queued records, and flagging them. */
import type { CompanyBasedQVRetryableEntity } from "../CompanyBasedQVRetryableEntity";
import { KVOError } from "../KVOError";
import { QuorvaRetryableMsgDefinitionBase } from "../QuorvaRetryableMsgDefinitionBase";

export type Item = CompanyBasedQVRetryableEntity;
export type Message = QuorvaRetryableMsgDefinitionBase;

/** A class of messages, one of which each entity of a queue carries. */
export type MessageDefinition = abstract new (...args: never[]) => Message;

export function findItemMessageDefinition(entity: Item, messageType: Message | MessageDefinition): Message {
  const definition = typeof messageType === "function" ? messageType : messageType.constructor;
  const found = entity.QuorvaMessageTypes.find((message) => message.constructor === definition);
  if (!found) throw new KVOError("Could not find specified Quorva-message-definition on provided item");
  return found;
}

/** The message itself, or that class of message of each entity: an empty list flags nothing. */
export function messagesToFlag(messageType: Message | MessageDefinition, items?: readonly Item[]): Message[] {
  if (typeof messageType === "object" && !(messageType instanceof QuorvaRetryableMsgDefinitionBase)) {
    throw new KVOError("messageType should be instance of QuorvaRetryableMsgDefinitionBase<EntityType>");
  }
  if (items) return items.map((item) => findItemMessageDefinition(item, messageType));
  return typeof messageType === "object" ? [messageType] : [];
}

/** All messages of the entities in the order in which they became dirty, the clean ones first. */
export function messagesInOrder(items: readonly Item[]): Message[] {
  return items
    .flatMap((item) => item.QuorvaMessageTypes)
    .sort((one, other) => one.SetDirtyMoment - other.SetDirtyMoment);
}

/** Marks a change that has to go out. Answers whether the message was clean until now. */
export function markDirty(message: Message, moment: number): boolean {
  const wasClean = !message.IsDirty;
  if (wasClean) message.SetDirtyMoment = moment;
  message.IsDirty = true;
  message.DirtySequence += 1;
  forgetAttempts(message);
  return wasClean;
}

/** Takes the answer to the message sent with that sequence. Answers whether nothing is left to send. */
export function markDelivered(message: Message, dirtySequence: number): boolean {
  message.IsDirty = message.DirtySequence !== dirtySequence;
  if (message.IsDirty) return false;
  message.SetDirtyMoment = 0;
  message.IsHeldBack = false;
  forgetAttempts(message);
  return true;
}

function forgetAttempts(message: Message) {
  message.NrOfSendAttemptDays = 0;
  message.NrOfSendAttempts = 0;
  message.LastSendAttempt = 0;
}
