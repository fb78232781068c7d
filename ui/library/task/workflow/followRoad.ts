/** What happens at a stop without a touch of the screen. */
import type { Logger } from "../../../../lib/base/ILogging";
import { leastShare } from "../../../../lib/library/location/drivingDetection";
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
  const end = async (moment: number, begunBy = moment) => {
    const ended = await ConsolidatedTasks.endBreaks(moment, begunBy);
    for (const { TaskId } of ended) {
      // His answers can't keep him there any more.
      task.inBackground(Questionnaires.triggerHook(["Task", "FinishTask"], { TaskId }));
    }
  };
  const endSoon = (...drive: Parameters<typeof end>) =>
    task.inBackground(end(...drive), "the end of a break");
  const follow = (state: SmartDrivingState, moment: number) => {
    if (state === "DRIVING") endSoon(moment);
  };
  Location.OnNewRealtimeDrivingSmartStateChange.subscribeToEvent(task, follow);
  // Told when the app was closed on his way.
  Location.OnNewStoredDrivingSmartStateChange.subscribeToEvent(task, follow);
  // Where nobody saw him drive off, he has driven at last, unless there was time to come to his break that way.
  Location.OnUnseen.subscribeToEvent(task, (from, until, wayMs) => {
    if (wayMs < 1000 * CompanySettings.Item.ActivitiesStopTimeout) return;
    const drivesOff = Math.max(from, until - wayMs);
    endSoon(drivesOff, Math.min(drivesOff, from + wayMs * leastShare));
  });
}
