/** What becomes of a session whose driver hasn't been seen for half a day: he has forgotten to log off. */
import type { ControllerBase } from "../../base/ControllerBase";
import type { HasCompanySettings } from "../../base/Session";
import type { HasLocation } from "../location/HasLocation";
import type { EoCompanySettings } from "./companySettings/EoCompanySettings";
import { RememberPasswordOption } from "./companySettings/options";
import type { SessionController } from "./SessionController";

export const longAbsenceMs = 12 * 60 * 60_000;

type Session = HasCompanySettings<EoCompanySettings> & {
  readonly Location: Pick<HasLocation["Location"], "DriveMoment" | "StopMoment">;
};

/** Nobody knows who holds the phone now, and his company doesn't let it remember passwords. */
export function mustLogInAgain({ CompanySettings, Location }: Session, leftAt: number): boolean {
  const lastSeen = Math.max(leftAt, Location.DriveMoment, Location.StopMoment);
  const isForbidden = CompanySettings.Item.RememberPassword !== RememberPasswordOption.Remember;
  return isForbidden && Date.now() - lastSeen >= longAbsenceMs;
}

export function endAfterAbsence(
  session: ControllerBase & Session & Pick<SessionController, "OnReturnToFront" | "Started" | "stop">,
) {
  session.OnReturnToFront.subscribeToEvent(session, (awayMs) => {
    if (!session.Started || !mustLogInAgain(session, Date.now() - awayMs)) return;
    session.inBackground(session.stop(), "a session that was forgotten");
  });
}
