/** What happens at a stop without a touch of the screen. */
import type { Logger } from "../../../../lib/base/ILogging";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";

type Workflow = Logger & Pick<TaskController, "Session" | "completeCurrentTask" | "rescheduleTimerInSession">;

export function followRide(task: Workflow) {
  task.Session.Rides.OnOpenNextRideTask.subscribeToEvent(task, (stop) => {
    // The task list has its own idea of what comes next, and follows this one.
    task.rescheduleTimerInSession("nextStopOfRide", 50, () => {
      kvoUILib.PageTasks.SelectedTask = stop;
    });
  });
}

/** Whoever drives has ended his break. */
export function endBreakAtDeparture(task: Workflow) {
  const { ConsolidatedTasks: stops, Location } = task.Session;
  Location.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(task, (state) => {
    const isOnBreak = stops.CurrentTaskIsCurrentStartedTask && stops.Current?.isSimpleTask();
    return state === "DRIVING" && isOnBreak ? task.completeCurrentTask(true) : undefined;
  });
}
