import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** What a task of a company's own type comes down to. */
export enum TaskKind {
  unknown = 0,
  load = 1,
  unload = 2,
  universal = 3,
}

/** A task type of the company; its `Id` is what tasks carry as `TaskTypeIdEx`. */
@persisted
export class EoTaskTypeEx extends EntityBase {
  /** The activity that starts with a task of this type. */
  @field("int") ActivityId = 0;
  @field("int") TaskTypeId: number = TaskKind.unknown;
  @field("string") Name = "onbekend";
  @field("string") Code = "?";

  static new(fields: Partial<EoTaskTypeEx>): EoTaskTypeEx {
    return make(EoTaskTypeEx, fields);
  }
}

@persisted
@itemsOf(EoTaskTypeEx)
export class EoTaskTypesEx extends CompanyBasedLookupEntity<EoTaskTypeEx> {}

@persisted
export class EoTaskTypesState extends PersistedEntityBase {}

@itemsOf(EoTaskTypeEx)
export class EoQVTaskTypesEx extends ItemCollectionEntityBase<EoTaskTypeEx> {}

export class EoQVResponseTaskTypeExList extends QuorvaMsgEntityBase {
  static readonly brings = ["TaskTypeExList"];
  @field() TaskTypeExList = new EoQVTaskTypesEx();
}
