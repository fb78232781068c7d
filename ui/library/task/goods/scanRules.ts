/** What a scan makes of a good, and what becomes of a barcode that no good of the stop has. */
import type { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import type { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { ScannedBarcodeResult } from "../../../../lib/library/traces/ScannedBarcodeResult";

/** What has become of a scan; each has a look of its own: "flash-newTrace". */
export type ColliScanResult = "newTrace" | "existingTrace" | "foundButNoTrace" | "notFound" | "scanAborted";

type Traced = Pick<EoTaskGood, "GoodId" | "TraceTypeId">;

/** The good has one of the results that count at this stop. */
export const doesGoodAlreadyHaveTrace = (
  { TraceTypeId }: Pick<Traced, "TraceTypeId">,
  availableTraceTypes: readonly EoTraceType[],
) => availableTraceTypes.some((type) => type.TraceTypeId === TraceTypeId);

/** The result that the driver sees now: the last scan's isn't on its good yet. */
export function getPreviousTraceTypeId(good: Traced, preparedScan: ScannedBarcodeResult | null): number {
  const prepared = preparedScan?.GoodId === good.GoodId ? preparedScan.TraceTypeId : 0;
  return prepared || good.TraceTypeId || 0;
}

export interface Suggestion {
  readonly traceTypeId: number;
  readonly result: ColliScanResult;
}

/** A good keeps the result that it has, unless the driver has chosen another one. */
export function suggestTrace(scan: {
  readonly hasTrace: boolean;
  /** 0 where the driver hasn't chosen. */
  readonly chosenId: number;
  readonly previousId: number;
  readonly defaultId: number;
}): Suggestion {
  const traceTypeId = scan.chosenId || (scan.hasTrace ? scan.previousId : scan.defaultId);
  if (traceTypeId <= 0) return { traceTypeId, result: "foundButNoTrace" };
  return { traceTypeId, result: scan.hasTrace ? "existingTrace" : "newTrace" };
}

/** What the driver may do with a good that nobody has announced. */
export interface UnknownGoodRules {
  readonly takesReturns: boolean;
  readonly canAddToOrder: boolean;
}

/** What he is asked; nothing where such a good has no place. */
export function questionForUnknown(
  { FirstTask, TaskTypeIdEx }: Pick<EoConsolidatedTask, "FirstTask" | "TaskTypeIdEx">,
  { takesReturns, canAddToOrder }: UnknownGoodRules,
): "whatToDo" | "addToOrder" | undefined {
  if (TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning) return undefined;
  if (takesReturns && FirstTask.IsUnloadTask) return "whatToDo";
  return canAddToOrder ? "addToOrder" : undefined;
}
