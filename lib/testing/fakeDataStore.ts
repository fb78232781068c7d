import type { EntityBase } from "../base/EntityBase";
import { DeviceFullError } from "../base/KVOError";
import type { DataFilter, DataOrder, DataStore, FilterOperator } from "../base/Session";
import type { RecordClass } from "../helpers/fieldRegistry";
import { parseJson } from "../helpers/serialization";

type Value = string | number;

const holds: Record<FilterOperator, (a: Value, b: Value) => boolean> = {
  "==": (a, b) => a === b,
  "!=": (a, b) => a !== b,
  "<": (a, b) => a < b,
  "<=": (a, b) => a <= b,
  ">": (a, b) => a > b,
  ">=": (a, b) => a >= b,
};

const valueIn = (record: object, column: string) => (record as Record<string, Value>)[column] as Value;

/** Keeps each record as text, as a real store does: what comes back is always a new object. */
export class FakeDataStore implements DataStore {
  readonly #tables = new Map<string, Map<number, string>>();
  #lastKey = 0;
  /** Set it to make every operation fail with it. */
  failure: unknown;
  /** While it holds, nothing can be written. */
  isFull = false;
  /** How many rows find room in one go. */
  room = Number.POSITIVE_INFINITY;

  /** What the device finds when the app starts anew: nothing that the old page still writes reaches it. */
  copy(): this {
    const copy = new (this.constructor as new () => this)();
    for (const [name, rows] of this.#tables) copy.#tables.set(name, new Map(rows));
    copy.#lastKey = this.#lastKey;
    return copy;
  }

  /** The stored records of a class, in the order of their keys. */
  rows<T extends EntityBase>(type: RecordClass<T>, filter: DataFilter = []): T[] {
    const texts = [...this.#table(type.name)].sort(([a], [b]) => a - b).map(([, text]) => text);
    return texts
      .map((text) => parseJson(text, type) as T)
      .filter((row) =>
        filter.every(([column, operator, value]) => holds[operator](valueIn(row, column), value as Value)),
      );
  }

  async persistObject(entity: EntityBase) {
    await this.persistCollection([entity]);
  }

  async persistCollection(entities: EntityBase[]) {
    this.#failIfTold();
    this.#requireRoom(entities);
    for (const entity of entities) {
      entity.Id ||= this.#lastKey + 1;
      this.#lastKey = Math.max(this.#lastKey, entity.Id);
      this.#table(entity.getTypeName()).set(entity.Id, entity.toJSON());
    }
  }

  async deleteObject(entity: EntityBase) {
    await this.deleteCollection([entity]);
  }

  async deleteCollection(entities: EntityBase[]) {
    this.#failIfTold();
    for (const entity of entities) {
      this.#table(entity.getTypeName()).delete(entity.Id);
      entity.Id = 0;
    }
  }

  async deleteObjectsByTypeAndFilter(type: RecordClass<EntityBase>, filter: DataFilter) {
    this.#failIfTold();
    for (const row of this.rows(type, filter)) this.#table(type.name).delete(row.Id);
  }

  async loadObject<T extends EntityBase>(type: RecordClass<T>, key: number) {
    return this.loadObjectByCustomFilter(type, [["Id", "==", key]]);
  }

  async loadObjectByCustomFilter<T extends EntityBase>(type: RecordClass<T>, filter: DataFilter) {
    this.#failIfTold();
    return this.rows(type, filter)[0] ?? null;
  }

  async loadCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter = [],
    sortBy: DataOrder = [],
    limit = 0,
  ) {
    this.#failIfTold();
    const rows = this.rows(type, filter).slice(0, limit || undefined);
    for (const [column, direction] of sortBy.toReversed()) {
      const sign = direction === "DESC" ? -1 : 1;
      rows.sort((a, b) => {
        const [x, y] = [valueIn(a, column), valueIn(b, column)];
        return x === y ? 0 : x < y ? -sign : sign;
      });
    }
    return rows;
  }

  async replaceWithCollection<T extends EntityBase>(type: RecordClass<T>, filter: DataFilter, items: T[]) {
    if (!items.length) return;
    // Like a transaction: it changes nothing when it fails.
    this.#requireRoom(items);
    // Both begin within this call, so that nothing can come between.
    await Promise.all([this.deleteObjectsByTypeAndFilter(type, filter), this.persistCollection(items)]);
  }

  async getRawAll(tableName: string): Promise<object[]> {
    return [...this.#table(tableName).values()].map((text) => JSON.parse(text));
  }

  #requireRoom(entities: readonly EntityBase[]) {
    if (this.isFull || entities.length > this.room) throw new DeviceFullError();
  }

  #table(name: string) {
    const table = this.#tables.get(name) ?? new Map<number, string>();
    this.#tables.set(name, table);
    return table;
  }

  #failIfTold() {
    if (this.failure) throw this.failure;
  }
}
