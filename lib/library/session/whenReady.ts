import type { Logger } from "../../base/ILogging";
import { DeviceFullError, EndedError, KVOError } from "../../base/KVOError";
import type { HasLife, HasStore } from "../../base/Session";

export function requireInitialized(session: HasLife) {
  if (!session.Initialized) throw new KVOError("Library not initialized yet");
}

export function requireStarted(session: HasLife) {
  requireInitialized(session);
  if (!session.Started) throw new KVOError("No session started yet");
}

/** Resolves once the user's data are there. Rejects with an `EndedError` when the session ends or the store fails first. */
export async function whenReady(session: HasLife & HasStore, logger?: Logger | null): Promise<void> {
  requireStarted(session);
  if (session.SessionDataLoaded) return;
  if (session.State.IsOver) throw new EndedError("The session");
  await dataLoaded(session, logger);
}

function dataLoaded(session: HasLife & HasStore, logger?: Logger | null): Promise<void> {
  const { OnSessionDataLoaded, OnStopping, OnCatastrophicFailure } = session;
  return new Promise((resolve, reject) => {
    const end = (settle: () => void) => {
      for (const unsubscribe of undo) unsubscribe();
      settle();
    };
    const fail = () => end(() => reject(new EndedError("The session")));
    const undo = [
      OnSessionDataLoaded.subscribeToEvent(logger, () => end(resolve)),
      OnStopping.subscribeToEvent(logger, fail),
      // A full phone goes on reading, and stores him as soon as there is room.
      OnCatastrophicFailure.subscribeToEvent(logger, (error) => error instanceof DeviceFullError || fail()),
    ];
  });
}
