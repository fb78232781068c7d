/*
 * Puts a function on the global object that makes a period of each activity id, lets the shift
 * turn it into an event and queues the events one by one, with a wait after each.
 */
import { globalObject } from "../../helpers/context";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { Shift } from "./Shift";

type Engine = Pick<ActivityEngineController, "delayMilliseconds" | "queueEvents">;

/** Lets a developer send made-up hours to his company from the console: `testActivityEvents([2, -1, 1])`. */
export function publishTestActivityEvents(engine: Engine, shift: Shift) {
  // The default of -1 matches no index, so no event is marked as floating.
  globalObject.testActivityEvents = async (
    activityIds = [2, -1, 1],
    orders = [0, 1, 2],
    intervalSeconds = 5,
    floatingIndex = -1,
  ) => {
    const start = Date.now();
    for (const [i, activityId] of activityIds.entries()) {
      // Moments follow the interval, not the wait: by default they lie 0, 5 and 10 seconds after
      // the start.
      const period = {
        activityId,
        isExplicit: false,
        rideId: 0,
        taskId: 0,
        isBegin: false,
        moment: start + i * intervalSeconds * 1000,
      };
      const event = shift.toEvent(period);
      engine.queueEvents([
        Object.assign(event, { OrderedBy: orders[i] ?? 0, FloatingBeforeMoment: i === floatingIndex }),
      ]);
      await engine.delayMilliseconds(10_000);
    }
  };
}
