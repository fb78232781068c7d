import { ItemCollectionEntityBase, itemsOf } from "../../../base/ItemCollectionEntityBase";
import { EoTaskDetails } from "./EoTaskDetails";
import type { EoTaskSettings } from "./EoTaskSettings";

/** A task as it arrives. One that brings no settings has none, so that it can take the company's. */
class ReceivedTaskDetails extends EoTaskDetails {
  override Settings: EoTaskSettings | null = null;
}

@itemsOf(ReceivedTaskDetails)
export class EoQVTaskItems extends ItemCollectionEntityBase<EoTaskDetails> {}
