/*
 * Pins down how events treat their subscribers: order, changes during a trigger, failures, logging
 * and the end of subscriptions. Plain delegates run everyone within the trigger call, so their
 * results are checked right after it, while PromiseDelegate has to be awaited. Log lines are
 * compared whole, which makes their wording and order part of what is tested.
 */
import { expect, test, vi } from "vitest";
import { Delegate, firstOf, NotificationDelegate, onAny, PromiseDelegate } from "./events";
import type { Logger } from "./ILogging";

class OnMovedEvent extends Delegate<[to: string]> {}

function recorder() {
  // Texts, objects and exceptions share one list, so their order among each other is checked too.
  const lines: string[] = [];
  const logger: Logger = {
    debugLogText: (_type, _level, text) => lines.push(text),
    debugLogObject: (_type, _level, obj) => lines.push(JSON.stringify(obj)),
    debugLogException: (_type, error, location) => lines.push(`${error} ${location}`),
  };
  return { lines, logger };
}

test("a callback subscribed again runs once, after the others", () => {
  const event = new OnMovedEvent("truck");
  const calls: string[] = [];
  const a = (to: string) => void calls.push(`a ${to}`);
  event.subscribeToEvent(null, a);
  event.subscribeToEvent(null, (to) => void calls.push(`b ${to}`));
  // Removes the first entry of a and appends a new one, which leaves b before a and a count of
  // two.
  event.subscribeToEvent(null, a);
  event.triggerEvent("depot");
  expect(calls).toEqual(["b depot", "a depot"]);
  expect(event.SubscriberCount).toBe(2);
});

test("a trigger works through the subscribers it began with", () => {
  const event = new Delegate("truck");
  const calls: string[] = [];
  const later = () => void calls.push("later");
  event.subscribeToEvent(null, () => {
    event.unsubscribeFromEvent(later);
    event.once(null, () => void calls.push("new"));
  });
  event.subscribeToEvent(null, later);
  // The running trigger keeps its old list, so "later" still runs although just unsubscribed, and
  // the new one has to wait. Each following trigger runs the "new" added by the one before and
  // adds another.
  event.triggerEvent();
  expect(calls).toEqual(["later"]);
  event.triggerEvent();
  event.triggerEvent();
  expect(calls).toEqual(["later", "new", "new"]);
});

test("a failing subscriber, async or not, is logged through its own logger and stops nobody", async () => {
  const { lines, logger } = recorder();
  const event = new OnMovedEvent("truck");
  const last = vi.fn();
  event.subscribeToEvent(logger, () => {
    throw "broken";
  });
  event.subscribeToEvent(logger, async () => Promise.reject("late"));
  event.subscribeToEvent(null, last);
  event.triggerEvent("depot");
  expect(last).toHaveBeenCalledWith("depot");
  // The rejection reaches the logger in a microtask, after triggerEvent has returned; a timer
  // fires only when those are done.
  await new Promise((resolve) => setTimeout(resolve));
  const location = "during eventhandler for truck.OnMovedEvent";
  const executing = "Executing eventhandler truck.OnMovedEvent";
  // The third subscriber has no logger and leaves no line.
  expect(lines).toEqual([executing, `broken ${location}`, executing, `late ${location}`]);
});

test("only a plain event without arguments logs its triggers", () => {
  const { lines, logger } = recorder();
  // A blank owner name becomes "anonymous", and the empty argument list is logged as "[]". Nobody
  // has subscribed, so no "Executing" lines mix in.
  new Delegate(" ", logger).triggerEvent();
  new NotificationDelegate("truck", logger).triggerEvent();
  new OnMovedEvent("truck", logger).triggerEvent("depot");
  expect(lines).toEqual(["Triggering eventhandler anonymous.Delegate --> ", "[]"]);
});

test("next waits for one trigger", async () => {
  const event = new OnMovedEvent("truck");
  const next = event.next();
  event.triggerEvent("depot");
  // The first trigger has already ended the subscription, so "harbour" reaches nobody.
  event.triggerEvent("harbour");
  expect(await next).toEqual(["depot"]);
  expect(event.SubscriberCount).toBe(0);
});

test("a question is put to one subscriber after another, and a failed answer is none", async () => {
  const event = new PromiseDelegate<[question: string], number>("truck");
  expect(await event.triggerEvent("full?")).toBeUndefined();
  let running = 0;
  const answering = (answer: number) => async () => {
    // Would be 2 if a second subscriber started before the first had answered. A failed
    // expectation is caught like any failed answer, so it shows as a number lacking in the results
    // below.
    expect(++running).toBe(1);
    await new Promise((resolve) => setTimeout(resolve));
    running--;
    if (answer < 0) throw new Error("no answer");
    return answer;
  };
  for (const answer of [1, -1, 3, -1]) event.subscribeToEvent(null, answering(answer));
  // PromiseDelegate puts a onetime subscriber at the front, hence the 0 before the 1; it is gone
  // from the second question on.
  event.once(null, () => 0);
  expect(await event.triggerMultiEvent("full?")).toEqual([0, 1, 3]);
  // The last subscriber fails, so the answer is that of the last one that succeeded.
  expect(await event.triggerEvent("full?")).toBe(3);
  expect(await event.triggerMultiEvent("full?")).toEqual([1, 3]);
});

test("a question for one part refuses a second subscriber", () => {
  const { lines, logger } = recorder();
  const event = new PromiseDelegate("truck", null, 1);
  const only = () => 1;
  event.subscribeToEvent(null, only);
  const refusal = "Only 1 event subscribers are allowed for this event";
  // The limit is checked before a repeated callback would be replaced, so even the same function
  // is refused. The line goes to the logger of the refused subscriber, as the event has none.
  expect(() => event.subscribeToEvent(logger, only)).toThrow(refusal);
  expect(lines).toEqual([`${refusal} truck.PromiseDelegate.subscribeToEvent()`]);
  expect(event.SubscriberCount).toBe(1);
});

test("the first of several events ends the wait for all of them", async () => {
  const loaded = new Delegate<[rows: number]>("store");
  const ended = new Delegate("session");
  const first = firstOf({ loaded, ended });
  // The listeners exist as soon as firstOf returns, so both triggers may come before the await.
  // This one removes both listeners, and the rows find nobody.
  ended.triggerEvent();
  loaded.triggerEvent(3);
  expect(await first).toBe("ended");
  expect(loaded.SubscriberCount + ended.SubscriberCount).toBe(0);
});

test("subscribing returns its undo", () => {
  const moved = new OnMovedEvent("truck");
  const stopped = new Delegate("truck");
  const calls: string[] = [];
  const undo = [
    moved.subscribeToEvent(null, (to) => void calls.push(to)),
    moved.once(null, (to) => void calls.push(`once ${to}`)),
    onAny([moved, stopped], null, () => void calls.push("any")),
  ];
  stopped.triggerEvent();
  // The undo of once must remove its wrapper, which has not run yet, and that of onAny must leave
  // both events; otherwise the next two triggers would add calls.
  for (const unsubscribe of undo) unsubscribe();
  moved.triggerEvent("depot");
  stopped.triggerEvent();
  expect(calls).toEqual(["any"]);
});
