import type { Logger } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import type { SessionController } from "./SessionController";

export function requireInitialized(session: SessionController) {
  if (!session.Initialized) throw new KVOError("Library not initialized yet");
}

export function requireStarted(session: SessionController) {
  requireInitialized(session);
  if (!session.Started) throw new KVOError("No session started yet");
}

/** Resolves once the user's data are there. Rejects, without a reason, when the session ends or the store fails first. */
export async function whenReady(session: SessionController, logger?: Logger | null): Promise<void> {
  requireStarted(session);
  const { SessionDataLoaded, UserDataLoading } = session.State;
  if (!SessionDataLoaded || UserDataLoading) await dataLoaded(session, logger);
}

function dataLoaded(session: SessionController, logger?: Logger | null): Promise<void> {
  const { OnSessionDataLoaded, OnCatastrophicFailure, OnStopped } = session;
  return new Promise((resolve, reject) => {
    const succeed = () => end(resolve);
    const fail = () => end(reject);
    const end = (settle: () => void) => {
      OnSessionDataLoaded.unsubscribeFromEvent(succeed);
      OnCatastrophicFailure.unsubscribeFromEvent(fail);
      OnStopped.unsubscribeFromEvent(fail);
      settle();
    };
    OnSessionDataLoaded.subscribeToEvent(logger, succeed);
    OnCatastrophicFailure.subscribeToEvent(logger, fail);
    OnStopped.subscribeToEvent(logger, fail);
  });
}
