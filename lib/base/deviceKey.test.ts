/*
 * Checks which keys readDeviceKeys returns, and in which order, while a simulated phone's key
 * store works, fails or stays silent. One map plays the storage that outlasts a single read, so a
 * second call shows whether the first one's key was kept.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { answers, fails, SimulatedPhone, silence } from "../testing/simulatedPhone";
import { readDeviceKeys } from "./deviceKey";

let phone: SimulatedPhone | undefined;
afterEach(() => {
  phone?.remove();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function startPhone(keyStore: ConstructorParameters<typeof SimulatedPhone>[0]) {
  phone = new SimulatedPhone(keyStore);
  phone.becomeReady();
}

const kept = new Map<string, string>();
beforeEach(() => kept.clear());

test("the phone's key store keeps the key", async () => {
  const write = async (name: string, secret: string) => void kept.set(name, secret);
  startPhone({ keyStore: { read: async (name) => kept.get(name), write } });
  const [key] = await readDeviceKeys();
  expect(key).toHaveLength(32);
  expect(await readDeviceKeys()).toEqual([key]);
});

test.each([
  ["fails", fails("broken")],
  ["never answers", silence],
])(
  "a key store that %s doesn't lock the driver out, and what it missed can be read later",
  async (_, read) => {
    vi.stubGlobal("localStorage", {
      getItem: (name: string) => kept.get(name),
      setItem: (name: string, secret: string) => kept.set(name, secret),
    });
    vi.useFakeTimers();
    // The silent store is given up only after 5000 ms; here the faked clock jumps to the next
    // timer by itself, so nobody waits that long.
    vi.setTimerTickMode("nextTimerAsync");
    const write = answers(undefined);
    startPhone({ keyStore: { read, write } });
    const [standIn] = await readDeviceKeys();
    expect(standIn).toHaveLength(32);

    startPhone({ keyStore: { read: answers("1".repeat(64)), write } });
    expect(await readDeviceKeys()).toEqual([new Uint8Array(32).fill(0x11), standIn]);
  },
);
