import type { EntityBase } from "../../lib/base/EntityBase";
import { isoDateIsValid } from "../../lib/helpers/dates";
import { RideEventType } from "../../lib/library/rides/EoQVChangeOfRide";
import type { EoTaskDetails } from "../../lib/library/tasks/records/EoTaskDetails";
import type { ZQDataSet } from "../../lib/selftest/backEnd/ZQDataSet";
import { printOf } from "./photos";

/** What a driver leaves of a task. */
export interface TaskRecord {
  name: string;
  /** Of the signature. */
  strokes: number;
  /** 0 where all went well, -1 where nobody asked. */
  problem: number;
  /** Units, by packing. */
  packaging: Record<number, { delivered: number; pickedUp: number }>;
}

/**
 * A driver's day as he would tell it, or as his company has it. Each list holds things of one kind in the order in which
 * he did them.
 */
export interface DayRecord {
  hours: string[];
  rides: string[];
  /** The tasks at which he worked. */
  visits: number[];
  /** All that are planned for him, also those that he never began. */
  tasks: Record<number, TaskRecord>;
  /** What he found, by good. */
  scans: Record<string, string[]>;
  /** In no order: the app sends them as it finds them. */
  pictures: string[];
  refuelling: string[];
  answers: string[];
  /** What he wrote to the office, and read of it. */
  written: string[];
  read: string[];
}

export function dayAtCompany(data: ZQDataSet): DayRecord {
  const tasks = data.Tasks.Tasks.Items;
  const messages = data.ChatMessages;
  return {
    hours: hoursOf(data),
    rides: once(data.ChangeOfRides).map(({ EventType, MileageKms, RideId }) =>
      rideChange(RideId, EventType === RideEventType.StartOfRide ? "starts" : "ends", MileageKms),
    ),
    visits: tasks
      .filter(({ Completion }) => isoDateIsValid(Completion.DateTimeBegin))
      .sort((one, other) => one.Completion.DateTimeBegin.localeCompare(other.Completion.DateTimeBegin))
      .map(({ TaskId }) => TaskId),
    tasks: Object.fromEntries(tasks.map((task) => [task.TaskId, taskAtCompany(task)])),
    scans: scansOf(data),
    pictures: data._PhotoUploads.map(({ Content, TaskIds }) => printOf(Content, TaskIds)).sort(),
    refuelling: once(data.RefuellingStops).map(({ Amount, Litres, MileageKms }) =>
      refuelled(Litres, Amount, MileageKms),
    ),
    answers: once(data.QuestionnaireAnswers).flatMap(({ ActiveTaskId, Answers }) =>
      Answers.Items.map(({ Value }) => answered(Value, ActiveTaskId)),
    ),
    written: messages.filter(({ Inbound }) => Inbound).map(({ ChatMessage }) => ChatMessage),
    read: messages.filter(({ IsRead }) => IsRead).map(({ ChatMessage }) => ChatMessage),
  };
}

export function taskAtCompany({ Completion, PackageTransactions }: EoTaskDetails): TaskRecord {
  const { Name, ProblemstatusId, Signature } = Completion;
  return {
    name: Name,
    strokes: Signature ? Signature.split("n").length : 0,
    problem: ProblemstatusId,
    packaging: Object.fromEntries(
      PackageTransactions.Items.map(({ PackingId, TransferIn, TransferOut }) => [
        PackingId,
        { delivered: TransferOut, pickedUp: TransferIn },
      ]),
    ),
  };
}

/** Unknown time belongs to what came after it, and what is said again has only gone on. */
function hoursOf({ ActivityChanges }: ZQDataSet): string[] {
  return once(ActivityChanges)
    .filter(({ ActivityId }) => ActivityId >= 0)
    .map(({ ActivityId, RideId, TaskId }) => hours(ActivityId, RideId, TaskId))
    .filter((entry, i, entries) => entry !== entries[i - 1]);
}

function scansOf({ Traces }: ZQDataSet): Record<string, string[]> {
  const scans: Record<string, string[]> = {};
  for (const { BarcodeScanned, TaskId, TraceTypeId } of once(Traces).flatMap(
    (message) => message.Traces.Items,
  )) {
    scans[BarcodeScanned] = [...(scans[BarcodeScanned] ?? []), scanned(TraceTypeId, TaskId)];
  }
  return scans;
}

/** A message comes again when its answer was lost. The same words are the same thing. */
function once<Message extends EntityBase>(messages: readonly Message[]): Message[] {
  const wordsOf = (message: Message) => Object.assign(message.clone(), { Id: 0 }).toJSON();
  return [...new Map(messages.map((message) => [wordsOf(message), message])).values()];
}

// In these words both sides tell it.

export const hours = (activityId: number, rideId: number, taskId = 0) =>
  `activity ${activityId}, ride ${rideId}, task ${taskId}`;
export const rideChange = (rideId: number, change: "starts" | "ends", kilometers: number) =>
  `ride ${rideId} ${change} at ${kilometers} km`;
export const scanned = (traceTypeId: number, taskId = 0) => `result ${traceTypeId}, task ${taskId}`;
export const refuelled = (litres: number, amount: number, kilometers: number) =>
  `${litres} l for € ${amount} at ${kilometers} km`;
export const answered = (value: readonly unknown[], taskIds: readonly number[]) =>
  `${value}, task ${taskIds}`;
