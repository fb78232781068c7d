import { vi } from "vitest";

/**
 * Lets the app's clock run 20 times as fast as that of the servers it talks to, so that real connections can be
 * tested through minutes of waiting. Returns the function that stops it.
 */
export function startFastClock(): () => void {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  const ticks = setInterval(() => vi.advanceTimersByTime(100), 5);
  return () => {
    clearInterval(ticks);
    vi.useRealTimers();
  };
}
