import { persisted } from "../../base/entityRegistry";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { ScannedBarcodeResult } from "./ScannedBarcodeResult";

@persisted
export class EoTracesState extends PersistedEntityBase {
  /** The scan that has not become a trace yet. */
  @field(ScannedBarcodeResult) PreparedScanInfo: ScannedBarcodeResult | null = null;
}
