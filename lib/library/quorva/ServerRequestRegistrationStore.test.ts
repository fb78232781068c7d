/*
 * Exercises the queue of server requests through its public methods: packages are registered,
 * taken out in frames, then answered, cancelled or dropped. The tests see the order only through
 * the type of each package, which doubles as its reference. A fresh store before each test starts
 * the ids at 1 again, and several expectations count on that.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { EoQVResult } from "../../base/EoQVResult";
import { EoQVChallenge } from "./loginMessages";
import type { ServerRequest } from "./ServerRequestRegistration";
import { ServerRequestRegistrationStore } from "./ServerRequestRegistrationStore";

let store: ServerRequestRegistrationStore;
beforeEach(() => {
  store = new ServerRequestRegistrationStore();
});

/**
 * Being called as a default parameter, this gives each added request spies of its own, so one
 * request's failure can't be mistaken for another's.
 */
const outcome = () => ({ answer: vi.fn(), fail: vi.fn() });

/** Queues a package that waits for a result; its reference shows which one went out. */
function add(reference: string, options: Partial<ServerRequest> = {}, callbacks = outcome()) {
  const requestPackage = { type: reference };
  store.registerRequest(
    { requestPackage, reference, returnTypeConstructor: EoQVResult, ...options },
    callbacks,
  );
  return callbacks;
}

/**
 * Reading a frame changes the store: the packages taken count as sent, and those that wait for no
 * result leave the queue. Two calls in a row may therefore differ.
 */
const frame = (isAuthenticated: boolean, max?: number) =>
  store
    .getRegistrationDataPackages(isAuthenticated, max)
    .packages.map((message) => (message as { type: string }).type);

test("before the login only what needs none goes out, once", () => {
  add("retried");
  add("needs login", { neverRetry: true, needsToBeAuthenticated: true });
  add("login", { neverRetry: true });
  // "retried" stays behind although it doesn't ask for a login itself: what may be repeated waits
  // for the login too.
  expect(frame(false)).toEqual(["login"]);
  expect(store.hasReadyToSendRegistration(false)).toBe(false);
});

test("a frame begins with what goes out only once, the latest urgent package first, and has its limit", () => {
  add("retried");
  for (const name of ["a", "b"]) add(name, { neverRetry: true });
  for (const name of ["urgent", "more urgent"]) add(name, { neverRetry: true, upfront: true });
  // Each urgent package is put at the very front, so the later one overtakes the earlier.
  // "retried" was registered first, but comes after all that goes out once, and the limit of 4
  // cuts it off.
  expect(frame(true, 4)).toEqual(["more urgent", "urgent", "a", "b"]);
  expect(frame(true)).toEqual(["retried"]);
  expect(frame(true)).toEqual(["retried"]);
});

test("requests that are repeated keep no other from going out", () => {
  for (const name of ["a", "b", "c"]) add(name);
  expect(frame(true, 2)).toEqual(["a", "b"]);
  // After the first frame a and b have been sent once and c never, so c leads. The sort is stable,
  // which puts a before b for the remaining place.
  expect(frame(true, 2)).toEqual(["c", "a"]);
  expect(store.hasUnsentRegistration(true)).toBe(false);
});

test("a failed connection drops what is never retried, and keeps the rest in its order", () => {
  for (const name of ["a", "b"]) add(name);
  add("once", { neverRetry: true });
  frame(true);
  store.clearNonRetryable();
  expect(frame(true)).toEqual(["a", "b"]);
});

test.each([
  ["Result", 2, "second"],
  ["Result", 7, undefined],
  ["Challenge", 99, "without id"],
  ["ResponseChallenge", undefined, "without id"],
  ["Unknown", 1, undefined],
])("the message %s with id %s answers the request %s", (type, id, reference) => {
  add("first");
  add("second");
  add("without id", { skipID: true, returnTypeConstructor: EoQVChallenge });
  // The first two requests got the ids 1 and 2, so a result with id 7 finds none. The third has no
  // id and is found by the type of its answer, whatever id comes with it.
  expect(store.lookupRegistration(type, id)?.Reference).toBe(reference);
});

test("a cancelled request fails its sender, but not once it has been answered", () => {
  let cancel = () => {};
  const setCancelCallback = (given: () => void) => {
    cancel = given;
  };
  const cancelled = add("Barcode", { setCancelCallback });
  cancel();
  expect(cancelled.fail).toHaveBeenCalledWith("cancelled request Barcode 1");
  expect(store.HasActiveRegistrations).toBe(false);

  const answered = add("Barcode", { setCancelCallback });
  // The counter goes on after a removal, so the second request has id 2 though it is alone in the
  // queue.
  store.lookupRegistration("Result", 2)!.isAnswered = true;
  cancel();
  expect(answered.fail).not.toHaveBeenCalled();
});

test("the log tells how long each of the last 1000 requests took", () => {
  vi.useFakeTimers({ now: 1000 });
  // These are 1001 rounds, one more than the log holds, so the oldest entry has to give way.
  for (let i = 0; i <= 1000; i++) {
    add("Vehicles");
    vi.advanceTimersByTime(10);
    frame(true);
    vi.advanceTimersByTime(200);
    const request = store.lookupRegistration("Result", i + 1)!;
    // The answer must be noted before the removal, because a request with neither an answer nor a
    // cancellation leaves no entry in the log.
    request.noteAnswer();
    store.removeRegistration(request);
  }
  vi.useRealTimers();
  expect(store.timestampLog).toHaveLength(1000);
  const timing = { Reference: "Vehicles", beforeSending: 10, inFlight: 200, total: 210, isCancelled: false };
  expect(store.timestampLog[0]).toMatchObject(timing);
});
