/*
 * Narrows the traces controller to the members that users of this interface can reach.
 */
import type { TracesController } from "./TracesController";

/** The driver's scans of goods, and which results a scan can have. */
export interface HasTraces {
  /**
   * Pick takes the signatures from the class, so a member that is renamed there no longer compiles
   * here until this list follows.
   */
  readonly Traces: Pick<
    TracesController,
    | "addColli"
    | "addExtraColli"
    | "addReturnColli"
    | "addScannedBarcode"
    | "addScannedBarcodeWithoutTask"
    | "findGoodForScannedBarcode"
    | "getPreparedScanInfo"
    | "giveDefaultTraceTypeIdForTask"
    | "giveExtendedTraceTypesPerTaskType"
    | "giveTraceTypeIdsForTask"
    | "giveTraceTypeIdUnknownForTask"
    | "giveTraceTypesForTask"
    | "traceTypesOfScanned"
    | "HaveTraces"
    | "Items"
    | "lookupBarcode"
    | "OnTraceAdded"
    | "processPreparedScanInfo"
    | "setNewPreparedScanInfo"
    | "validateExtendedTraceTypesPerTaskType"
  >;
}
