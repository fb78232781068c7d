/** What the session itself does when something happens around it. */
import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { dumpDataForDebug } from "../../helpers/dumpData";
import { onShellEvent } from "../../platform/nativeShell";
import { onPageLeave, onPageReturn } from "../../platform/network";
import { endAfterAbsence } from "./absence";
import * as hostSelection from "./hostSelection";
import { crashReporter } from "./logging/CrashReporter";
import { __OnAuthenticated, __OnAuthenticationFailure } from "./login";
import { __OnDetermineOperationMode } from "./operationMode";
import type { SessionController } from "./SessionController";
import { keepUp } from "./upkeep";

/**
 * Connects the events around the session to the functions that answer them. Failures and answers
 * about the connection go to login and host selection, whereas whatever may alter the operation
 * mode ends in one shared check. The calls at the end add the watchers of the shell, of absences
 * and of upkeep.
 */
export function assignEventHandlers(session: SessionController) {
  addDebugFunctionCallLog("SessionController assignEventHandlers");
  const { Quorva, Ruz, BackgroundService, Location, ActivityEngine } = session;
  Quorva.OnAuthenticated.subscribeToEvent(session, () => __OnAuthenticated(session));
  Quorva.OnAuthenticationFailure.subscribeToEvent(session, () => __OnAuthenticationFailure(session));
  Quorva.OnConnectionFailure.subscribeToEvent(session, (_, message, requireNextAddress) =>
    hostSelection.__OnConnectionFailure(session, message, requireNextAddress),
  );
  Ruz.OnRuzCompanyLookup.subscribeToEvent(session, (companyId, hosts) =>
    hostSelection.processRuzLookupPackage(session, companyId, hosts),
  );
  Ruz.OnRuzCompanyUnknown.subscribeToEvent(session, (companyId) =>
    hostSelection.__OnRuzCompanyUnknown(session, companyId),
  );
  Ruz.OnRuzConnectionFailure.subscribeToEvent(session, (_, message) =>
    hostSelection.__OnRuzConnectionFailure(session, message),
  );

  // Shared by the subscriptions below: whatever an event passes along is dropped, and the check
  // gets nothing but the session.
  const checkMode = () => __OnDetermineOperationMode(session);
  session.CompanySettings.OnCompanySettingChanged.subscribeToEvent(
    session,
    (_settings, name, _old, value) => {
      addDebugFunctionCallLog("SessionController __OnCompanySettingChanged");
      // Host selection hears of the change before the mode is checked. Only a real `true` switches
      // TLS on; a missing value or the text "true" counts as off.
      if (name === "UseTLSAuthentication") {
        hostSelection.__OnUseTLSAuthenticationChanged(session, value === true);
      }
      checkMode();
    },
  );
  session.Operators.OnChanged.subscribeToEvent(session, checkMode);
  BackgroundService.OnDeviceGPSEnabledChanged.subscribeToEvent(session, checkMode);
  BackgroundService.OnStarted.subscribeToEvent(session, checkMode);
  BackgroundService.OnStopped.subscribeToEvent(session, checkMode);
  Location.OnStarted.subscribeToEvent(session, checkMode);
  Location.OnStopped.subscribeToEvent(session, checkMode);
  ActivityEngine.OnActivityEngineIsReceivingEvents.subscribeToEvent(session, checkMode);
  ActivityEngine.OnStopped.subscribeToEvent(session, checkMode);

  session.OnSessionDataLoaded.subscribeToEvent(session, async () => {
    // Awaited first, so that the mode check and the dump run after the fetch has ended, not on the
    // flags from before it.
    await session.fetchFeatureFlags();
    checkMode();
    await dumpDataForDebug(session, crashReporter);
  });
  followShell(session);
  followReturns(session);
  endAfterAbsence(session);
  keepUp(session);
}

/**
 * Narrows the session to what pausing and returning need, so the functions below can't come to
 * depend on the rest of it.
 */
type PausingSession = ControllerBase &
  Pick<
    SessionController,
    "ApplicationPaused" | "FeatureFlags" | "OnApplicationPause" | "OnApplicationResume" | "OnReturnToFront"
  >;

/** In a browser the shell's events never come; on a phone a return may be told by both, the shell and the page. */
function followReturns(session: PausingSession) {
  // Start of the present absence, undefined while the driver is here. `leave` and `comeBack` share
  // it, which is how several reports of one absence become one.
  let leftAt: number | undefined;
  const leave = () => {
    // The first report counts. If the page is left at 10:00:00 and the shell's pause follows at
    // 10:00:02, a return at 10:01:00 makes 60,000 ms, not 58,000.
    leftAt ??= Date.now();
  };
  const comeBack = () => {
    // The other source has reported this return already, or nobody had left.
    if (leftAt === undefined) return;
    // The phone's clock may have been set back meanwhile; the absence then counts as 0 instead of
    // a negative time.
    const awayMs = Math.max(0, Date.now() - leftAt);
    // Cleared before the event, so that a report that comes in while its handlers run doesn't
    // announce the same return again.
    leftAt = undefined;
    session.OnReturnToFront.triggerEvent(awayMs);
  };
  onPageLeave(leave);
  onPageReturn(comeBack);
  // A phone that falls asleep runs no timer before the driver comes back, and the session's own event waits for one.
  onShellEvent("pause", leave);
  session.OnApplicationResume.subscribeToEvent(session, comeBack);
}

/** In a browser these events never come. */
function followShell(session: PausingSession) {
  // Makes a listener that passes the action to `runAsync` under a name for the log, instead of
  // doing the work within the shell's own event.
  const later = (name: string, action: () => void) => () =>
    session.runAsync(name, "CodeFramework", LogLevel.Normal, action);
  onShellEvent(
    "pause",
    later("document.pause", () => __OnApplicationPause(session)),
  );
  onShellEvent(
    "resume",
    later("document.resume", () => __OnApplicationResume(session)),
  );
}

function __OnApplicationPause(session: PausingSession) {
  addDebugFunctionCallLog("SessionController __OnApplicationPause");
  session.log("Application paused");
  // Set before the event is triggered, so that its handlers already find the session paused; the
  // resume below keeps the same order.
  session.ApplicationPaused = true;
  session.OnApplicationPause.triggerEvent();
  // Needs both the flag and a present crash reporter; otherwise the pause is only logged.
  if (session.FeatureFlags.sendFunctionCallLogOnPause && crashReporter.isPresent) {
    crashReporter.captureMessage("sendFunctionCallLogOnPause");
  }
}

function __OnApplicationResume(session: PausingSession) {
  addDebugFunctionCallLog("SessionController __OnApplicationResume");
  session.log("Application resumed");
  session.ApplicationPaused = false;
  session.OnApplicationResume.triggerEvent();
}
