import { Delegate } from "../base/events";
import { activeTimerKeys } from "../helpers/timers";

/**
 * What outlives a driver's session though it began with it: timers bound to the session, and subscriptions.
 * Call it before the login and the answer after the logoff; a clean logoff gives an empty list. `memorySession`
 * does so at each logoff by itself.
 *
 *     const leftovers = watchLeftovers(session);
 *     await session.start(...);
 *     await session.stop();
 *     expect(leftovers()).toEqual([]);
 */
export function watchLeftovers(session: object): () => string[] {
  const before = subscriberCounts(session);
  return () => {
    const timers = activeTimerKeys().filter((key) => key.includes("_session_"));
    const events = [...subscriberCounts(session)].filter(([name, count]) => count > (before.get(name) ?? 0));
    return [
      ...timers.map((key) => `timer ${key}`),
      ...events.map(([name, count]) => `${name}: ${count} subscribers, ${before.get(name) ?? 0} before`),
    ];
  };
}

/** The events of the session and of everything that it holds directly. */
function subscriberCounts(session: object): Map<string, number> {
  const owners = [session, ...Object.values(session).filter((part) => part instanceof Object)];
  const counts = owners.flatMap((owner) =>
    eventNames(owner)
      .map((name): [string, unknown] => [`${owner.constructor.name}.${name}`, Reflect.get(owner, name)])
      .flatMap(([name, event]) =>
        event instanceof Delegate ? [[name, event.SubscriberCount] as const] : [],
      ),
  );
  return new Map(counts);
}

/** Own events, and those that a getter passes on from a part below. */
function eventNames(owner: object): string[] {
  const names = new Set<string>();
  for (let level = owner; level && level !== Object.prototype; level = Object.getPrototypeOf(level)) {
    for (const name of Object.getOwnPropertyNames(level)) if (name.startsWith("On")) names.add(name);
  }
  return [...names];
}
