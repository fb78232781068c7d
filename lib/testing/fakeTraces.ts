import type { HasTraces } from "../library/traces/HasTraces";
import { TracesController } from "../library/traces/TracesController";
import { fakeStops } from "./fakeStops";
import { fakeTasksSession } from "./fakeTasksSession";

/** The scans of a driver who has no stop until the test gives him one. */
export function fakeTraces(session = fakeTasksSession()) {
  return { Traces: new TracesController(Object.assign(session, fakeStops(session))) } satisfies HasTraces;
}
