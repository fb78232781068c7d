import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A kind of work under which drivers register their hours. */
@persisted
export class EoActivity extends EntityBase {
  @field("bool") Driving = false;
  @field("bool") Profit = false;
  @field("string") Name = "";

  static new(fields: Partial<EoActivity>): EoActivity {
    return make(EoActivity, fields);
  }
}

@persisted
@itemsOf(EoActivity)
export class EoActivities extends CompanyBasedLookupEntity<EoActivity> {}

@persisted
export class EoActivitiesState extends PersistedEntityBase {}

@itemsOf(EoActivity)
export class EoQVActivities extends ItemCollectionEntityBase<EoActivity> {}

export class EoQVResponseActivities extends QuorvaMsgEntityBase {
  static readonly brings = ["Activities"];
  @field() Activities = new EoQVActivities();
}
