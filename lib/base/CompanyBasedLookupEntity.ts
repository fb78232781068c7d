import { CompanyBasedEntity } from "./CompanyBasedEntity";
import { withItems } from "./ItemCollectionEntityBase";

const lookupIndexes = [["CompanyId", "Id"]];

/** A company's stored reference table; subclasses say with `itemsOf` what its list holds. */
export class CompanyBasedLookupEntity<T> extends withItems(CompanyBasedEntity)<T> {
  constructor() {
    super(lookupIndexes);
  }
}
