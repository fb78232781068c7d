import { bytesToHex, hexToBytes, randomBytes } from "@noble/ciphers/utils.js";
import { within } from "../helpers/timers";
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

/** Some key stores answer after a moment's thought. One that is silent for longer never will. */
const patienceMs = 5000;

/** The keys that open this device's stored secrets; the first one also encrypts. */
export async function readDeviceKeys(): Promise<Uint8Array[]> {
  await shellReady();
  const keyStore = phone("keyStore");
  const phoneKey = keyStore && within(patienceMs, "The key store", keyFrom(keyStore));
  // A broken key store costs the driver a login, never his access to the day's work.
  const found = [phoneKey, keptKey(browserKeyStore)].map((key) => key?.catch(() => undefined));
  const keys = (await Promise.all(found)).filter((key) => key !== undefined);
  return keys.length ? keys : [await keyFrom(browserKeyStore).catch(() => randomBytes(32))];
}

async function keyFrom(keyStore: KeyStore): Promise<Uint8Array> {
  const kept = await keptKey(keyStore);
  if (kept) return kept;
  const key = randomBytes(32);
  await keyStore.write(keyName, bytesToHex(key));
  return key;
}

async function keptKey(keyStore: KeyStore): Promise<Uint8Array | undefined> {
  const kept = await keyStore.read(keyName);
  return kept && /^[0-9a-f]{64}$/.test(kept) ? hexToBytes(kept) : undefined;
}
