import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { OfficeRecord } from "../../base/OfficeRecord";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A load carrier: a pallet, a box, a roll container. */
@persisted
export class EoPacking extends EntityBase {
  /** What one is worth; 0 when no money is involved. */
  @field("int") Amount = 0;
  @field("string") Name = "";

  static new(fields: Partial<EoPacking>): EoPacking {
    return make(EoPacking, fields);
  }
}

/** The company's packings. */
@persisted
export class EoPackingList extends OfficeRecord {
  /** Not a number until the lists are here, so that it equals no version. */
  override Sequence = Number.NaN;
  /** What drivers hand over and take back. */
  @field(EoPacking) PackingList: EoPacking[] = [];
  /** What a single good can be packed in. */
  @field(EoPacking) PackagingForGoodEditing: EoPacking[] = [];

  constructor() {
    super([["Id"]]);
  }
}

@persisted
export class EoPackingState extends PersistedEntityBase {}

@itemsOf(EoPacking)
export class EoQVPackingList extends ItemCollectionEntityBase<EoPacking> {}

export class EoQVResponsePackingList extends QuorvaMsgEntityBase {
  static readonly brings = ["PackingList"];
  @field() PackingList = new EoQVPackingList();
  @field() PackagingForGoodEditing = new EoQVPackingList();
}
