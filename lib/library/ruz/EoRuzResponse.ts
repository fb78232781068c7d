import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { itemsOf } from "../../base/ItemCollectionEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { EoQuorvaHost } from "./EoQuorvaHost";

/** The answer of the company lookup. */
@itemsOf(EoQuorvaHost)
export class EoRuzResponse extends CompanyBasedLookupEntity<EoQuorvaHost> {
  @field("string") type = "";
  /** A newer version of the app exists. */
  @field("bool") UpdateAvailable = false;
  /** The service does not know the company. */
  @field("bool") Unknown = false;
}
