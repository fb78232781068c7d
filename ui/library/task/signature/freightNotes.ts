/** The electronic consignment notes of a stop: each of its orders can have one. */
import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/EoConsolidatedTask";

type Stop = Pick<EoConsolidatedTask, "Tasks" | "Storage">;

export function freightNotesOf({ Tasks }: Pick<Stop, "Tasks">): string[] {
  const ids = Tasks.map(({ Details }) => Details.TransFollowFreightDocumentId);
  return [...new Set(ids.filter((id) => !isNullEmptyOrWhiteSpace(id)))];
}

/** The office may replace a note that was signed already. */
export const unsignedNotesOf = (stop: Stop) =>
  freightNotesOf(stop).filter((id) => !stop.Storage.SignedFreightDocuments.includes(id));

/** Who has signed them all has signed for the stop. */
export const areNotesSigned = (stop: Stop) => stop.Storage.ZIZUSigned && !unsignedNotesOf(stop).length;
