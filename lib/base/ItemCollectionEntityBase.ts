import { replaceContent } from "../helpers/array";
import { field, type RecordClass } from "../helpers/fieldRegistry";
import { type MayStandBefore, sortCollection } from "../helpers/sorting";
import { EntityBase } from "./EntityBase";

/** Declares what a record's list `Items` holds: `@itemsOf(EoTaskGood) class EoTaskGoods extends ...`. */
export function itemsOf(type: RecordClass) {
  return (classType: { prototype: object }) => field(type)(classType.prototype, "Items");
}

/** A record whose content is one list; the list object stays the same for the record's life. */
export class ItemCollectionEntityBase<T> extends EntityBase {
  readonly #items: T[] = [];

  get Items(): T[] {
    return this.#items;
  }

  set Items(newItems: T[]) {
    this.replaceCollection(newItems);
  }

  get _Items(): T[] {
    return this.#items;
  }

  set _Items(newItems: T[]) {
    this.replaceCollection(newItems);
  }

  sort(mayStandBefore: MayStandBefore<T>) {
    sortCollection(this.#items, mayStandBefore);
  }

  replaceCollection(newItems: T[]): T[] {
    return replaceContent(this.#items, newItems);
  }
}
