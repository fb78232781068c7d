import type { ControllerBase } from "../../base/ControllerBase";
import type { SessionController } from "./SessionController";

type CountingSession = ControllerBase &
  Pick<SessionController, "DirtyObjectInfo" | "FeatureFlags" | "OnDirtyObjectInfo" | "State" | "stop">;

const windowMs = 500;

/** Tells how much is unsent, soon but not after every single change; a logoff that waits for it goes on at zero. */
export function scheduleDirtyObjectsInfoEvent(session: CountingSession) {
  session.execOnceEveryInSession("TriggerDirtyObjectsEvent", windowMs, () =>
    session.OnDirtyObjectInfo.triggerEvent(session.DirtyObjectInfo),
  );
  // Not within the turn: the next change may follow from this one.
  if (isAllSent(session))
    session.rescheduleTimerInSession("AllSent", 0, () => isAllSent(session) && session.stop());
}

const isAllSent = ({ State }: CountingSession) =>
  State.Phase === "sending" && !State.DirtyObjectInfo.HaveUnsentItems(true);
