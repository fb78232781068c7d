/** What a send pass decides about the messages of queued records: which go out now, which wait, which are given up. */
import { stripTimePartOfUnixTimestamp } from "../helpers/dates";
import type { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import type { QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";

type Message = QuorvaRetryableMsgDefinitionBase;

const minute = 60_000;
/** For so long after an attempt the message may not have reached the link's own queue yet. */
const handingOver = 500;

/** Each decision, in the words in which the log gives it. */
export enum Decision {
  GivenUp = "Item is not send, should be purged -->",
  Clean = "Item is not send, item not dirty -->",
  InTransit = "Item is not send, Already in transit -->",
  LogoffPending = "Item WILL be send NOW because a logoff is pending -->",
  FirstAttempt = "Item WILL be send NOW because item has no prior send attempts -->",
  RetryDue = "Item WILL be send now, because it is time -->",
  TooEarly = "Item will NOT be send now, because it is NOT time to RETRY yet -->",
  RetriesExpired = "Item will be PURGED now, because RETRY period expirerd -->",
  BehindEarlier = "Item will NOT be send now because item has a earlier scheduled item with another messagetype that is not send ready yet-- > ",
}

export interface PassConditions {
  now: number;
  /** The message cannot go out in this pass and is only counted. */
  checkOnly: boolean;
  inTransit: boolean;
  logoffPending: boolean;
}

export function goesOut(decision: Decision): boolean {
  return (
    decision === Decision.FirstAttempt ||
    decision === Decision.RetryDue ||
    decision === Decision.LogoffPending
  );
}

/** Decides about one message. Unless it is only counted, its send statistics follow the decision. */
export function itemShouldBeSendNow(message: Message, conditions: PassConditions): Decision {
  const { now, checkOnly, inTransit, logoffPending } = conditions;
  if (message.Item.CanBePurged) return Decision.GivenUp;
  if (!message.IsDirty) return Decision.Clean;
  if (inTransit) return Decision.InTransit;
  if (checkOnly) return logoffPending ? Decision.LogoffPending : readiness(message, now);
  if (logoffPending) {
    message.IsHeldBack = false;
    return Decision.LogoffPending;
  }
  // The clock was set back since the last attempt: the delay begins anew, or it might last for years.
  message.LastSendAttempt = Math.min(message.LastSendAttempt, now);
  return keepStatistics(message, readiness(message, now), now);
}

/** An entity's messages in the order in which they have to arrive. */
export function messagesInOrder(entity: CompanyBasedQVRetryableEntity): Message[] {
  return [...entity.QuorvaMessageTypes].sort((a, b) => a.SetDirtyMoment - b.SetDirtyMoment);
}

function readiness(message: Message, now: number): Decision {
  if (!message.IsDirty) return Decision.Clean;
  if (waitsBehindEarlier(message, now)) return Decision.BehindEarlier;
  if (message.LastSendAttempt === 0) return Decision.FirstAttempt;
  const mayRetryAtOnce = message.NrOfSendAttempts < message.NrOfNonDelayedSendAttempts;
  const minutesWaited = (now - message.LastSendAttempt) / minute;
  return mayRetryAtOnce || minutesWaited > message.NrOfDelayMinutesAfterFailedSendAttempt
    ? Decision.RetryDue
    : Decision.TooEarly;
}

function waitsBehindEarlier(message: Message, now: number): boolean {
  const inOrder = messagesInOrder(message.Item);
  return inOrder
    .slice(0, inOrder.indexOf(message))
    .some((earlier) => earlier.IsHeldBack && !goesOut(readiness(earlier, now)));
}

function keepStatistics(message: Message, decision: Decision, now: number): Decision {
  if (goesOut(decision)) {
    message.IsHeldBack = false;
    updateSendStatistics(message, now);
    return decision;
  }
  if (decision === Decision.TooEarly && retriesExpired(message, now)) {
    message.Item.CanBePurged = true;
    message.IsHeldBack = false;
    return Decision.RetriesExpired;
  }
  message.IsHeldBack = now - message.LastSendAttempt > handingOver;
  return decision;
}

function updateSendStatistics(message: Message, now: number) {
  message.NrOfSendAttempts += 1;
  if (message.LastSendAttempt > 0) message.NrOfSendAttemptDays += daysPassed(message.LastSendAttempt, now);
  message.LastSendAttempt = now;
}

function retriesExpired(message: Message, now: number): boolean {
  const days = message.NrOfSendAttemptDays + daysPassed(message.LastSendAttempt, now);
  return (
    message.NrOfSendAttempts > message.MinimumNrOfSendAttemptBeforePurge &&
    days >= message.MinimumNrOfSendAttemptDaysBeforePurge
  );
}

/**
 * Between two attempts at most one day counts: a clock that jumps forward by months
 * must not make the queue give up the driver's work.
 */
function daysPassed(lastAttempt: number, now: number): number {
  return stripTimePartOfUnixTimestamp(now) > stripTimePartOfUnixTimestamp(lastAttempt) ? 1 : 0;
}

/** Marks a change that has to go out. Answers whether the message was clean until now. */
export function markDirty(message: Message, now: number): boolean {
  const wasClean = !message.IsDirty;
  if (wasClean) {
    // Later changes of an entity stand later, also after the clock was set back.
    const latest = Math.max(...message.Item.QuorvaMessageTypes.map((other) => other.SetDirtyMoment));
    message.SetDirtyMoment = Math.max(now, latest + 1);
  }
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
