/** What becomes of a session whose driver hasn't been seen for as long as a rest takes: he has forgotten to log off. */
import type { ControllerBase } from "../../base/ControllerBase";
import type { HasCompanySettings, HasLife } from "../../base/Session";
import type { HasBackgroundService } from "../backgroundService/HasBackgroundService";
import type { HasLocation } from "../location/HasLocation";
import type { EoCompanySettings } from "./companySettings/EoCompanySettings";
import { RememberPasswordOption } from "./companySettings/options";
import type { SessionController } from "./SessionController";

/** The shortest rest that a driver may have between two days. */
export const longAbsenceMs = 9 * 60 * 60_000;

type Session = Pick<HasLife, "LogoffPending"> &
  HasCompanySettings<EoCompanySettings> & {
    readonly Location: Pick<HasLocation["Location"], "DriveMoment" | "StopMoment">;
  };

/**
 * Nobody knows who holds the phone now, and his company doesn't let it remember passwords. Once he has logged off there
 * is no work left to protect, and what is unsent goes on waiting for the line.
 */
export async function mustLogInAgain(
  session: Session,
  service: Pick<HasBackgroundService["BackgroundService"], "takeRecordedDrives">,
  leftAt: number,
): Promise<boolean> {
  const { LogoffPending, CompanySettings } = session;
  const isForbidden = CompanySettings.Item.RememberPassword !== RememberPasswordOption.Remember;
  if (LogoffPending || !isForbidden || !isLongAgo(session, leftAt)) return false;
  // His phone may have seen him drive all day.
  await service.takeRecordedDrives();
  return isLongAgo(session, leftAt);
}

const isLongAgo = ({ Location }: Pick<Session, "Location">, leftAt: number) =>
  Date.now() - Math.max(leftAt, Location.DriveMoment, Location.StopMoment) >= longAbsenceMs;

export function endAfterAbsence(
  session: ControllerBase &
    Session &
    Pick<SessionController, "BackgroundService" | "OnReturnToFront" | "Started" | "State" | "stop">,
) {
  const endIfForgotten = async (leftAt: number) => {
    const { State } = session;
    const isForgotten = session.Started && (await mustLogInAgain(session, session.BackgroundService, leftAt));
    if (isForgotten && !State.IsOver) await session.stop();
  };
  session.OnReturnToFront.subscribeToEvent(session, (awayMs) =>
    session.inBackground(endIfForgotten(Date.now() - awayMs), "a session that was forgotten"),
  );
}
