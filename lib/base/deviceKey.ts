import { bytesToHex, hexToBytes, randomBytes } from "@noble/ciphers/utils.js";
import type { KeyStore } from "../platform/keyStore";
import { shellReady } from "../platform/nativeShell";
import { phone } from "../platform/phone";
import { localStore } from "../platform/storage";

const keyName = "StoreKey";

/**
 * Stands in where the phone has no key store. The key then lies beside the data that it protects: it keeps
 * secrets out of data dumps, support copies of the database and casual looks, not from someone who can read
 * the whole browser profile or run code in the page. A key that the browser hides from scripts would serve
 * no better: it works only asynchronously, and those who can read the profile can read it too.
 */
const browserKeyStore: KeyStore = {
  read: async (name) => localStore()?.getItem(name) ?? undefined,
  write: async (name, secret) => localStore()?.setItem(name, secret),
};

/** The key that encrypts this device's stored secrets; made at the first start. */
export async function readDeviceKey(): Promise<Uint8Array> {
  await shellReady();
  const keyStore = phone("keyStore") ?? browserKeyStore;
  // A broken key store costs the driver a login, never his access to the day's work.
  return keyFrom(keyStore)
    .catch(() => keyFrom(browserKeyStore))
    .catch(() => randomBytes(32));
}

async function keyFrom(keyStore: KeyStore): Promise<Uint8Array> {
  const kept = await keyStore.read(keyName);
  if (kept && /^[0-9a-f]{64}$/.test(kept)) return hexToBytes(kept);
  const key = randomBytes(32);
  await keyStore.write(keyName, bytesToHex(key));
  return key;
}
