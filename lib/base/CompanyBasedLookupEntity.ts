import { withItems } from "./ItemCollectionEntityBase";
import { OfficeRecord } from "./OfficeRecord";

const lookupIndexes = [["CompanyId", "Id"]];

/** A company's stored reference table; subclasses say with `itemsOf` what its list holds. */
export class CompanyBasedLookupEntity<T> extends withItems(OfficeRecord)<T> {
  constructor() {
    super(lookupIndexes);
  }
}
