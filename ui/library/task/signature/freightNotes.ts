/** The electronic consignment notes of a stop: each of its orders can have one. */
import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";

type Stop = Pick<EoConsolidatedTask, "Tasks" | "Storage">;

export function freightNotesOf({ Tasks }: Pick<Stop, "Tasks">): string[] {
  const ids = Tasks.map(({ Details }) => Details.TransFollowFreightDocumentId);
  return [...new Set(ids.filter((id) => !isNullEmptyOrWhiteSpace(id)))];
}

/** The office may replace a note that was signed already. */
export function unsignedNotesOf(stop: Stop): string[] {
  const { SignedFreightDocuments: signed, ZIZUSigned } = stop.Storage;
  // Nobody knows which, and none can be signed twice.
  if (ZIZUSigned && !signed.length) return [];
  return freightNotesOf(stop).filter((id) => !signed.includes(id));
}

/** Who has signed them all has signed for the stop. */
export const areNotesSigned = (stop: Stop) => stop.Storage.ZIZUSigned && !unsignedNotesOf(stop).length;
