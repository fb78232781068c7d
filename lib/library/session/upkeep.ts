/** What the device keeps is cleared of what has grown old, also while the app stays open for weeks. */
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { dayMs } from "../../helpers/dates";
import type { SessionController } from "./SessionController";

const untilStopsShowMs = 10_000;

export function keepUp(session: SessionController) {
  let done = 0;
  const plan = () => {
    // A phone's timers stand still while it sleeps, and its clock may be set back, by years as well.
    const rest = dayMs - Math.abs(Date.now() - done);
    session.rescheduleTimerInSession("Upkeep", Math.max(untilStopsShowMs, rest), () => {
      done = Date.now();
      session.OnUpkeep.triggerEvent();
      plan();
    });
  };
  session.OnSessionDataLoaded.subscribeToEvent(session, plan);
  session.OnReturnToFront.subscribeToEvent(session, plan);
  session.OnUpkeep.subscribeToEvent(session, () => forgetFormerDrivers(session));
}

function forgetFormerDrivers({ AllControllers, Users }: SessionController) {
  Users.noteUpkeep();
  for (const queue of AllControllers) {
    if (queue instanceof SessionMultipleCompanyBasedQVRetryable)
      void orLater(queue.forgetSentOf((userId, days) => Users.hasLeft(userId, days)));
  }
}
