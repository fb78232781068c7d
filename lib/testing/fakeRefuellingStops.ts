/*
 * Puts the real controller on a fake session; pass a session of your own when the test must share
 * it with other controllers.
 */
import type { HasRefuellingStops } from "../library/refuellingStop/HasRefuellingStops";
import { RefuellingStopsController } from "../library/refuellingStop/RefuellingStopsController";
import { fakeTasksSession } from "./fakeTasksSession";

/** What the driver has refuelled stands in `Items`. */
export function fakeRefuellingStops(session = fakeTasksSession()) {
  return { RefuellingStops: new RefuellingStopsController(session) } satisfies HasRefuellingStops;
}
