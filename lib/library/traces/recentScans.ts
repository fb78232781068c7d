import { isoDateToUnixTimestamp } from "../../helpers/dates";
import type { EoTrace } from "./EoTrace";

export const DUPLICATE_SCAN_IGNORE_SECONDS = 10;

/** Whether the same text was scanned a moment ago, by accident as it seems. Without a text nobody can tell. */
export function isDuplicate(traces: readonly EoTrace[], barcode: string): boolean {
  return barcode !== "" && traces.some((trace) => trace.BarcodeScanned === barcode && isRecent(trace));
}

/** What is neither to be sent nor recent serves nobody any more. */
export function withoutOldScans(traces: readonly EoTrace[]): EoTrace[] {
  return traces.filter((trace) => trace.RM_SendTrace.IsDirty || isRecent(trace));
}

function isRecent({ Moment }: EoTrace): boolean {
  // Also in the other direction: after the clock was set back, a scan would be ignored for as long.
  const distance = Math.abs(Date.now() - isoDateToUnixTimestamp(Moment));
  return distance <= DUPLICATE_SCAN_IGNORE_SECONDS * 1000;
}
