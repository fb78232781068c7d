import { dayMs } from "../../helpers/dates";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import type { HasGlobalSettings } from "./globalSettings/HasGlobalSettings";
import type { SessionController } from "./SessionController";
import type { EoUser } from "./user/EoUser";
import type { HasUsers } from "./user/HasUsers";

const longestAbsenceMs = 7 * dayMs;

/** Names the driver who was logged in last, so that he need not type who he is. */
export function setLastKnownUser(
  session: HasGlobalSettings & HasUsers & Pick<SessionController, "OnLastKnownUser">,
) {
  addDebugFunctionCallLog("SessionController setLastKnownUser");
  const { LastUserId, LastUserActivityTimestamp } = session.GlobalSettings.Item;
  const user = session.Users.ByUserId(LastUserId);
  if (user)
    session.OnLastKnownUser.triggerEvent(user, mayLogOnAutomatically(user, LastUserActivityTimestamp));
}

export function mayLogOnAutomatically(user: EoUser, lastActivity: number, now = Date.now()): boolean {
  return user.HasRememberedPassword && now - lastActivity < longestAbsenceMs;
}
