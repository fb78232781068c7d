import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A telephone number that the office offers its drivers. */
@persisted
export class EoDialNumber extends EntityBase {
  @field("string") Name = "";
  @field("string") Number = "";

  static new(fields: Partial<EoDialNumber>): EoDialNumber {
    return make(EoDialNumber, fields);
  }
}

@persisted
@itemsOf(EoDialNumber)
export class EoDialNumbers extends CompanyBasedLookupEntity<EoDialNumber> {}

@persisted
export class EoDialNumbersState extends PersistedEntityBase {}

@itemsOf(EoDialNumber)
export class EoQVDialNumbers extends ItemCollectionEntityBase<EoDialNumber> {}

export class EoQVResponseDialNumbers extends QuorvaMsgEntityBase {
  static readonly brings = ["DialNumbers"];
  @field() DialNumbers = new EoQVDialNumbers();
}
