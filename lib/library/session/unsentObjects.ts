import type { ControllerBase } from "../../base/ControllerBase";
import type { SessionController } from "./SessionController";

type CountingSession = ControllerBase &
  Pick<SessionController, "DirtyObjectInfo" | "FeatureFlags" | "OnDirtyObjectInfo" | "State" | "stop">;

const windowMs = 500;

/** Tells how much is unsent, soon but not after every single change; a logoff that waits for it goes on at zero. */
export function scheduleDirtyObjectsInfoEvent(session: CountingSession) {
  session.execOnceEveryInSession("TriggerDirtyObjectsEvent", windowMs, () => publishUnsentObjects(session));
}

function publishUnsentObjects(session: CountingSession) {
  session.OnDirtyObjectInfo.triggerEvent(session.DirtyObjectInfo);
  if (session.State.Phase === "sending" && !session.DirtyObjectInfo.HaveUnsentItems(true))
    void session.stop();
}
