import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sensitiveField } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A driver of the company. */
@persisted
export class EoOperator extends EntityBase {
  /** A digest of his password, by which a second driver is recognised also without a connection: see `keptDigest`. */
  @sensitiveField("string") Cypher = "";
  @field("string") LoginName = "";
  @field("int") OperatorId = 0;
  @field("string") Name = "";

  static new(fields: Partial<EoOperator>): EoOperator {
    return make(EoOperator, fields);
  }
}

@persisted
@itemsOf(EoOperator)
export class EoOperators extends CompanyBasedLookupEntity<EoOperator> {}

@persisted
export class EoOperatorsState extends PersistedEntityBase {}

@itemsOf(EoOperator)
export class EoQVOperators extends ItemCollectionEntityBase<EoOperator> {}

export class EoQVResponseOperators extends QuorvaMsgEntityBase {
  static readonly brings = ["Operators"];
  @field() Operators = new EoQVOperators();
}
