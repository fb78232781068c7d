import { CompanyBasedEntity } from "../../base/CompanyBasedEntity";
import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { persisted } from "../../base/entityRegistry";
import { itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, registered } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A logo that the device has or is getting. Its picture lies in a file. */
@persisted
export class EoLogo extends CompanyBasedEntity {
  @field("int") LogoId = 0;
  override Sequence = -1;
  /** Milliseconds since 1970. */
  @field("int") LastUsed = Date.now();
  /** The address under which the page can show the picture, once it is there. */
  Url = "";

  constructor() {
    super([["CompanyId", "LogoId"]]);
  }
}

/** Several in one record; each is stored by itself. */
@registered
@itemsOf(EoLogo)
export class EoLogos extends CompanyBasedLookupEntity<EoLogo> {}

@persisted
export class EoLogosState extends PersistedEntityBase {}

export class EoQVResponseLogo extends QuorvaMsgEntityBase {
  @field("int") LogoId = 0;
  /** The picture as Base64, possibly with line breaks. */
  @field("string") Data = "";

  static new(fields: Partial<EoQVResponseLogo>): EoQVResponseLogo {
    return make(EoQVResponseLogo, fields);
  }
}
