import { firstOf } from "../../base/events";
import type { Logger } from "../../base/ILogging";
import { EndedError, KVOError } from "../../base/KVOError";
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
  const { OnSessionDataLoaded: loaded, OnCatastrophicFailure: failed, OnStopping: ending, State } = session;
  const first = State.IsOver ? "ending" : await firstOf({ loaded, failed, ending }, logger);
  if (first !== "loaded") throw new EndedError("The session");
}
