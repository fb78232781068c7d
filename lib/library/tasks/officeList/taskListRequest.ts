import { LogLevel } from "../../../base/ILogging";
import type { TasksController } from "../TasksController";

const attempts = 3;

/** Asks the office for the task list as soon as the app can show it. The answer comes as an event of the link. */
export async function requestTasksWhenReady(tasks: TasksController, attempt = 1): Promise<void> {
  try {
    await tasks.Session.whenReady(tasks);
    const { TaskTypes, TraceTypes } = tasks.Session;
    for (const table of [TaskTypes, TraceTypes]) tasks.inBackground(table.requestIfAwaited(), "a table");
    await tasks.waitForRequiredData();
  } catch (reason) {
    retry(tasks, attempt, reason);
    return;
  }
  const { Started, LogoffPending, Quorva } = tasks.Session;
  if (!Started || (LogoffPending && !tasks.waitsForList)) return;
  Quorva.RequestTasks().catch((reason) => {
    // No failure of the app: the link asks again.
    const line = `The task list was not received: ${reason}`;
    tasks.debugLogText("DataCommunications", LogLevel.Normal, line);
  });
}

function retry(tasks: TasksController, attempt: number, reason: unknown) {
  const isLast = attempt >= attempts;
  const failure = `Something went wrong when waiting for the session to get ready before requesting tasks, reason:${reason}`;
  const consequence = isLast
    ? `No more retries, tried ${attempts} times in total.`
    : `\n Retry in 1 second, retry nr ${attempt}`;
  tasks.debugLogText("DataCommunications", LogLevel.Exceptions, failure + consequence);
  if (isLast) return;
  tasks.rescheduleTimer("requestTasksWhenReady", 1000, () => requestTasksWhenReady(tasks, attempt + 1));
}
