/** What of an office's change the driver is told about. */
import { debugLog } from "../../../helpers/debugLog";
import { sameContent } from "../../../helpers/sameContent";
import { stringifyToJson } from "../../../helpers/serialization";
import type { EoTaskDetails } from "../records/EoTaskDetails";
import type { EoTaskGood } from "../records/EoTaskGood";

const visibleTaskFields: (keyof EoTaskDetails)[] = [
  "Client",
  "Address",
  "Requested",
  "ReferenceOur",
  "ReferenceYour",
  "Instructions",
  "CashOnDelivery",
  "PackageTransactions",
  "TaskTypeIdEx",
  "TaskTypeId",
  "OrderId",
  "InformationFromTemplate",
];

const visibleGoodFields: (keyof EoTaskGood)[] = [
  "Parts",
  "Weight",
  "Barcode",
  "Notes",
  "Contents",
  "Width",
  "Packing",
  "Depth",
  "Height",
  "SenderAddress",
  "Characteristics",
];

/** The names of the changed fields. Fields that are ignored are never among them. */
export function taskHasVisibleChanges(
  before: EoTaskDetails,
  after: EoTaskDetails,
  ignored: readonly string[] = [],
): string[] {
  const changed = visibleTaskFields.filter((name) => !ignored.includes(name) && differs(before, after, name));
  if (isNoteReplaced(before, after)) changed.push("TransFollowFreightDocumentId");
  for (const name of changed) {
    debugLog(
      "TASK_CHANGED",
      () => `${name}: ${stringifyToJson(before[name])} -> ${stringifyToJson(after[name])}`,
    );
  }
  return changed;
}

/** He may have signed the one before, and has to sign anew. */
function isNoteReplaced(before: EoTaskDetails, after: EoTaskDetails): boolean {
  const [old, updated] = [before, after].map((details) => details.TransFollowFreightDocumentId);
  return Boolean(old && updated) && old !== updated;
}

export function goodHasVisibleChanges(before: EoTaskGood, after: EoTaskGood): boolean {
  return visibleGoodFields.some((name) => differs(before, after, name));
}

/** A value that comes or goes is no change of it. */
function differs<T>(before: T, after: T, name: keyof T): boolean {
  const [old, updated] = [before[name] ?? null, after[name] ?? null];
  return old !== null && updated !== null && !sameContent(old, updated);
}
