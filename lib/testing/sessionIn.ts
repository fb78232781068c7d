import { type Login, type SessionPhase, SessionState } from "../library/session/SessionState";

/** The state of a session that has come to this phase without any part of the app having done its work. */
export function sessionIn(phase: SessionPhase, login?: Partial<Login>): SessionState {
  const state = new SessionState(login);
  for (const step of ["starting", "working", "loggingOff", "sending", "stopping"] as const) {
    if (state.Phase !== phase) state.enter(step);
  }
  return state;
}
