import type { HasTasks } from "../library/tasks/HasTasks";
import { TasksController } from "../library/tasks/TasksController";
import { fakeTasksSession } from "./fakeTasksSession";

/** The driver's task list, with what the test puts into `Items`. No office changes it. */
export function fakeTasks(session = fakeTasksSession()) {
  return { Tasks: new TasksController(session) } satisfies HasTasks;
}
