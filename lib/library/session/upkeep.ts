/** What the device keeps is cleared of what has grown old, also while the app stays open for weeks. */
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { orLater } from "../../base/UnstoredRecords";
import { dayMs } from "../../helpers/dates";
import type { SessionController } from "./SessionController";

const untilStopsShowMs = 10_000;
/** A driver who hasn't been seen for so long works with another phone. */
const goneMs = 28 * dayMs;

export function keepUp(session: SessionController) {
  let done = 0;
  const plan = () => {
    // A phone's timers stand still while it sleeps, and its clock may be set back.
    const rest = Math.min(dayMs, done + dayMs - Date.now());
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

function forgetFormerDrivers({ AllControllers, Users, User }: SessionController) {
  // A full phone may not have noted when it saw somebody, who then isn't known to be gone.
  const gone = Users.Items.filter(
    ({ Id, LastServerActivityTimestamp: seen }) =>
      Id !== User.Item.Id && seen > 0 && Date.now() - seen > goneMs,
  );
  const ids = gone.map(({ Id }) => Id);
  for (const queue of AllControllers) {
    if (queue instanceof SessionMultipleCompanyBasedQVRetryable) void orLater(queue.forgetSentOf(ids));
  }
}
