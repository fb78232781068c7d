/**
 * Stores of older kinds, which the app opens only where they are asked for by name or nobody hands it a store of its own.
 * Who brings one puts what makes it under the kind's name into the library's namespace.
 */
import { KVOError, messageOf } from "../../base/KVOError";
import type { Session } from "../../base/Session";
import { _kvoNS } from "../../helpers/context";
import { canUseSqlDatabase } from "../../helpers/platform";
import { localStore } from "../../platform/storage";
import type { IDataStore } from "./IDataStore";

export const defaultMethod = "GracefullyDegradate";
export type LegacyKind = "SqlDatabase" | "WebStorage";

/** It may have to fetch the store's script first. */
type MakeStore = (name: string, session: Session) => Promise<IDataStore>;

interface LegacyStore {
  readonly store: IDataStore;
  readonly type: LegacyKind;
  /** It is the first choice where the caller leaves the kind to the app. */
  readonly isDefault: boolean;
}

export async function openLegacyStore(name: string, method: string, session: Session): Promise<LegacyStore> {
  const mayChoose = method === defaultMethod;
  let isDefault = mayChoose;
  if (method === "SqlDatabase" || (mayChoose && canUseSqlDatabase())) {
    try {
      return { store: await initializeSqlDatabaseStore(name, session), type: "SqlDatabase", isDefault };
    } catch (error) {
      // Some web views offer the database and then forbid it.
      const isForbidden = messageOf(error).includes("SECURITY_ERR");
      if (!mayChoose && !isForbidden) throw error;
      isDefault &&= isForbidden;
    }
  }
  if (method !== "WebStorage" && !(mayChoose && localStore())) throw noneAvailable(method);
  return { store: await initializeKeyValueStore(name, session), type: "WebStorage", isDefault };
}

export const initializeSqlDatabaseStore = (name: string, session: Session) =>
  open("SqlDatabase", name, session);

export async function initializeKeyValueStore(name: string, session: Session): Promise<IDataStore> {
  const storage = localStore();
  if (!storage) throw new KVOError("Browser does not implement any of the supported storage solutions");
  const store = await open("WebStorage", name, session);
  storage.setItem("Karvo_Mobile_useLS", "1");
  return store;
}

const makers = () => _kvoNS("kvo.persistency.stores") as Partial<Record<string, MakeStore>>;

export function addLegacyStore(kind: LegacyKind, make: MakeStore) {
  makers()[kind] = make;
}

export const hasLegacyStore = (kind: string) => makers()[kind] !== undefined;

async function open(kind: LegacyKind, name: string, session: Session): Promise<IDataStore> {
  const make = makers()[kind];
  if (!make) throw noneAvailable(kind);
  const store = await make(name, session);
  await store.initialize();
  return store;
}

const noneAvailable = (method: string) =>
  new KVOError(`None of the supported datastore API's are available (asked for "${method}")`);
