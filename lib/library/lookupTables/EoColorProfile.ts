import { CompanyBasedEntity } from "../../base/CompanyBasedEntity";
import { persisted } from "../../base/entityRegistry";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";

/** The colours that the company gave the app. */
@persisted
export class EoColorProfile extends CompanyBasedEntity {
  override Sequence = -1;
  /** JSON of one record: "rgb(245,133,31)" by the name of the colour. Empty: the app's own colours. */
  @field("string") Data = "";

  constructor() {
    super([["CompanyId"]]);
  }

  /** By name. A profile that can't be read gives none. */
  get Colors(): Readonly<Record<string, unknown>> {
    try {
      return Object(JSON.parse(this.Data || "{}"));
    } catch {
      return {};
    }
  }
}

@persisted
export class EoColorProfilesState extends PersistedEntityBase {}

export class EoQVResponseColorProfile extends QuorvaMsgEntityBase {
  /** "irSuccess" when there is a profile. */
  @field("string") Success = "";
  @field("string") Data = "";
}
