import { field } from "../helpers/fieldRegistry";
import { PersistedEntityBase } from "./PersistedEntityBase";

/** A stored record that belongs to one company. */
export class CompanyBasedEntity extends PersistedEntityBase {
  /** `Id` of the stored company settings record of that company on this device. */
  @field("int") CompanyId = 0;
  @field("int") Sequence = 0;

  constructor(indexes?: readonly (readonly string[])[]) {
    super(indexes);
  }
}
