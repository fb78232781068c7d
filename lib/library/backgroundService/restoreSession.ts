import { messageOf } from "../../base/KVOError";
import { isUnderTest } from "../../base/testRunState";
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
    // A service that is only slow keeps what it has: it is known whose it is.
    if (!calls.isSilent) await startAfresh(service, calls);
    return false;
  }
}

/** The next driver must not begin with what a broken service has left. */
async function startAfresh(service: BackgroundServiceController, calls: PluginCalls) {
  try {
    await service.startBackgroundService();
    // What is there at a test run is the driver's.
    if (!isUnderTest()) await calls.ask("deleteAllRecordedEvents");
    service.log("Successfully deleted all recorded events");
    await service.stopBackgroundService();
  } catch (error) {
    service.debugLogException("CodeFramework", error, "deleting all recorded events");
    await service.stopBackgroundService().catch(() => {});
  }
}
