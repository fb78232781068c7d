/** What happens at a stop without a touch of the screen. */
import type { Logger } from "../../../../lib/base/ILogging";
import type { SmartDrivingState } from "../../../../lib/library/location/SmartDrivingState";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";

type Workflow = Logger & Pick<TaskController, "Session" | "inBackground" | "rescheduleTimerInSession">;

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
  const { CompanySettings, ConsolidatedTasks, Location, Questionnaires } = task.Session;
  const end = async (state: SmartDrivingState, moment: number) => {
    if (state !== "DRIVING") return;
    const ended = await ConsolidatedTasks.endBreaks(moment);
    for (const { TaskId } of ended) {
      // His answers can't keep him there any more.
      task.inBackground(Questionnaires.triggerHook(["Task", "FinishTask"], { TaskId }));
    }
  };
  const follow = (state: SmartDrivingState, moment: number) =>
    task.inBackground(end(state, moment), "the end of a break");
  Location.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(task, follow);
  // Told when the app was closed on his way.
  Location.OnNewStoredDrivingSmartStateChange.subscribeToEvent(task, follow);
  // Where nobody saw him drive off, he has driven at last.
  Location.OnUnseen.subscribeToEvent(task, (from, until, wayMs) => {
    const hasDriven = wayMs >= 1000 * CompanySettings.Item.ActivitiesStopTimeout;
    if (hasDriven) follow("DRIVING", Math.max(from, until - wayMs));
  });
}
