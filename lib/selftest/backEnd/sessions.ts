/** Who talks to the virtual back-end, and for how long he may be silent. */

import { ZQSession } from "./ZQSession";
import type { ZQStateController } from "./ZQStateController";

const pingAfterMs = 45_000;
const dropAfterMs = 80_000;

/** Only messages are signs of life: polling alone keeps no session. */
export function lookupOrCreateSession(
  { Settings, Sessions }: ZQStateController,
  sessionId: string,
  companyId: string,
  resetTimestamp: boolean,
): ZQSession {
  if (companyId !== Settings.CompanyId) throw "Socket Error";
  const known = Sessions.find(
    ({ SessionId, CompanyId }) => SessionId === sessionId && CompanyId === companyId,
  );
  if (known && resetTimestamp) known.LastActivityTimestamp = known.LastPingTimestamp = Date.now();
  if (known) return known;
  const session = new ZQSession(sessionId, companyId);
  Sessions.push(session);
  return session;
}

export function expectSessionToBeAuthenticated(session: ZQSession) {
  if (!session.IsAuthenticated) throw "Socket Error";
}

/** Fails when the session has ended. */
export function sendPingIfNeccessary({ Sessions }: ZQStateController, session: ZQSession) {
  const now = Date.now();
  const idleMs = now - session.LastActivityTimestamp;
  if (idleMs > dropAfterMs) {
    const index = Sessions.indexOf(session);
    if (index >= 0) Sessions.splice(index, 1);
    throw "Socket error";
  }
  if (idleMs > pingAfterMs && now - session.LastPingTimestamp > pingAfterMs) {
    session.LastPingTimestamp = now;
    session.SendBuffer.push(["!"]);
  }
}
