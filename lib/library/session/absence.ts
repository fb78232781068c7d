/** What becomes of a session whose driver hasn't been seen for half a day: he has forgotten to log off. */
import type { ControllerBase } from "../../base/ControllerBase";
import type { HasCompanySettings, HasLife } from "../../base/Session";
import type { HasLocation } from "../location/HasLocation";
import type { EoCompanySettings } from "./companySettings/EoCompanySettings";
import { RememberPasswordOption } from "./companySettings/options";
import type { SessionController } from "./SessionController";

export const longAbsenceMs = 12 * 60 * 60_000;

type Session = Pick<HasLife, "LogoffPending"> &
  HasCompanySettings<EoCompanySettings> & {
    readonly Location: Pick<HasLocation["Location"], "DriveMoment" | "StopMoment">;
  };

/**
 * Nobody knows who holds the phone now, and his company doesn't let it remember passwords. Once he has logged off there
 * is no work left to protect, and what is unsent goes on waiting for the line.
 */
export function mustLogInAgain(session: Session, leftAt: number): boolean {
  const { LogoffPending, CompanySettings, Location } = session;
  const lastSeen = Math.max(leftAt, Location.DriveMoment, Location.StopMoment);
  const isForbidden = CompanySettings.Item.RememberPassword !== RememberPasswordOption.Remember;
  return !LogoffPending && isForbidden && Date.now() - lastSeen >= longAbsenceMs;
}

export function endAfterAbsence(
  session: ControllerBase & Session & Pick<SessionController, "OnReturnToFront" | "Started" | "stop">,
) {
  session.OnReturnToFront.subscribeToEvent(session, (awayMs) => {
    if (!session.Started || !mustLogInAgain(session, Date.now() - awayMs)) return;
    session.inBackground(session.stop(), "a session that was forgotten");
  });
}
