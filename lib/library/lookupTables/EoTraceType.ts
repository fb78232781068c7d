/*
 * Holds the stages that goods pass through, as single records, as the company's stored table and
 * as the list inside a server message. `EoQVResponseTraceTypes` brings an `EoQVTraceTypes`, while
 * `EoTraceTypes` is the persisted collection; both hold the same `EoTraceType` records. The text
 * in `brings` equals the name of the field that carries the list.
 */
import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A stage in the handling of goods that a scan records. */
@persisted
export class EoTraceType extends EntityBase {
  /** One number of three bytes. */
  @field("int") Color = 0;
  @field("int") Percentage = 0;
  @field("string") Description = "";
  @field("int") TraceTypeId = 0;

  static new(fields: Partial<EoTraceType>): EoTraceType {
    return make(EoTraceType, fields);
  }

  /**
   * Built at each read and not a registered field: 50 and "Loaded" give "50% Loaded".
   */
  get Title(): string {
    return `${this.Percentage}% ${this.Description}`;
  }
}

@persisted
@itemsOf(EoTraceType)
export class EoTraceTypes extends CompanyBasedLookupEntity<EoTraceType> {}

@persisted
export class EoTraceTypesState extends PersistedEntityBase {}

@itemsOf(EoTraceType)
export class EoQVTraceTypes extends ItemCollectionEntityBase<EoTraceType> {}

export class EoQVResponseTraceTypes extends QuorvaMsgEntityBase {
  static readonly brings = ["TraceTypes"];
  @field() TraceTypes = new EoQVTraceTypes();
}
