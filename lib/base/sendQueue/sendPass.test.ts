/*
 * Checks the decision whether a message goes out now, apart from any queue, link or timer.
 * `changed` makes a dirty message with chosen statistics, and `pass` asks for the decision at a
 * moment given as a number, so no clock has to be faked. A decision may write to the message, so
 * later calls in a test build on earlier ones. The flagging functions are covered too, as they set
 * the sequence, the moment and the statistics that the decision relies on.
 */
import { expect, test } from "vitest";
import { field } from "../../helpers/fieldRegistry";
import { CompanyBasedQVRetryableEntity } from "../CompanyBasedQVRetryableEntity";
import { QuorvaRetryableMsgDefinitionBase } from "../QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "../Session";
import { markDelivered, markDirty, messagesInOrder } from "./messages";
import { Decision, EarlierMessages, itemShouldBeSendNow } from "./sendPass";

class QVMsgFirst extends QuorvaRetryableMsgDefinitionBase {
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ChatMessageRead";
  }
}
class QVMsgSecond extends QuorvaRetryableMsgDefinitionBase {
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ChatMessageSend";
  }
}
/**
 * Carries two messages, so that one can wait behind the other of the same record.
 */
class EoVisit extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_First = new QVMsgFirst(this);
  @field() readonly RM_Second = new QVMsgSecond(this);
}

const noon = new Date(2024, 5, 12, 12).getTime();
const minutes = 60_000;
const days = 24 * 60 * minutes;

function changed(statistics: Partial<QuorvaRetryableMsgDefinitionBase> = {}, moment = noon) {
  const visit = new EoVisit();
  markDirty(visit.RM_First, moment);
  // Only after `markDirty`, which sets the attempts back to 0 and would wipe out the statistics.
  return Object.assign(visit.RM_First, statistics);
}

function pass(message: QuorvaRetryableMsgDefinitionBase, now: number, conditions = {}) {
  // `isNewToLine` is false, so the waiting times apply as on a connection that already knows the
  // message.
  const usual = { checkOnly: false, inTransit: false, logoffPending: false, isNewToLine: false };
  return itemShouldBeSendNow(message, { now, ...usual, isHeldUp: false, ...conditions });
}

test.each([
  [1, 0.3],
  [2, 0.6],
  [13, 3.9],
  [14, 4],
  [500, 4],
])("after %i attempts without an answer the next one waits more than %f minutes", (attempts, wait) => {
  const message = changed({ NrOfSendAttempts: attempts, LastSendAttempt: noon });
  // The wait grows by 0.3 minutes with each attempt up to 4: 13 give 3.9, while 14 would give 4.2
  // and are cut off. At exactly that moment it is still too early; a millisecond later the retry
  // is due and counted.
  expect(pass(message, noon + wait * minutes)).toBe(Decision.TooEarly);
  expect(message.IsHeldBack).toBe(true);
  expect(pass(message, noon + wait * minutes + 1)).toBe(Decision.RetryDue);
  expect(message).toMatchObject({ IsHeldBack: false, NrOfSendAttempts: attempts + 1 });
});

test("a message just handed to the link is neither sent twice nor held back", () => {
  const message = changed();
  expect(pass(message, noon)).toBe(Decision.FirstAttempt);
  // The first call has noted its attempt at noon, and that alone stops the second one.
  expect(pass(message, noon + 500)).toBe(Decision.TooEarly);
  expect(message.IsHeldBack).toBe(false);
});

test.each([
  ["577 attempts over 14 days", 577, 14, Decision.RetriesExpired],
  ["576 attempts over 20 days", 576, 20, Decision.TooEarly],
  ["577 attempts over 13 days", 577, 13, Decision.TooEarly],
])(
  "a message is given up only after more than 576 attempts on at least 14 days: %s",
  (_, NrOfSendAttempts, NrOfSendAttemptDays, decision) => {
    const message = changed({ NrOfSendAttempts, NrOfSendAttemptDays, LastSendAttempt: noon });
    // One minute is within the 4 that so many attempts have to wait, so a message that isn't given
    // up is too early.
    expect(pass(message, noon + minutes)).toBe(decision);
    // SendQueue removes such an item from its records at the end of the pass.
    expect(message.Item.CanBePurged).toBe(decision === Decision.RetriesExpired);
  },
);

test("a clock that was set back delays a message by one waiting time, not until the old time comes again", () => {
  const message = changed({ NrOfSendAttempts: 14, LastSendAttempt: noon + 365 * days });
  expect(pass(message, noon)).toBe(Decision.TooEarly);
  // Five minutes exceed the longest wait counted from the pass at noon, though the noted attempt
  // lay a year ahead.
  expect(pass(message, noon + 5 * minutes)).toBe(Decision.RetryDue);
});

test("a clock that jumps forward by a year doesn't make the queue give up", () => {
  const message = changed({ NrOfSendAttempts: 600, NrOfSendAttemptDays: 2, LastSendAttempt: noon });
  expect(pass(message, noon + 365 * days)).toBe(Decision.RetryDue);
  expect(pass(message, noon + 365 * days + minutes)).toBe(Decision.TooEarly);
  // The jump counts as one more day of attempts, from 2 to 3, not as 365. So 600 attempts still
  // don't suffice to give up.
  expect(message.NrOfSendAttemptDays).toBe(3);
});

test("a later change of the same record waits behind one that is held back", () => {
  const first = changed({ NrOfSendAttempts: 5, LastSendAttempt: noon, IsHeldBack: true });
  markDirty((first.Item as EoVisit).RM_Second, noon + 1);
  const wholePass = (now: number) => {
    // New for each pass: what was held up in the last one may go in this one.
    const earlier = new EarlierMessages();
    return messagesInOrder([first.Item]).map((message) => {
      const decision = pass(message, now, { isHeldUp: earlier.holdUp(message) });
      earlier.add(message, decision);
      return decision;
    });
  };
  // Five attempts mean a wait of 1.5 minutes. After one minute the first message blocks the
  // second; after two both go out in the same pass, the older one first.
  expect(wholePass(noon + minutes)).toEqual([Decision.TooEarly, Decision.BehindEarlier]);
  expect(wholePass(noon + 2 * minutes)).toEqual([Decision.RetryDue, Decision.FirstAttempt]);
});

test("a pending logoff waits for no delay, and a pass that only counts changes nothing", () => {
  const message = changed({ NrOfSendAttempts: 14, LastSendAttempt: noon, IsHeldBack: true });
  const before = message.toJSON();
  expect(pass(message, noon + minutes, { checkOnly: true })).toBe(Decision.TooEarly);
  // Comparing the whole JSON shows that counting touches neither the attempts nor the held back
  // flag.
  expect(message.toJSON()).toBe(before);
  expect(pass(message, noon + minutes, { logoffPending: true })).toBe(Decision.LogoffPending);
  // Even a logoff doesn't repeat what still waits for its answer.
  expect(pass(message, noon + minutes, { logoffPending: true, inTransit: true })).toBe(Decision.InTransit);
});

test("the answer to an older message leaves a newer change to be sent", () => {
  const message = changed({ LastSendAttempt: noon, NrOfSendAttempts: 3 });
  const sent = message.DirtySequence;
  expect(markDirty(message, noon + minutes)).toBe(false);
  // The moment of the first change stays, so the message keeps its place in the order, while the
  // attempts start anew for the new content.
  expect(message).toMatchObject({ SetDirtyMoment: noon, LastSendAttempt: 0, NrOfSendAttempts: 0 });
  // The second change has raised the sequence to `sent + 1`, so the answer to `sent` must not
  // clear the flag, or that change would never go out.
  expect(markDelivered(message, sent)).toBe(false);
  expect(markDelivered(message, sent + 1)).toBe(true);
  expect(message).toMatchObject({ IsDirty: false, SetDirtyMoment: 0 });
});
