/*
 * Checks that the wake lock is held once at most, is taken again after the browser drops it, and
 * stays released, with simulated locks collected in a set.
 */
import { afterEach, expect, test, vi } from "vitest";
import { eventually } from "../testing/eventually";
import { browserWakeLock } from "./power";

afterEach(() => void vi.restoreAllMocks());

/** The browser lets go of its lock by itself when the page is hidden. */
function simulateLocks() {
  const held = new Set<EventTarget>();
  const request = async () => {
    const lock = Object.assign(new EventTarget(), {
      async release() {
        held.delete(lock);
        lock.dispatchEvent(new Event("release"));
      },
    });
    held.add(lock);
    return lock as unknown as WakeLockSentinel;
  };
  vi.spyOn(navigator.wakeLock, "request").mockImplementation(request);
  // Works on a copy, as each release deletes from the set. The deletion happens during the call,
  // so nobody has to wait for `hide`.
  return { held, hide: () => [...held].map((lock) => (lock as unknown as WakeLockSentinel).release()) };
}

const comeBack = () => document.dispatchEvent(new Event("visibilitychange"));

test("the device stays awake until it is let go, also when the page was hidden meanwhile", async () => {
  const { held, hide } = simulateLocks();
  const wakeLock = browserWakeLock()!;
  await wakeLock.acquire();
  await wakeLock.acquire();
  expect(held.size).toBe(1);
  hide();
  comeBack();
  await eventually(() => expect(held.size).toBe(1));
  await wakeLock.release();
  comeBack();
  expect(held.size).toBe(0);
  // Let go while the browser still thinks about it.
  const acquired = wakeLock.acquire();
  // The request is still pending, so there is no lock to release yet; `takeLock` lets go of it on
  // arrival because it is no longer wanted.
  await wakeLock.release();
  await acquired;
  expect(held.size).toBe(0);
});

test("where only a tap is a reason to stay awake, the next one is", async () => {
  const { held } = simulateLocks();
  // Only the first request fails. The listeners were added before it, so the click leads to a
  // second one.
  vi.mocked(navigator.wakeLock.request).mockRejectedValueOnce(new DOMException("", "NotAllowedError"));
  const wakeLock = browserWakeLock()!;
  await expect(wakeLock.acquire()).rejects.toThrow();
  document.body.click();
  await eventually(() => expect(held.size).toBe(1));
  // Lock and listeners belong to the module and would outlast the test.
  await wakeLock.release();
});
