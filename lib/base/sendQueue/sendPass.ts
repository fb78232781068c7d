/** What a send pass decides about the messages of queued records: which go out now, which wait, which are given up. */
import { stripTimePartOfUnixTimestamp } from "../../helpers/dates";
import type { Item, Message } from "./messages";

const minute = 60_000;
/** For so long after an attempt the message may not have reached the link's own queue yet. */
const handingOver = 500;
/**
 * So many attempts may have been lost with their lines. Then a message waits for a while: if a line holds until it goes
 * out, and ends with it, that is the message's own failure.
 */
const attemptsThatBlameTheLine = 5;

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

interface PassConditions {
  now: number;
  /** The message cannot go out in this pass and is only counted. */
  checkOnly: boolean;
  inTransit: boolean;
  logoffPending: boolean;
  /** It went out over earlier connections, if at all, and was lost with them. Nor has it had to wait on this one. */
  isNewToLine: boolean;
  /** An earlier message has to arrive first. */
  isHeldUp: boolean;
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
  const decision = decide(message, conditions);
  const isSettled = [Decision.GivenUp, Decision.Clean, Decision.InTransit].includes(decision);
  return conditions.checkOnly || isSettled ? decision : keepStatistics(message, decision, conditions);
}

function decide(message: Message, conditions: PassConditions): Decision {
  const { now, inTransit, logoffPending, isNewToLine, isHeldUp } = conditions;
  if (message.Item.CanBePurged) return Decision.GivenUp;
  if (!message.IsDirty) return Decision.Clean;
  if (inTransit) return Decision.InTransit;
  if (isHeldUp) return Decision.BehindEarlier;
  if (logoffPending) return Decision.LogoffPending;
  if (message.LastSendAttempt === 0) return Decision.FirstAttempt;
  const attemptsAtOnce = isNewToLine ? attemptsThatBlameTheLine : message.NrOfNonDelayedSendAttempts;
  const mayRetryAtOnce = message.NrOfSendAttempts < attemptsAtOnce;
  const minutesWaited = (now - message.LastSendAttempt) / minute;
  return mayRetryAtOnce || minutesWaited > message.NrOfDelayMinutesAfterFailedSendAttempt
    ? Decision.RetryDue
    : Decision.TooEarly;
}

function keepStatistics(message: Message, decision: Decision, conditions: PassConditions): Decision {
  const { now, isNewToLine } = conditions;
  // The clock was set back since the last attempt: the delay begins anew, or it might last for years.
  message.LastSendAttempt = Math.min(message.LastSendAttempt, now);
  if (goesOut(decision)) {
    message.IsHeldBack = false;
    // During a logoff no delay counts, so its attempts say nothing.
    if (decision !== Decision.LogoffPending) updateSendStatistics(message, now, isNewToLine);
    return decision;
  }
  if (decision === Decision.TooEarly && retriesExpired(message, now)) {
    message.Item.CanBePurged = true;
    message.IsHeldBack = false;
    return Decision.RetriesExpired;
  }
  // Who only waits for an earlier message has not failed.
  message.IsHeldBack = decision === Decision.TooEarly && now - message.LastSendAttempt > handingOver;
  return decision;
}

function updateSendStatistics(message: Message, now: number, isNewToLine: boolean) {
  // However many short connections follow each other, they make no failure of the message.
  if (!isNewToLine || message.NrOfSendAttempts < attemptsThatBlameTheLine) message.NrOfSendAttempts += 1;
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

/**
 * The messages that came before another one in a pass, and whether it has to wait for them:
 *
 * - What is about the same thing (`Subject`) never overtakes, or the server would take the older news for the newer.
 *   It waits until the earlier message is delivered or, after weeks, given up.
 * - In a group that keeps its order (`KeepsOrder`), each waits while an earlier one waits for its next attempt. One that
 *   has failed several times by itself no longer holds up those about other things, or it would stop them all.
 * - The messages of one record keep their order once one of them has to wait.
 *
 * Nobody waits for a colleague's messages.
 */
export class EarlierMessages {
  readonly #subjects = new Set<string>();
  readonly #groups = new Set<string>();
  readonly #items = new Set<Item>();

  holdUp(message: Message): boolean {
    return (
      this.#items.has(message.Item) ||
      (message.KeepsOrder && this.#groups.has(groupOf(message))) ||
      (message.Subject !== undefined && this.#subjects.has(subjectOf(message)))
    );
  }

  add(message: Message, decision: Decision) {
    if (!message.IsDirty || message.Item.CanBePurged) return;
    if (message.Subject !== undefined) this.#subjects.add(subjectOf(message));
    const isWaiting = decision === Decision.TooEarly && message.NrOfSendAttempts <= attemptsThatBlameTheLine;
    // Those on the line arrive in their order.
    const isOnlyOne = decision === Decision.InTransit && message.SendBatchSize === 1;
    if (message.KeepsOrder && (isWaiting || isOnlyOne)) this.#groups.add(groupOf(message));
    const isDelayed =
      decision === Decision.BehindEarlier || (decision === Decision.TooEarly && message.IsHeldBack);
    if (isDelayed) this.#items.add(message.Item);
  }
}

const groupOf = ({ Item, DirtyObjectsInfoKey }: Message) => `${Item.UserId} ${DirtyObjectsInfoKey}`;
const subjectOf = (message: Message) => `${groupOf(message)} ${message.Subject}`;
