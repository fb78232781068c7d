/** From an empty page to the login page, or to the session that a restart has interrupted. */
import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import { type ContinuationState, isUnderTest, testRunSubstitutes } from "../../base/testRunState";
import { orLater } from "../../base/UnstoredRecords";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { onlyWindow } from "../../platform/onlyWindow";
import { sessionStore } from "../../platform/storage";
import type { DataStoreFactory } from "../dataStore/IDataStore";
import "../allRecords";
import { assignEventHandlers } from "./eventHandlers";
import { initializeHardwareCodeBackup } from "./hardwareCode";
import { lookupQuorvaHostAndLogin } from "./hostSelection";
import { setLastKnownUser } from "./lastKnownUser";
import { goOnWithLogoff } from "./logoff";
import { findOperationMode } from "./operationMode";
import { waitForStartPermissions } from "./permissionNotice";
import { getRequiredStartPermissions } from "./permissions";
import { checkForSessionContinuation } from "./restore";
import type { SessionController } from "./SessionController";

export interface InitializeOptions {
  /** Makes the store; the interface brings the one for the phone. */
  dataStoreInitializer?: DataStoreFactory;
  /** The app is open in another window, and this one waits until that is closed. */
  onOtherWindow?: () => void;
}

/** Answers whether a session was restored. */
export async function initialize(session: SessionController, options: InitializeOptions): Promise<boolean> {
  addDebugFunctionCallLog("SessionController initialize");
  if (session.Initialized) throw new KVOError("Library already initialized");
  session.logInsane("Starting initialization");
  await waitForStartPermissions(() => session.requestRequiredPermissions(getRequiredStartPermissions()));
  await becomeOnlyWindow(session, options);
  await openDataStore(session, options);
  await initializeControllers(session);
  await establishHardwareCode(session);
  await session.PushNotifications.initialize();
  session.logInsane("Pushnotifications initialized, now assigning eventhandlers");
  assignEventHandlers(session);
  session.Initialized = true;
  session.logInsane("Initialization completed, now persisting globalsettings");
  // A full phone starts all the same.
  await orLater(session.GlobalSettings.persistSessionData());
  session.logInsane("Globalsettings persisted, now checking for session continuation");
  return finishStartUp(session, await checkForSessionContinuation(session));
}

/** Two windows would replace each other's rows. The later one begins with what the first has left in the store. */
async function becomeOnlyWindow(session: SessionController, { onOtherWindow = () => {} }: InitializeOptions) {
  // A page that is being reloaded holds on for a moment.
  const tellSoon = () => session.rescheduleTimer("OtherWindow", 500, onOtherWindow);
  await onlyWindow(session.DataStoreName, tellSoon);
  session.cancelTimer("OtherWindow");
}

async function openDataStore(session: SessionController, { dataStoreInitializer }: InitializeOptions) {
  session.logInsane("Initializing datastore");
  // Test runs put a store of their own in the place of the driver's.
  const name = sessionStore()?.getItem(testRunSubstitutes.dataStore) || session.DataStoreName;
  const method = sessionStore()?.getItem(testRunSubstitutes.dataStoreMethod) || "GracefullyDegradate";
  await session.DataStore.initialize(name, method, dataStoreInitializer);
  session.logInsane("Datastore initialized");
}

async function initializeControllers(session: SessionController) {
  session.logInsane("Loading globalsettings");
  await session.GlobalSettings.loadSessionData();
  session.logInsane("Globalsettings loaded");
  await Promise.all(session.AllControllers.map((controller) => controller.initialize()));
  session.logInsane("All controllers initialized");
  session.logInsane("Reloading globalsettings and loading all known users");
  await Promise.all([session.GlobalSettings.loadSessionData(), session.Users.loadSessionData()]);
  session.logInsane("Globalsettings and all known users loaded, now initializing hardwarecode backup");
}

async function establishHardwareCode(session: ControllerBase & Pick<SessionController, "GlobalSettings">) {
  // Where nothing else can be kept, the stored settings still name the device.
  const code = session.GlobalSettings.HardwareCode || (await initializeHardwareCodeBackup(session));
  session.logInsane(`Hardwarecode initialized (${code}), now initializing pushnotifications`);
  session.GlobalSettings.setHardwareCode(code);
}

async function finishStartUp(session: SessionController, continuation: ContinuationState): Promise<boolean> {
  const isRestored =
    continuation === "SessionContinuation" || continuation === "SessionAndUnitTestContinuation";
  if (isRestored) session.State.enter("working");
  session.OnInitialized.triggerEvent(isRestored);
  if (isRestored) await resumeSession(session);
  else await awaitLogin(session);
  if (continuation === "UnitTestContinuation" || continuation === "SessionAndUnitTestContinuation") {
    const run = () => session.OnTestRun.triggerEvent();
    session.runAsync("Continuing unit-tests", "CodeFramework", LogLevel.Normal, run, 1000);
  }
  return isRestored;
}

async function resumeSession(session: SessionController) {
  await findOperationMode(session);
  const announce = () => {
    session.OnSessionDataLoaded.triggerEvent();
    session.OnStarted.triggerEvent();
    if (session.State.isLeaving)
      session.inBackground(goOnWithLogoff(session), "the logoff before the restart");
  };
  // The interface learns first that the start-up has ended, and with what.
  const name = "Triggering Sessiondata loaded + Session Started events";
  session.runAsyncInSession(name, "CodeFramework", LogLevel.Normal, announce);
  session.log("Session restore complete, starting transport");
  lookupQuorvaHostAndLogin(session);
}

async function awaitLogin(session: SessionController) {
  session.logInsane("No session to restore, now clearing all controller sessiondata");
  await Promise.all(session.AllControllers.map((controller) => controller.clearSession()));
  // He would be logged in at once, with the virtual back-end in the network's place.
  if (!isUnderTest()) setLastKnownUser(session);
  session.logInsane("clearing of all controller sessiondata completed, library succesfully initialized");
}
