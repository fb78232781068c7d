import { KVOError } from "../../../lib/base/KVOError";
import { within } from "../../../lib/helpers/timers";
import { deleteDatabase } from "../../../lib/platform/databases";
import { openDatabase } from "./objectStoreSchema";
import { addressOfReload, forgetReloads } from "./reloadAfterFailedOpen";
import { commit, turnOf } from "./transactions";

/** Some browsers now and then don't answer at all. */
const patienceMs = 30_000;

/** One open database. Its connection may be lost at any time: what is asked of it then fails until it is opened again. */
export class ObjectDatabase {
  #connection: IDBDatabase | undefined;
  #runningChanges = 0;

  /** `mayReload` tells whether the page may start anew to get at a database that it can't open. */
  constructor(
    private readonly name: string,
    private readonly mayReload: () => boolean,
  ) {}

  get isOpen(): boolean {
    return this.#connection !== undefined;
  }

  async open(): Promise<void> {
    this.close();
    const opening = openDatabase(this.name);
    const connection = await within(patienceMs, "The database", opening).catch((error) => {
      // One that opens too late would keep the next from changing the tables.
      opening.then((late) => late.close()).catch(() => {});
      const address = this.mayReload() ? addressOfReload(error) : undefined;
      if (address) location.replace(address);
      throw error;
    });
    const letGo = () => {
      if (this.#connection === connection) this.close();
    };
    // Another window wants to add tables or to delete the database.
    connection.onversionchange = letGo;
    connection.onclose = letGo;
    this.#connection = connection;
    forgetReloads();
    askToKeepStorage();
  }

  close() {
    this.#connection?.close();
    this.#connection = undefined;
  }

  async delete(): Promise<void> {
    this.close();
    await within(patienceMs, "The database", deleteDatabase(this.name));
  }

  startTransaction(
    mode: IDBTransactionMode,
    tableNames: string[],
    durability: IDBTransactionDurability = "default",
  ): IDBTransaction {
    if (!this.#connection) throw new KVOError("datastore not initialized");
    const names = mode === "readwrite" ? [...tableNames, ...this.#commonTable] : tableNames;
    return this.#connection.transaction(names, mode, { durability });
  }

  /**
   * Part of every write, so that each waits for the one before. Chromium finds a database damaged, and begins an empty
   * one, when it was killed while it wrote to two tables in two transactions.
   */
  get #commonTable(): string[] {
    return [...(this.#connection?.objectStoreNames ?? [])].slice(-1);
  }

  /** Reads a table in a transaction of its own. */
  table(name: string): IDBObjectStore {
    return this.startTransaction("readonly", [name]).objectStore(name);
  }

  /**
   * Makes a change after which records have other keys. The change answers how they get them, and that is done
   * once it is committed: after a failure every record still has the key that it had.
   */
  async change(
    tableNames: string[],
    durability: IDBTransactionDurability,
    change: (transaction: IDBTransaction) => Promise<() => void>,
  ): Promise<void> {
    const transaction = this.startTransaction("readwrite", tableNames, durability);
    const isAlone = this.#runningChanges++ === 0;
    try {
      const setKeys = await commit(transaction, async () => {
        if (!isAlone) await turnOf(transaction);
        return change(transaction);
      });
      setKeys();
    } finally {
      this.#runningChanges--;
    }
  }
}

let hasAsked = false;

/** A browser that is short of space clears what it wasn't asked to keep. */
function askToKeepStorage() {
  if (!hasAsked) navigator.storage?.persist?.().catch(() => {});
  hasAsked = true;
}
