/**
 * On Android a service goes on recording while the app is closed. If a driver was logged in when the app ended,
 * his session is taken up again without asking him.
 */
import type { ControllerBase } from "../../base/ControllerBase";
import { KVOError, messageOf } from "../../base/KVOError";
import { type ContinuationState, continuationState } from "../../base/testRunState";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { prepareLogin } from "./login";
import type { SessionController } from "./SessionController";
import type { Credentials } from "./SessionState";
import { loadSessionData } from "./userData";

type BackgroundSession = ControllerBase & Pick<SessionController, "BackgroundService">;

/** Answers whether a session was restored, and whether a test run that reloaded the page goes on. */
export async function checkForSessionContinuation(session: BackgroundSession): Promise<ContinuationState> {
  addDebugFunctionCallLog("SessionController checkForSessionContinuation");
  const continuation = continuationState();
  const notRestored = continuation === "SessionContinuation" ? "NoContinuation" : "UnitTestContinuation";
  if (!session.BackgroundService.PluginAvailable) {
    session.log("No background service, so there is no session to restore");
    return notRestored;
  }
  if (continuation === "UnitTestContinuation") {
    session.log("Running unit-test requests skipping of session restore");
    return continuation;
  }
  session.log("The background service may have a session to restore");
  const isRestored = await askBackgroundService(session);
  session.log(
    isRestored
      ? "Session restored, calling success for library init"
      : "No session to restore, continuing normal library initialization",
  );
  return isRestored ? continuation : notRestored;
}

async function askBackgroundService(session: BackgroundSession): Promise<boolean> {
  try {
    return await session.BackgroundService.checkForAndPrepareForUserSessionRestore();
  } catch (error) {
    const reason = messageOf(error);
    session.log(`Could not initialize backgroundservice: ${reason}`);
    throw new KVOError(`Error while initializing library, backgroundservice module, message: \r\n${reason}`);
  }
}

/** Never fails: where the user's data can't be loaded, nobody is logged in. */
export async function loginUserForSessionContinuation(
  session: SessionController,
  credentials: Credentials,
): Promise<boolean> {
  addDebugFunctionCallLog("SessionController loginUserForSessionContinuation");
  session.log("Restoring session, automated user login");
  const { IsLogoffRequested: isLeaving } = session.GlobalSettings.Item;
  prepareLogin(session, { ...credentials, isRestored: true, isLeaving });
  try {
    await loadSessionData(session, true);
  } catch {
    session.log("User data not found, aborting session restore.");
    await session.stop();
    return false;
  }
  session.log("User data found, continuing the session restore");
  await session.OnSessionRestoring.triggerMultiEvent();
  session.log("Session restore completed");
  return true;
}
