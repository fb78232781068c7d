import { CompanyTable } from "./CompanyTable";
import { withItems } from "./ItemCollectionEntityBase";

const lookupIndexes = [["CompanyId", "Id"]];

/** A company's stored reference table; subclasses say with `itemsOf` what its list holds. */
export class CompanyBasedLookupEntity<T> extends withItems(CompanyTable)<T> {
  constructor() {
    super(lookupIndexes);
  }
}
