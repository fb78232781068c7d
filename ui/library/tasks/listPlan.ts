/** How the task list groups the driver's stops under their rides, and which ride can be started or ended there. */
import type { EoRide } from "../../../lib/library/lookupTables/EoRide";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";

/** A shuttle between depots, a ride that begins with scanning its load at the depot, or any other. */
type RideKind = "isLineHaul" | "isLastMile" | "";
/** How a ride stands to the one that runs; nothing while none does. */
type RideState = "rideStarted" | "otherRide" | "";

export interface RideEntry {
  readonly type: "ride";
  readonly key: string;
  readonly ride: EoRide;
  readonly kind: RideKind;
  readonly state: RideState;
  readonly isOld: boolean;
  readonly canStart: boolean;
  /** It should run by now. */
  readonly isDue: boolean;
}

export interface StopEntry {
  readonly type: "stop";
  readonly key: string;
  readonly stop: EoConsolidatedTask;
  readonly state: RideState;
  readonly isOld: boolean;
}

export interface EndEntry {
  readonly type: "end";
  readonly key: string;
  readonly rideId: number;
  readonly isLineHaul: boolean;
  /** Whose stops end here; nothing where none of them is listed. */
  readonly ride?: EoRide;
}

export type ListEntry = RideEntry | StopEntry | EndEntry;

export interface DriversDay {
  readonly stops: readonly EoConsolidatedTask[];
  rideOf(stop: EoConsolidatedTask): EoRide | undefined;
  /** There is nothing left to do for him. */
  isOld(stop: EoConsolidatedTask): boolean;
  /** The one that runs or starts next. */
  readonly dueRideId: number | undefined;
  /** Null while none runs. */
  readonly currentRideId: number | null;
  /** He may only look at the plan. */
  readonly isReview: boolean;
  readonly scansDepotLoad: boolean;
}

const { depotRideStart, depotRideEnd, depotLoadScanning } = TaskTypesIdEx;

export function rideKindOf(stop: EoConsolidatedTask, scansDepotLoad: boolean): RideKind {
  if (!stop.isFakeTask()) return "";
  if (stop.TaskTypeIdEx === depotRideStart || stop.TaskTypeIdEx === depotRideEnd) return "isLineHaul";
  return stop.TaskTypeIdEx === depotLoadScanning && scansDepotLoad ? "isLastMile" : "";
}

/** In the order of the list. A ride whose stops are mixed with those of another has a heading above each part. */
export function planList(day: DriversDay): ListEntry[] {
  const running = day.isReview ? null : day.currentRideId;
  const old = new Set(day.stops.filter((stop) => day.isOld(stop)));
  const open = new Set(day.stops.filter((stop) => !old.has(stop)).map(({ RideId }) => RideId));
  const entries = partsOfRides(day.stops).flatMap((part) => [
    ...headingOf(part, running, open, day),
    ...part.stops.map((stop) => stopEntry(stop, running, old.has(stop))),
    ...endOf(part, running, day),
  ]);
  if (!running || entries.some(({ type }) => type === "end")) return entries;
  // Somewhere the driver must be able to end it.
  return [{ type: "end", key: "end", rideId: running, isLineHaul: false }, ...entries];
}

/** Neighbouring stops of the same ride. */
interface RidePart {
  /** Stays the same while other rides come and go. */
  readonly key: string;
  readonly first: EoConsolidatedTask;
  readonly stops: EoConsolidatedTask[];
}

function partsOfRides(stops: readonly EoConsolidatedTask[]): RidePart[] {
  const parts: RidePart[] = [];
  const counts = new Map<number, number>();
  for (const stop of stops) {
    const last = parts.at(-1);
    if (last?.first.RideId === stop.RideId) {
      last.stops.push(stop);
      continue;
    }
    const count = (counts.get(stop.RideId) ?? 0) + 1;
    counts.set(stop.RideId, count);
    parts.push({ key: `${stop.RideId}.${count}`, first: stop, stops: [stop] });
  }
  return parts;
}

/** None for what belongs to no ride, or to one that the office hasn't sent. */
function headingOf(
  { key, first }: RidePart,
  running: number | null,
  open: ReadonlySet<number>,
  day: DriversDay,
): RideEntry[] {
  const ride = day.rideOf(first);
  if (!ride) return [];
  const { RideId } = ride;
  return [
    {
      type: "ride",
      key: `ride${key}`,
      ride,
      kind: rideKindOf(first, day.scansDepotLoad),
      state: stateOf(RideId, running),
      isOld: RideId !== day.currentRideId && !open.has(RideId),
      canStart: !day.isReview && !day.currentRideId,
      isDue: RideId === day.dueRideId,
    },
  ];
}

const stopEntry = (stop: EoConsolidatedTask, running: number | null, isOld: boolean): StopEntry => ({
  type: "stop",
  key: `stop${stop.TaskId}`,
  stop,
  state: stateOf(stop.RideId, running),
  isOld,
});

function endOf({ key, first, stops }: RidePart, running: number | null, day: DriversDay): EndEntry[] {
  const ride = day.rideOf(first);
  if (first.RideId !== running || !ride) return [];
  const isLineHaul = rideKindOf(stops.at(-1) ?? first, day.scansDepotLoad) === "isLineHaul";
  return [{ type: "end", key: `end${key}`, rideId: running, isLineHaul, ride }];
}

function stateOf(rideId: number, running: number | null): RideState {
  if (!running) return "";
  return rideId === running ? "rideStarted" : "otherRide";
}
