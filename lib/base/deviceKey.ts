import { bytesToHex, hexToBytes, randomBytes } from "@noble/ciphers/utils.js";
import { getFileBase64, putFileBase64 } from "../helpers/files/LocalFileStore";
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
  read: async (name) =>
    localStore()?.getItem(name) ?? (await getFileBase64(fileOf(name)).catch(() => undefined)),
  // The browser writes the first one to the disk some seconds later: a phone that dies until then would forget it.
  async write(name, secret) {
    const places = [
      async () => localStore()?.setItem(name, secret),
      () => putFileBase64(fileOf(name), secret),
    ];
    // Without room in any of them the key lasts as long as the app runs.
    await Promise.allSettled(places.map((write) => write()));
  },
};
const fileOf = (name: string) => `/Karvo_Mobile/keys/${name}`;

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
  return keys.length ? keys : [await newKey(browserKeyStore)];
}

async function keyFrom(keyStore: KeyStore): Promise<Uint8Array> {
  return (await keptKey(keyStore)) ?? newKey(keyStore);
}

async function newKey(keyStore: KeyStore): Promise<Uint8Array> {
  const key = randomBytes(32);
  await keyStore.write(keyName, bytesToHex(key));
  return key;
}

async function keptKey(keyStore: KeyStore): Promise<Uint8Array | undefined> {
  const kept = await keyStore.read(keyName);
  return kept && /^[0-9a-f]{64}$/.test(kept) ? hexToBytes(kept) : undefined;
}
