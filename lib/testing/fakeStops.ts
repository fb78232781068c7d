import type { HasTasks } from "../library/tasks/HasTasks";
import { ConsolidatedTasksController } from "../library/tasks/stops/ConsolidatedTasksController";
import type { HasStops } from "../library/tasks/stops/HasStops";
import { fakeTasks } from "./fakeTasks";
import { fakeTasksSession } from "./fakeTasksSession";

/** The driver's stops, made of the `Items` of `Tasks` by `consolidateTasks`. He can work on them; nobody else does. */
export function fakeStops(session = fakeTasksSession()) {
  const { Tasks } = fakeTasks(session);
  return {
    Tasks,
    ConsolidatedTasks: new ConsolidatedTasksController(Object.assign(session, { Tasks })),
  } satisfies HasStops & HasTasks;
}
