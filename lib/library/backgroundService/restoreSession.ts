import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import { mustLogInAgain } from "../session/absence";
import type { BackgroundServiceController } from "./BackgroundServiceController";

/**
 * The service went on recording while the app was closed. If a driver was logged in then, he is again, without being
 * asked, and whether or not it answers now: it starts for him once his data are there, and then hands over what it has.
 * Answers whether he is; never fails.
 */
export async function checkForAndPrepareForUserSessionRestore(
  service: BackgroundServiceController,
): Promise<boolean> {
  const { Session } = service;
  const { GlobalSettings, ActivityEngine, User } = Session;
  const { StoredSessionCompany, StoredSessionUser, StoredSessionPassword } = GlobalSettings.Item;
  const login = [StoredSessionCompany, StoredSessionUser, StoredSessionPassword] as const;
  if (!service.PluginAvailable || login.some(isNullEmptyOrWhiteSpace)) return false;
  service.log("Background service was running, logging in previous user");
  if (!(await Session.loginUserForSessionContinuation(...login))) return false;
  const lastSeen = Math.max(User.Item.LastServerActivityTimestamp, ActivityEngine.LastSeen);
  if (!(await mustLogInAgain(Session, service, lastSeen))) return true;
  await Session.stop();
  return false;
}
