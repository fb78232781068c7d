import { bytesToHex, hexToBytes } from "@noble/ciphers/utils.js";
import { ControllerBase } from "../../../lib/base/ControllerBase";
import type { EntityBase } from "../../../lib/base/EntityBase";
import { KVOError, orDeviceFull } from "../../../lib/base/KVOError";
import type { Row, RowCipher } from "../../../lib/base/rowEncryption";
import type { DataFilter, DataOrder, Session } from "../../../lib/base/Session";
import type { RecordClass } from "../../../lib/helpers/fieldRegistry";
import type { IDataStore } from "../../../lib/library/dataStore/IDataStore";
import { localStore } from "../../../lib/platform/storage";
import { checkFilter, entityMatchesDataFilter, sortByDataOrder } from "./objectStoreFilters";
import { openRowCipher } from "./openRowCipher";

interface Table {
  /** Of the row that was added last. No key is given twice. */
  lastKey: number;
  rows: Record<number, Row>;
}
type Tables = Record<string, Table>;

/**
 * Keeps the records of each stored class as one text in the browser's web storage, for devices without a database.
 * That has room for some megabytes only. It answers at once, so operations take effect in the order of their calls.
 */
export class WebStorageStore extends ControllerBase implements IDataStore {
  #cipher!: RowCipher;

  constructor(
    private readonly name: string,
    { LoggingTransportHandler }: Session,
  ) {
    super(LoggingTransportHandler);
  }

  async initialize(): Promise<boolean> {
    this.#cipher = await openRowCipher(this);
    return true;
  }

  async deleteStore(): Promise<void> {
    const names = Object.keys(storage()).filter((name) => name.startsWith(this.#addressOf("")));
    for (const name of names) storage().removeItem(name);
  }

  persistObject(entity: EntityBase): Promise<void> {
    return this.persistCollection([entity]);
  }

  async persistCollection(entities: EntityBase[]): Promise<void> {
    this.#put(entities, this.#read(namesOf(entities)));
  }

  /** Puts the list in the place of the selected rows. An empty list changes nothing: it can't wipe unsent work. */
  async replaceWithCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter,
    entities: T[],
  ): Promise<void> {
    if (!entities.length) return;
    const tables = this.#read([type.name, ...namesOf(entities)]);
    deleteRows(tables[type.name], filter);
    this.#put(entities, tables);
  }

  #put(entities: EntityBase[], tables: Tables) {
    const keys = new Map<EntityBase, number>();
    for (const entity of new Set(entities)) {
      const table = tables[entity.getTypeName()] as Table;
      const key = entity.Id || table.lastKey + 1;
      table.lastKey = Math.max(table.lastKey, key);
      table.rows[key] = this.#cipher.rowOf(entity);
      keys.set(entity, key);
    }
    this.#write(tables);
    for (const [entity, key] of keys) entity.Id = key;
  }

  async loadObject<T extends EntityBase>(type: RecordClass<T>, key: number): Promise<T | null> {
    return this.loadObjectByCustomFilter(type, [["Id", "==", key]]);
  }

  async loadObjectByCustomFilter<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter,
  ): Promise<T | null> {
    const [first = null] = await this.loadCollection(type, filter, [], 1);
    return first;
  }

  /** The limit counts the rows as they lie in the table; they are sorted afterwards. */
  async loadCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter = [],
    sortBy: DataOrder = [],
    limit = 0,
  ): Promise<T[]> {
    const rows = selectRows(this.#read([type.name])[type.name], filter).slice(0, limit || undefined);
    return sortByDataOrder(
      rows.map((row) => this.#cipher.createTypedEntity(type, row)),
      sortBy,
    );
  }

  deleteObject(entity: EntityBase): Promise<void> {
    return this.deleteCollection([entity]);
  }

  async deleteCollection(entities: EntityBase[]): Promise<void> {
    const tables = this.#read(namesOf(entities));
    for (const entity of entities) delete tables[entity.getTypeName()]?.rows[entity.Id];
    this.#write(tables);
    for (const entity of entities) entity.Id = 0;
  }

  async deleteObjectsByTypeAndFilter(type: RecordClass, filter: DataFilter): Promise<void> {
    const tables = this.#read([type.name]);
    deleteRows(tables[type.name], filter);
    this.#write(tables);
  }

  /** The rows as they lie in the table: secrets stay encrypted. */
  async getRawAll(tableName: string): Promise<Row[]> {
    return Object.values(this.#read([tableName])[tableName]?.rows ?? {});
  }

  #addressOf(tableName: string): string {
    return `${this.name}/${tableName}`;
  }

  #read(tableNames: string[]): Tables {
    const tables = tableNames.map((name): [string, Table] => {
      const text = storage().getItem(this.#addressOf(name));
      return [name, text === null ? { lastKey: 0, rows: {} } : JSON.parse(text, secretFromText)];
    });
    return Object.fromEntries(tables);
  }

  /** All tables or none: where there is no room for one, the others become what they were. */
  #write(tables: Tables) {
    const before = new Map<string, string | null>();
    try {
      for (const [name, table] of Object.entries(tables)) {
        const address = this.#addressOf(name);
        before.set(address, storage().getItem(address));
        storage().setItem(address, JSON.stringify(table, secretToText));
      }
    } catch (error) {
      for (const address of before.keys()) storage().removeItem(address);
      for (const [address, text] of before) if (text !== null) storage().setItem(address, text);
      throw orDeviceFull(error);
    }
  }
}

function storage(): Storage {
  const store = localStore();
  if (!store) throw new KVOError("Browser does not implement any of the supported storage solutions");
  return store;
}

const namesOf = (entities: EntityBase[]) => entities.map((entity) => entity.getTypeName());

/** The selected rows in the order of their keys, each with its key as `Id`. */
function selectRows(table: Table | undefined, filter: DataFilter): Row[] {
  checkFilter(filter);
  const rows = Object.entries(table?.rows ?? {}).map(([key, row]): Row => ({ ...row, Id: Number(key) }));
  return rows.filter((row) => entityMatchesDataFilter(row, filter));
}

function deleteRows(table: Table | undefined, filter: DataFilter) {
  for (const { Id } of selectRows(table, filter)) delete table?.rows[Id as number];
}

/** An encrypted secret is bytes, which JSON doesn't have. */
const secretToText = (_: string, value: unknown) =>
  value instanceof Uint8Array ? { $secret: bytesToHex(value) } : value;

const secretFromText = (_: string, value: { $secret?: string } | null) =>
  value?.$secret === undefined ? value : hexToBytes(value.$secret);
