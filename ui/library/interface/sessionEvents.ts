/** Which page shows, and what the driver is told, when something happens to his session. */
import { onAny } from "../../../lib/base/events";
import { LogLevel } from "../../../lib/base/ILogging";
import { isIOS } from "../../../lib/helpers/platform";
import { nameCrashReportUser } from "./crashReports";
import { __OnCatastrophicFailure, __OnDeviceFull, __OnException, askBeforeLeaving } from "./failures";
import { __restartDemoModeTimeoutTimer } from "./tutorialTimeout";
import type { UILibrary } from "./UILibrary";

export function followSession(shell: UILibrary) {
  const { Session } = shell;
  Session.OnStarted.subscribeToEvent(shell, () => __restartDemoModeTimeoutTimer(shell));
  Session.OnStopRequested.subscribeToEvent(shell, () => showLoginSoon(shell));
  Session.OnStopped.subscribeToEvent(shell, () => __OnSessionStopped(shell));
  Session.OnUpdateAvailable.subscribeToEvent(shell, () => __OnUpdateAvailable(shell));
  // Once it has failed the app starts again; a second dialog would only be in the way.
  Session.OnCatastrophicFailure.once(shell, (failure) => __OnCatastrophicFailure(shell, failure));
  Session.OnDeviceFull.subscribeToEvent(shell, () => __OnDeviceFull(shell));
  onAny([Session.OnDeviceFull, Session.OnCatastrophicFailure], shell, () => askBeforeLeaving(shell));
  Session.OnException.subscribeToEvent(shell, (...exception) => __OnException(shell, ...exception));
}

/** To be called when all pages are there: they take over the data before one of them shows. */
export function followSessionData(shell: UILibrary) {
  shell.Session.OnSessionDataLoaded.subscribeToEvent(shell, () => __OnSessionDataLoaded(shell));
}

function __OnSessionDataLoaded(shell: UILibrary) {
  const { Session } = shell;
  nameCrashReportUser(Session);
  if (Session.InTutorialMode) beginTutorial(shell);
  else if (Session.LogoffPending) shell.CurrentPage = "login";
  else if (Session.IsRestoredSession) shell.showRestoredPage(Session.User.Item.LastUIPage);
  else shell.CurrentPage = "tasks";
}

function beginTutorial(shell: UILibrary) {
  const { Session, Menu, Sound } = shell;
  Menu.flashDemoModeLightGreenStatusIcon(3);
  const simulateOffice = () => {
    if (!Session.Started) return;
    Sound.playTaskNotification();
    Menu.performDemoModePingFlash(true);
  };
  shell.runAsyncInSession("Simulating the office", "CodeFramework", LogLevel.Normal, simulateOffice, 2000);
  shell.CurrentPage = "tasks";
}

function __OnSessionStopped(shell: UILibrary) {
  shell.stopDemoModeTimeoutTimer();
  showLoginSoon(shell);
}

/** Does nothing when the next driver has logged in by then. */
function showLoginSoon(shell: UILibrary) {
  const { Session } = shell;
  const endingSession = Session.Started ? Session.State : undefined;
  const showLogin = () => {
    if (!Session.Started || Session.State === endingSession) shell.CurrentPage = "login";
  };
  shell.runAsync("Showing the login page", "CodeFramework", LogLevel.Normal, showLogin, 500);
}

function __OnUpdateAvailable({ Session, Sound, Notifications, Txt }: UILibrary) {
  if (Session.RestoringSession || Session.InDebugMode) return;
  Sound.playNotification();
  Notifications.showNotification({
    headerTitle: Txt.UpdateAvailableDialogCaption,
    title: Txt.UpdateAvailableDialogTitle,
    content: isIOS() ? Txt.UpdateAvailableDialogContentIOS : Txt.UpdateAvailableDialogContentAndroid,
  });
}
