import { ControllerBase } from "../../lib/base/ControllerBase";
import { readDeviceKey } from "../../lib/base/deviceKey";
import type { EntityBase } from "../../lib/base/EntityBase";
import { KVOError } from "../../lib/base/KVOError";
import { type Row, RowCipher } from "../../lib/base/rowEncryption";
import type { DataFilter, DataOrder, Session } from "../../lib/base/Session";
import { debugLog, errorToString } from "../../lib/helpers/debugLog";
import type { RecordClass } from "../../lib/helpers/fieldRegistry";
import { copyObjectProperties } from "../../lib/helpers/serialization";
import type { IDataStore } from "../../lib/library/dataStore/IDataStore";
import { answerOf, askToKeepStorage, commit, openObjectDatabase, turnOf } from "./objectDatabase";
import { entityMatchesDataFilter, sortByDataOrder } from "./objectStoreFilters";
import { deleteRows, durabilityFor, putRows, selectRows } from "./objectStoreRows";
import { addressOfReload, forgetReloads } from "./reloadAfterFailedOpen";
import { SecondAttempt } from "./SecondAttempt";

/**
 * Keeps the records of every stored class in a table of its own in the browser's object database.
 * Operations take effect in the order of their calls: each starts its transaction when it is called.
 */
export class LocalObjectStore extends ControllerBase implements IDataStore {
  #database: IDBDatabase | undefined;
  #cipher!: RowCipher;
  #changes = 0;
  #hasReportedSecret = false;
  readonly #attempts = new SecondAttempt(() => this.#reconnectLater(), logRetry);

  constructor(
    private readonly name: string,
    readonly Session: Session,
  ) {
    super(Session.LoggingTransportHandler);
  }

  get Initialized(): boolean {
    return this.#database !== undefined;
  }

  async initialize(): Promise<boolean> {
    this.#close();
    this.#cipher ??= new RowCipher(await readDeviceKey(), (error) => this.#reportSecret(error));
    const database = await openObjectDatabase(this.name).catch((error) => {
      const address = addressOfReload(error);
      if (address) location.replace(address);
      throw error;
    });
    // Another window may want to add tables or delete the database; the next use here opens it again.
    database.onversionchange = () => this.#close();
    database.onclose = () => this.#close();
    this.#database = database;
    forgetReloads();
    askToKeepStorage();
    return true;
  }

  async reconnect(): Promise<void> {
    await this.initialize();
  }

  /** A device that has dropped the connection needs a moment before it gives a new one, and after. */
  async #reconnectLater(): Promise<void> {
    await this.delayMilliseconds(1000);
    await this.reconnect();
    await this.delayMilliseconds(500);
  }

  async deleteStore(): Promise<void> {
    this.#close();
    await answerOf(indexedDB.deleteDatabase(this.name));
  }

  #close() {
    this.#database?.close();
    this.#database = undefined;
  }

  persistObject(entity: EntityBase): Promise<void> {
    return this.persistCollection([entity]);
  }

  async persistCollection(entities: EntityBase[]): Promise<void> {
    const list = [...new Set(entities)];
    if (list.length) await this.#attempts.run(() => this.#write(list, async () => list.map(keyOf)));
  }

  /** Puts the list in the place of the selected rows. An empty list changes nothing: it can't wipe unsent work. */
  async replaceWithCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter,
    entities: T[],
  ): Promise<void> {
    const list = [...new Set(entities)];
    const getsNewKey = (entity: T) =>
      this.Session.FeatureFlags.createNewRecordsInReplaceWithCollection &&
      entityMatchesDataFilter(entity, filter);
    const clearPlace = async (transaction: IDBTransaction) => {
      const keys = list.map((entity) => (getsNewKey(entity) ? 0 : keyOf(entity)));
      await deleteRows(transaction.objectStore(type.name), type, filter, new Set(keys));
      return keys;
    };
    if (list.length) await this.#attempts.run(() => this.#write(list, clearPlace, [type.name]));
  }

  /** Writes the records as they are at the call, each under its chosen key or, with key 0, under a new one. */
  async #write(
    entities: EntityBase[],
    chooseKeys: (transaction: IDBTransaction) => Promise<number[]>,
    tableNames: string[] = [],
  ): Promise<void> {
    if (!entities.every(Boolean)) throw new KVOError("object not instanciated");
    const rows = entities.map((entity) => this.#cipher.rowOf(entity));
    const names = [...tableNames, ...getEntityNames(entities)];
    await this.#change(names, durabilityFor(entities), async (transaction) => {
      const writes = putRows(transaction, entities, rows, await chooseKeys(transaction));
      return () =>
        entities.forEach((entity, i) => {
          entity.Id = Number(writes[i]?.result);
        });
    });
  }

  /**
   * The change answers how the records get their new keys. That is done once the transaction is committed: after
   * a failure every record still has the key that it had.
   */
  async #change(
    names: string[],
    durability: IDBTransactionDurability,
    change: (transaction: IDBTransaction) => Promise<() => void>,
  ): Promise<void> {
    const transaction = this.#startTransaction("readwrite", names, durability);
    const isAlone = this.#changes++ === 0;
    try {
      const setKeys = await commit(transaction, async () => {
        if (!isAlone) await turnOf(transaction);
        return change(transaction);
      });
      setKeys();
    } finally {
      this.#changes--;
    }
  }

  loadObject<T extends EntityBase>(type: RecordClass<T>, key: number): Promise<T | null> {
    return this.#attempts.run(async () => {
      const row: Row | undefined = await answerOf(this.#startTableRead(type.name).get(key));
      return row ? this.#createTypedEntity(type, Object.assign(row, { Id: key })) : null;
    });
  }

  async loadObjectByCustomFilter<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter,
  ): Promise<T | null> {
    const [first = null] = await this.loadCollection(type, filter, [], 1);
    return first;
  }

  /** The limit counts the rows as they lie in the table; they are sorted afterwards. */
  loadCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter = [],
    sortBy: DataOrder = [],
    limit = 0,
  ): Promise<T[]> {
    return this.#attempts.run(async () => {
      const rows = await selectRows(this.#startTableRead(type.name), type, filter, limit);
      const entities = rows.map((row) => this.#createTypedEntity(type, row));
      return sortByDataOrder(entities, sortBy);
    });
  }

  deleteObject(entity: EntityBase): Promise<void> {
    return this.deleteCollection([entity]);
  }

  async deleteCollection(entities: EntityBase[]): Promise<void> {
    const list = entities.filter(Boolean);
    if (list.length) await this.#attempts.run(() => this.#delete(list));
  }

  #delete(entities: EntityBase[]): Promise<void> {
    return this.#change(getEntityNames(entities), "default", async (transaction) => {
      for (const entity of entities) {
        if (keyOf(entity)) transaction.objectStore(entity.getTypeName()).delete(entity.Id);
      }
      return () => {
        for (const entity of entities) entity.Id = 0;
      };
    });
  }

  deleteObjectsByTypeAndFilter(type: RecordClass, filter: DataFilter): Promise<void> {
    return this.#attempts.run(() => {
      const transaction = this.#startTransaction("readwrite", [type.name]);
      return commit(transaction, () => deleteRows(transaction.objectStore(type.name), type, filter));
    });
  }

  /** The rows as they lie in the table: secrets stay encrypted. */
  async getRawAll(tableName: string): Promise<Row[]> {
    return answerOf(this.#startTableRead(tableName).getAll());
  }

  #startTableRead(name: string): IDBObjectStore {
    return this.#startTransaction("readonly", [name]).objectStore(name);
  }

  #startTransaction(
    mode: IDBTransactionMode,
    names: string[],
    durability: IDBTransactionDurability = "default",
  ) {
    if (!this.#database) throw new KVOError("datastore not initialized");
    return this.#database.transaction(names, mode, { durability });
  }

  #createTypedEntity<T extends EntityBase>(type: RecordClass<T>, row: Row): T {
    const entity = new type();
    copyObjectProperties(this.#cipher.decrypt(row), entity);
    return entity;
  }

  /** Once is enough: with a lost key no secret on the device can be read. */
  #reportSecret(error: unknown) {
    if (!this.#hasReportedSecret) this.debugLogException("DataStorage", error, "decrypting a stored secret");
    this.#hasReportedSecret = true;
  }
}

const keyOf = (entity: EntityBase): number => entity.Id || 0;

const getEntityNames = (entities: EntityBase[]): string[] => [
  ...new Set(entities.map((entity) => entity.getTypeName())),
];

function logRetry(message: string, reason: unknown) {
  const line = `${message} ${errorToString(reason)}`;
  console.warn(line);
  debugLog("LocalObjectStore", line);
}
