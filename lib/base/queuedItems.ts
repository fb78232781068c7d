/** What a send queue must know about the entities in its lists. */
import type { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { KVOError } from "./KVOError";
import { QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";

type Message = QuorvaRetryableMsgDefinitionBase;

/** A class of messages, one of which each entity of a queue carries. */
export type MessageDefinition = abstract new (...args: never[]) => Message;

export function findItemMessageDefinition(
  entity: CompanyBasedQVRetryableEntity,
  messageType: Message | MessageDefinition,
): Message {
  const definition = typeof messageType === "function" ? messageType : messageType.constructor;
  const found = entity.QuorvaMessageTypes.find((message) => message.constructor === definition);
  if (!found) throw new KVOError("Could not find specified Quorva-message-definition on provided item");
  return found;
}

/** The message itself, or that class of message of each entity: an empty list flags nothing. */
export function messagesToFlag(
  messageType: Message | MessageDefinition,
  items?: readonly CompanyBasedQVRetryableEntity[],
): Message[] {
  if (typeof messageType === "object" && !(messageType instanceof QuorvaRetryableMsgDefinitionBase)) {
    throw new KVOError("messageType should be instance of QuorvaRetryableMsgDefinitionBase<EntityType>");
  }
  if (items) return items.map((item) => findItemMessageDefinition(item, messageType));
  return typeof messageType === "object" ? [messageType] : [];
}

/**
 * The content of a list after its rows were loaded again, while the session went on.
 * A record in memory is at least as new as its row and may be in transit, so it stays in place of the row.
 * What was added meanwhile or never reached the store stays too; what was delivered meanwhile doesn't come back.
 */
export function mergeLoaded<T extends CompanyBasedQVRetryableEntity>(
  rows: readonly T[],
  listedBefore: readonly T[],
  listedNow: readonly T[],
): T[] {
  const before = new Set(listedBefore);
  const now = new Set(listedNow);
  const inMemory = new Map(listedNow.map((item) => [item.InternalUniqueId, item]));
  const removed = new Set(listedBefore.filter((item) => !now.has(item)).map((item) => item.InternalUniqueId));
  const merged = new Set(
    rows
      .filter((row) => !removed.has(row.InternalUniqueId))
      .map((row) => inMemory.get(row.InternalUniqueId) ?? row),
  );
  for (const item of listedNow) if (!before.has(item) || item.HasUnsentChanges) merged.add(item);
  return [...merged];
}
