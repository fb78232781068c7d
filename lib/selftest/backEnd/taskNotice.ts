import { make } from "../../helpers/make";
import { cancelTimer, rescheduleTimer } from "../../helpers/timers";
import { EoQVNotifyTasksChanged } from "../../library/tasks/records/EoQVNotifyTasksChanged";
import type { ZQSession } from "./ZQSession";

const timerName = ({ SessionId }: ZQSession) => `SimulateRuzAndQuorva_NotifyTasksChanged_${SessionId}`;

/** Tells the app that its task list is out of date, once the changes have paused. */
export function scheduleNotifiyTasksChangedEvent(session: ZQSession) {
  rescheduleTimer(timerName(session), 2000, null, () => {
    if (!session.IsAuthenticated) return;
    session.NotifyTasksChangedId += 1;
    const Id = session.NotifyTasksChangedId;
    session.SendBuffer.push(make(EoQVNotifyTasksChanged, { Id }));
  });
}

export function cancelNotifiyTasksChangedEvent(session: ZQSession) {
  cancelTimer(timerName(session));
}
