import { vi } from "vitest";
import { EoQVResult } from "../base/EoQVResult";
import type { SessionController } from "../library/session/SessionController";
import { EoQVStorePod } from "../library/tasks/records/EoQVStorePod";
import type { EoTask } from "../library/tasks/records/EoTask";
import { EoQVTraces } from "../library/traces/EoQVTraces";
import { taskListAnswer } from "./fakeTasksSession";
import { logOn, MemoryStore, memorySession, settle } from "./memorySession";

/**
 * A driver who is logged in to the real session and whose company makes stops of tasks with the same address.
 * `link.isUp` says whether the server can be reached; it confirms whatever it gets. Pass the store of an earlier
 * session to test a restart, and a function for what has to be there when he logs in.
 */
export async function workingDriver(
  store = new MemoryStore(),
  prepareLogin?: (session: SessionController) => Promise<unknown>,
) {
  const link = { isUp: false, sent: [] as (EoQVStorePod | EoQVTraces)[] };
  const session = await memorySession(store, ({ Quorva, Tasks }) => {
    vi.spyOn(Quorva, "IsAuthenticated", "get").mockImplementation(() => link.isUp);
    vi.spyOn(Quorva, "sendRequest").mockImplementation(() => new Promise(() => {}));
    vi.spyOn(Quorva, "send").mockImplementation(async (message: object) => {
      if (message instanceof EoQVStorePod || message instanceof EoQVTraces) link.sent.push(message);
      return EoQVResult.new(1, true) as never;
    });
    vi.spyOn(Tasks, "waitForRequiredData").mockResolvedValue();
  });
  await prepareLogin?.(session);
  await logOn(session);
  session.CompanySettings.Item.ConsolidateTasks = true;
  await session.CompanySettings.persistSessionData();

  const stops = session.ConsolidatedTasks;
  return {
    session,
    store,
    stops,
    link,
    /** The office sends its list; give of each task only what the test is about. */
    async receive(...tasks: object[]) {
      session.Quorva.OnTasksChanged.triggerEvent(taskListAnswer(tasks));
      await settle(10);
    },
    /** He takes on the stop of that task and begins to work there. */
    async start(taskId: number, setStartTime = false) {
      await stops.acceptConsolidatedTask(taskId);
      return stops.startCurrentConsolidatedTask(setStartTime);
    },
    /** The ids of all tasks, stop by stop. */
    ids: () => stops.Items.map((stop) => stop.Tasks.map((task) => task.TaskId)),
    /** The ids of the tasks of which the server has to hear. */
    unsent: () => session.Tasks.Items.filter((task) => task.RM_StorePod.IsDirty).map((task) => task.TaskId),
    task: (taskId: number) => session.Tasks.byTaskId(taskId) as EoTask,
  };
}

export type WorkingDriver = Awaited<ReturnType<typeof workingDriver>>;
