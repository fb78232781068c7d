import type { SessionController } from "./SessionController";

const windowMs = 500;

/** Tells how much is unsent, soon but not after every single change; a logoff that waits for it goes on at zero. */
export function scheduleDirtyObjectsInfoEvent(session: SessionController) {
  const { useOldExecOnceEvery } = session.FeatureFlags;
  const publish = () => publishUnsentObjects(session);
  session.execOnceEvery("TriggerDirtyObjectsEvent", true, windowMs, true, publish, useOldExecOnceEvery);
}

function publishUnsentObjects(session: SessionController) {
  session.OnDirtyObjectInfo.triggerEvent(session.DirtyObjectInfo);
  if (session.State.Phase === "sending" && !session.DirtyObjectInfo.HaveUnsentItems(true))
    void session.stop();
}
