/*
 * Holds the vehicles of a company as records, as the persisted table and as the list that a server
 * message carries. `EoVehicleList` and `EoQVVehicles` hold the same `EoVehicle` records, but only
 * the first is marked as persisted.
 */
import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

@persisted
export class EoVehicle extends EntityBase {
  @field("string") Model = "";
  /** A planned ride names its vehicle by this text. */
  @field("string") LicenceNumber = "";
  /**
   * A text, although its default looks like a number: compare it with "0", not with 0.
   */
  @field("string") Number = "0";
  @field("string") Brand = "";

  static new(fields: Partial<EoVehicle>): EoVehicle {
    return make(EoVehicle, fields);
  }
}

@persisted
@itemsOf(EoVehicle)
export class EoVehicleList extends CompanyBasedLookupEntity<EoVehicle> {}

@persisted
export class EoVehiclesState extends PersistedEntityBase {}

@itemsOf(EoVehicle)
export class EoQVVehicles extends ItemCollectionEntityBase<EoVehicle> {}

export class EoQVResponseVehicles extends QuorvaMsgEntityBase {
  static readonly brings = ["Vehicles"];
  @field() Vehicles = new EoQVVehicles();
}
