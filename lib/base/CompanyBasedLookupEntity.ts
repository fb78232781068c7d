import { replaceContent } from "../helpers/array";
import { type MayStandBefore, sortCollection } from "../helpers/sorting";
import { CompanyBasedEntity } from "./CompanyBasedEntity";

const lookupIndexes = [["CompanyId", "Id"]];

/** A company's stored reference table; subclasses say with `itemsOf` what its list holds. */
export class CompanyBasedLookupEntity<T> extends CompanyBasedEntity {
  readonly #items: T[] = [];

  constructor() {
    super(lookupIndexes);
  }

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
