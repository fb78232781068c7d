import { type EoQVStorePod, StorePodTaskState } from "../../lib/library/tasks/records/EoQVStorePod";
import type { EoQVTraces } from "../../lib/library/traces/EoQVTraces";
import type { ZQPhotoUpload } from "../../lib/selftest/backEnd/ZQDataSet";

/** What a driver did, or what his company heard of it: each kind of work in its order. */
export interface Ledger {
  /** The tasks by their ids: what the driver began first may go out first, whenever he completed it. */
  completed: string[];
  /**
   * By their goods: only the scans of one good have an order, and each tells its moment. Within one second a driver can
   * scan a good for two orders, when the second has just come to his stop.
   */
  scans: string[];
  messages: string[];
  /** In the order of their names. */
  pictures: string[];
}

declare global {
  /** Where the page tells the walker what the driver did. */
  var noteWork: (kind: keyof Ledger, entry: string, isUndone?: boolean) => Promise<void>;
}

export const isFirst = (entry: string, i: number, entries: readonly string[]) => entries.indexOf(entry) === i;

export const byGood = (scans: readonly string[]) =>
  scans.toSorted((one, other) => barcodeOf(one).localeCompare(barcodeOf(other)));

const barcodeOf = (scan: string) => scan.split(" ", 1).join();

/** Runs in the page once the app is there. */
export function followWork() {
  const { Chat, ConsolidatedTasks, Pictures, Traces } = m.Session;
  const note = (...work: Parameters<typeof noteWork>) => {
    if (!m.Session.InTutorialMode) void noteWork(...work);
  };
  // Also one that he has completed before.
  ConsolidatedTasks.OnTaskStarted.subscribeToEvent(null, ({ Tasks }) => {
    for (const { TaskId } of Tasks) note("completed", `${TaskId}`, true);
  });
  ConsolidatedTasks.OnTaskCompleted.subscribeToEvent(null, ({ Tasks }) => {
    for (const { TaskId } of Tasks) note("completed", `${TaskId}`);
  });
  Traces.OnTraceAdded.subscribeToEvent(null, ({ BarcodeScanned, Moment, TaskId, TraceTypeId }) => {
    if (TraceTypeId) note("scans", `${BarcodeScanned} ${Moment} ${TraceTypeId} for ${TaskId ?? 0}`);
  });
  Chat.OnNewChatMessage.subscribeToEvent(null, ({ Inbound, ChatMessage }) => {
    if (!Inbound) note("messages", ChatMessage);
  });
  Pictures.OnPictureAdded.subscribeToEvent(null, ({ FileName }) => note("pictures", FileName));
  Pictures.OnPictureDeleted.subscribeToEvent(null, ({ FileName }) => note("pictures", FileName, true));
}

/**
 * What the company has got. A message comes again when its answer was lost, in the same words. Whether it has heard that
 * a stop was done which the driver has opened again is chance.
 */
export function ledgerOfCompany(
  received: readonly Record<string, unknown>[],
  uploads: readonly ZQPhotoUpload[],
  openTasks: readonly string[],
): Ledger {
  const withoutId = (message: object) => JSON.stringify({ ...message, Id: 0 });
  const messages = [...new Map(received.map((message) => [withoutId(message), message])).values()];
  const ofType = <Message>(type: string) =>
    messages.filter((message) => message.type === type) as unknown as Message[];
  return {
    completed: ofType<EoQVStorePod>("StorePod")
      .filter(({ TaskStateId }) => TaskStateId === StorePodTaskState.Completed)
      .map(({ TaskId }) => `${TaskId}`)
      .filter((taskId, i, all) => isFirst(taskId, i, all) && !openTasks.includes(taskId))
      .sort(),
    scans: byGood(
      ofType<EoQVTraces>("Traces").flatMap(({ Traces }) =>
        Traces.Items.map(
          ({ BarcodeScanned, Moment, TaskId, TraceTypeId }) =>
            `${BarcodeScanned} ${Moment} ${TraceTypeId} for ${TaskId ?? 0}`,
        ),
      ),
    ),
    messages: ofType<{ ChatMessage: string }>("ChatMessageSend").map(({ ChatMessage }) => ChatMessage),
    pictures: uploads
      .filter(({ Content, Filesize }) => Content.length === Filesize)
      .map(({ Filename }) => Filename)
      .sort(),
  };
}

/** Runs in the page: the form and the scans of each stop that the driver has begun. */
export async function entriesAtStops() {
  if (!m.Session.SessionDataLoaded) throw new Error("His data still load.");
  return m.Session.ConsolidatedTasks.Items.filter((stop) => stop.IsStarted && !stop.IsCompleted).map(
    ({ Storage, Tasks }) => {
      const { Comment, Name, ReferenceOur, Signature } = Storage.Completion;
      return {
        taskIds: Tasks.map(({ TaskId }) => TaskId),
        entered: JSON.stringify({ Comment, Name, ReferenceOur, Signature }),
      };
    },
  );
}

/** Runs in the page: they go out once the driver has completed the stop that they show. */
export const picturesOfOpenStops = () =>
  m.Session.Pictures.Items.filter(({ State }) => State === "Waiting").map(({ FileName }) => FileName);
