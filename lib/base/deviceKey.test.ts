import { afterEach, expect, test } from "vitest";
import { answers, fails, SimulatedPhone } from "../platform/simulatedPhone";
import { readDeviceKey } from "./deviceKey";

let phone: SimulatedPhone | undefined;
afterEach(() => phone?.remove());

function startPhone(keyStore: ConstructorParameters<typeof SimulatedPhone>[0]) {
  phone = new SimulatedPhone(keyStore);
  phone.becomeReady();
}

test("the phone's key store keeps the key", async () => {
  const kept = new Map<string, string>();
  const write = async (name: string, secret: string) => void kept.set(name, secret);
  startPhone({ keyStore: { read: async (name) => kept.get(name), write } });
  const key = await readDeviceKey();
  expect(key).toHaveLength(32);
  expect(await readDeviceKey()).toEqual(key);
});

test("a broken key store doesn't lock the driver out", async () => {
  startPhone({ keyStore: { read: fails("broken"), write: answers(undefined) } });
  expect(await readDeviceKey()).toHaveLength(32);
});
