import { replaceContent } from "../helpers/array";
import { field, type RecordClass } from "../helpers/fieldRegistry";
import { type MayStandBefore, sortCollection } from "../helpers/sorting";
import { EntityBase } from "./EntityBase";

/** Declares what a record's list `Items` holds: `@itemsOf(EoTaskGood) class EoTaskGoods extends ...`. */
export function itemsOf(type: RecordClass) {
  return (classType: { prototype: object }) => field(type)(classType.prototype, "Items");
}

interface HasItems<T> {
  Items: T[];
  _Items: T[];
  sort(mayStandBefore: MayStandBefore<T>): void;
  /** Answers what was there before. */
  replaceCollection(newItems: T[]): T[];
}

/** Adds a list to a kind of record. The list object stays the same for the record's life. */
export function withItems<Args extends unknown[], Kind extends EntityBase>(
  kind: typeof EntityBase & (new (...args: Args) => Kind),
) {
  class WithItems extends (kind as typeof EntityBase) implements HasItems<unknown> {
    readonly #items: unknown[] = [];

    get Items() {
      return this.#items;
    }

    set Items(newItems) {
      this.replaceCollection(newItems);
    }

    get _Items() {
      return this.#items;
    }

    set _Items(newItems) {
      this.replaceCollection(newItems);
    }

    sort(mayStandBefore: MayStandBefore<unknown>) {
      sortCollection(this.#items, mayStandBefore);
    }

    replaceCollection(newItems: unknown[]) {
      return replaceContent(this.#items, newItems);
    }
  }
  // The compiler knows no class that takes both its base and the type of its items.
  return WithItems as unknown as new <T>(
    ...args: Args
  ) => Kind & HasItems<T>;
}

/** A record whose content is one list. */
export class ItemCollectionEntityBase<T> extends withItems(EntityBase)<T> {}
