import { ControllerBase } from "../../../lib/base/ControllerBase";
import type { EntityBase } from "../../../lib/base/EntityBase";
import { KVOError } from "../../../lib/base/KVOError";
import type { Row, RowCipher } from "../../../lib/base/rowEncryption";
import type { DataFilter, DataOrder, Session } from "../../../lib/base/Session";
import { debugLog, errorToString } from "../../../lib/helpers/debugLog";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import type { IDataStore } from "../../../lib/library/dataStore/IDataStore";
import { answerOf } from "../../../lib/platform/databases";
import { ObjectDatabase } from "./ObjectDatabase";
import { entityMatchesDataFilter, sortByDataOrder } from "./objectStoreFilters";
import { deleteRows, durabilityFor, putRows } from "./objectStoreRows";
import { openRowCipher } from "./openRowCipher";
import { SecondAttempt } from "./SecondAttempt";
import { selectRows } from "./selectRows";
import { commit } from "./transactions";

/**
 * Keeps the records of every stored class in a table of its own in the browser's object database.
 * Operations take effect in the order of their calls: each starts its transaction when it is called.
 */
export class LocalObjectStore extends ControllerBase implements IDataStore {
  readonly #database: ObjectDatabase;
  readonly #attempts = new SecondAttempt(() => this.#reconnectLater(), logRetry);
  /** By table, the keys of rows that can't be read. They stay: somebody may still save what they hold. */
  readonly #unreadableKeys = new Map<string, Set<IDBValidKey>>();
  #cipher!: RowCipher;

  constructor(
    name: string,
    readonly Session: Session,
  ) {
    super(Session.LoggingTransportHandler);
    this.#database = new ObjectDatabase(name, () => !Session.hasUnstoredWork);
  }

  get Initialized(): boolean {
    return this.#database.isOpen;
  }

  async initialize(): Promise<boolean> {
    this.#cipher ??= await openRowCipher(this);
    await this.reconnect();
    return true;
  }

  reconnect(): Promise<void> {
    return this.#database.open();
  }

  /** A device that has dropped the connection needs a moment before it gives a new one, and after. */
  async #reconnectLater(): Promise<void> {
    await this.delayMilliseconds(1000);
    await this.reconnect();
    await this.delayMilliseconds(500);
  }

  deleteStore(): Promise<void> {
    return this.#database.delete();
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
      const stay = new Set([...keys, ...this.#unreadableKeysOf(type)]);
      await deleteRows(transaction.objectStore(type.name), type, filter, stay);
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
    await this.#database.change(names, durabilityFor(entities), async (transaction) => {
      const writes = putRows(transaction, entities, rows, await chooseKeys(transaction));
      return () =>
        entities.forEach((entity, i) => {
          entity.Id = Number(writes[i]?.result);
        });
    });
  }

  loadObject<T extends EntityBase>(type: RecordClass<T>, key: number): Promise<T | null> {
    return this.#attempts.run(async () => {
      const row: Row | undefined = await answerOf(this.#database.table(type.name).get(key));
      return row ? this.#cipher.createTypedEntity(type, Object.assign(row, { Id: key })) : null;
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
    const onUnreadable = (key: IDBValidKey, error: unknown) => this.#leaveOut(type, key, error);
    const create = (row: Row) => this.#cipher.createTypedEntity(type, row);
    return this.#attempts.run(async () => {
      const selection = { type, filter, limit, onUnreadable, create };
      return sortByDataOrder(await selectRows(this.#database.table(type.name), selection), sortBy);
    });
  }

  #unreadableKeysOf({ name }: RecordClass): ReadonlySet<IDBValidKey> {
    return this.#unreadableKeys.get(name) ?? new Set();
  }

  #leaveOut(type: RecordClass, key: IDBValidKey, error: unknown) {
    const known = this.#unreadableKeysOf(type);
    if (known.has(key)) return;
    this.#unreadableKeys.set(type.name, new Set([...known, key]));
    this.debugLogException("DataStorage", error, `reading the row ${key} of ${type.name}`);
  }

  deleteObject(entity: EntityBase): Promise<void> {
    return this.deleteCollection([entity]);
  }

  async deleteCollection(entities: EntityBase[]): Promise<void> {
    const list = entities.filter(Boolean);
    if (list.length) await this.#attempts.run(() => this.#delete(list));
  }

  #delete(entities: EntityBase[]): Promise<void> {
    return this.#database.change(getEntityNames(entities), "default", async (transaction) => {
      for (const entity of entities) {
        if (keyOf(entity)) transaction.objectStore(entity.getTypeName()).delete(entity.Id);
      }
      return () => {
        for (const entity of entities) entity.Id = 0;
      };
    });
  }

  deleteObjectsByTypeAndFilter(type: RecordClass, filter: DataFilter): Promise<void> {
    return this.#attempts.run(async () => {
      const transaction = this.#database.startTransaction("readwrite", [type.name]);
      await commit(transaction, () =>
        deleteRows(transaction.objectStore(type.name), type, filter, this.#unreadableKeysOf(type)),
      );
    });
  }

  /** The rows as they lie in the table: secrets stay encrypted. */
  async getRawAll(tableName: string): Promise<Row[]> {
    return answerOf(this.#database.table(tableName).getAll());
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
