/*
 * Checks in which order a driver gets headings, stops and the rows that end a ride, and in which
 * state. Stops are made from bare ids, a day is laid over the defaults, and each planned entry is
 * turned into a few words, so that a whole list can be compared as one sentence.
 */
import { expect, test } from "vitest";
import { EoRide } from "../../../lib/library/lookupTables/EoRide";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import { EoTask } from "../../../lib/library/tasks/records/EoTask";
import { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { type DriversDay, type ListEntry, planList } from "./listPlan";

const { depotLoadScanning, depotRideEnd, depotRideStart, deliver } = TaskTypesIdEx;

/** Rides 1 to 8 are planned; a stop is old when its id is above 100. */
function plan(stops: [taskId: number, rideId: number, type?: number][], day: Partial<DriversDay> = {}) {
  const make = ([TaskId, RideId, TaskTypeIdEx = deliver]: (typeof stops)[number]) => {
    const task = new EoTask();
    Object.assign(task.Details, { TaskId, RideId, TaskTypeIdEx });
    return EoConsolidatedTask.new(task);
  };
  const entries = planList({
    stops: stops.map(make),
    // Ride 9 is unknown here while a stop may still name it: it gets no heading, and its end row
    // stands alone.
    rideOf: ({ RideId }) => (RideId > 0 && RideId < 9 ? EoRide.new({ RideId }) : undefined),
    isOld: ({ TaskId }) => TaskId > 100,
    dueRideId: undefined,
    currentRideId: null,
    isReview: false,
    scansDepotLoad: true,
    ...day,
  });
  // A ride split by another gets two headings, whose keys must differ all the same. The plans are
  // made while the table below is built, so a double key fails the file before any test runs.
  expect(new Set(entries.map(({ key }) => key)).size).toBe(entries.length);
  return entries.map(inWords).join(", ");
}

function inWords(entry: ListEntry): string {
  const words = (...parts: (string | number | false)[]) => parts.filter(Boolean).join(" ");
  if (entry.type === "stop") return words(entry.stop.TaskId, entry.state, entry.isOld && "old");
  if (entry.type === "end") {
    return words("end", entry.rideId, entry.isLineHaul && "isLineHaul", !entry.ride && "alone");
  }
  const { ride, kind, state, isOld, canStart, isDue } = entry;
  return words("ride", ride.RideId, kind, state, isOld && "old", canStart && "start", isDue && "next");
}

/**
 * Ride 1 is interrupted by ride 2, which makes its heading appear twice, and its end row too when
 * it runs. Stop 91 has no ride.
 */
const mixed: [number, number][] = [
  [11, 1],
  [21, 2],
  [12, 1],
  [91, 0],
];

// A heading is old only when all its stops are, and not while its ride runs: 102 and 22 leave ride
// 2 as it is, and ride 1 with 101 alone isn't old once it has started.
test.each<[string, ReturnType<typeof plan>, string]>([
  ["no ride runs", plan(mixed), "ride 1 start, 11, ride 2 start, 21, ride 1 start, 12, 91"],
  [
    "the second comes first",
    plan(mixed, { dueRideId: 2 }),
    "ride 1 start, 11, ride 2 start next, 21, ride 1 start, 12, 91",
  ],
  [
    "one runs",
    plan(mixed, { currentRideId: 1 }),
    "ride 1 rideStarted, 11 rideStarted, end 1, ride 2 otherRide, 21 otherRide, ride 1 rideStarted, 12 rideStarted, end 1, 91 otherRide",
  ],
  [
    "he only looks",
    plan(mixed, { currentRideId: 1, isReview: true }),
    "ride 1, 11, ride 2, 21, ride 1, 12, 91",
  ],
  [
    "its stops are gone",
    plan([[21, 2]], { currentRideId: 1 }),
    "end 1 alone, ride 2 otherRide, 21 otherRide",
  ],
  ["the office doesn't know it", plan([[31, 9]], { currentRideId: 9 }), "end 9 alone, 31 rideStarted"],
  [
    "all of a ride is old",
    plan([
      [101, 1],
      [102, 2],
      [22, 2],
    ]),
    "ride 1 old start, 101 old, ride 2 start, 102 old, 22",
  ],
  [
    "his own and another are old",
    plan(
      [
        [101, 1],
        [102, 2],
      ],
      { currentRideId: 1 },
    ),
    "ride 1 rideStarted, 101 rideStarted old, end 1, ride 2 otherRide old, 102 otherRide old",
  ],
  [
    "a shuttle runs",
    plan(
      [
        [-1, 1, depotRideStart],
        [-2, 1, depotRideEnd],
      ],
      { currentRideId: 1 },
    ),
    "ride 1 isLineHaul rideStarted, -1 rideStarted, -2 rideStarted, end 1 isLineHaul",
  ],
  // Its end must not complete what nobody has scanned.
  [
    "only the scanning is left",
    plan([[-1, 1, depotLoadScanning]], { currentRideId: 1 }),
    "ride 1 isLastMile rideStarted, -1 rideStarted, end 1",
  ],
])("a driver finds his rides while %s", (_when, seen, expected) => expect(seen).toBe(expected));
