import { messageOf } from "../../base/KVOError";
import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import { mustLogInAgain } from "../session/absence";
import type { BackgroundServiceController } from "./BackgroundServiceController";
import type { PluginCalls } from "./PluginCalls";

/**
 * The service went on recording while the app was closed. If a driver was logged in then, he is again, without being
 * asked. Answers whether he is; never fails.
 */
export async function checkForAndPrepareForUserSessionRestore(
  service: BackgroundServiceController,
  calls: PluginCalls,
): Promise<boolean> {
  const { GlobalSettings } = service.Session;
  const { IsLogoffRequested, StoredSessionCompany, StoredSessionUser, StoredSessionPassword } =
    GlobalSettings.Item;
  const login = [StoredSessionCompany, StoredSessionUser, StoredSessionPassword] as const;
  if (!service.PluginAvailable || login.some(isNullEmptyOrWhiteSpace)) return false;
  // Nobody follows him any more.
  if (IsLogoffRequested) return service.Session.loginUserForSessionContinuation(...login);
  try {
    await calls.stop();
    await service.configureBackgroundService();
    const since = Date.now();
    await calls.start();
    service.takeUp(await calls.isGPSEnabled());
    service.log("Background service was running, logging in previous user");
    // What was recorded meanwhile is taken over once the service has started with his settings.
    const isRestored = await service.Session.loginUserForSessionContinuation(...login);
    if (!isRestored) return false;
    const { ActivityEngine, User } = service.Session;
    const lastSeen = Math.max(User.Item.LastServerActivityTimestamp, ActivityEngine.LastSeen);
    if (mustLogInAgain(service.Session, lastSeen)) {
      await service.Session.stop();
      return false;
    }
    await service.noteDriver(since);
    return true;
  } catch (error) {
    service.log(`Session not restored: ${messageOf(error)}`);
    // It keeps what it has recorded: that goes out at the next login, whoever it is.
    return false;
  }
}
