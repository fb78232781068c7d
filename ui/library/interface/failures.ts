import { type Logger, LogLevel } from "../../../lib/base/ILogging";
import { EndedError, KVOError } from "../../../lib/base/KVOError";
import type { SessionLife } from "../../../lib/base/Session";
import { testRunState } from "../../../lib/base/testRunState";
import { reloadPage } from "../../../lib/helpers/browser";
import { hourMs } from "../../../lib/helpers/dates";
import { getExceptionMessage } from "../../../lib/library/session/logging/exceptionText";
import { stringifyToJsonForLogging } from "../../../lib/library/session/logging/loggingJson";
import { DatabasesLostError } from "../../../lib/platform/databases";
import type { NotificationDef } from "../notification/NotificationDef";
import type { UILibrary } from "./UILibrary";

type Reporter = Pick<
  UILibrary,
  | "Session"
  | "Sound"
  | "Notifications"
  | "WaitScreen"
  | "Txt"
  | "runAsync"
  | "rescheduleTimer"
  | "cancelTimer"
>;

const reloadTimer = "OnCatastrophicFailure";
const reloadMs = 60_000;

/** When the browser took the databases away from this page, and no other way led to them. */
let databasesLostAt = Number.POSITIVE_INFINITY;

/**
 * Whether the driver's work would suffer from a restart. Without databases nothing can be stored until then: after a while it
 * is enough that the office has all.
 */
const needsPage = (session: UILibrary["Session"]) =>
  session.hasUnstoredWork && (Date.now() - databasesLostAt < reloadMs || session.hasWorkOfItsOwn);

/** The app starts again, but never while something is in memory only. */
export function startAgain(shell: Reporter) {
  shell.cancelTimer(reloadTimer);
  if (needsPage(shell.Session)) shell.rescheduleTimer(reloadTimer, 5000, () => startAgain(shell));
  else reloadPage();
}

/** The store on the device failed. The app starts again, at the latest when the driver doesn't answer. */
export function __OnCatastrophicFailure(shell: Reporter, failure: unknown) {
  const { Session, Sound, Notifications, Txt } = shell;
  const message = failure instanceof Error ? failure.message : getExceptionMessage(failure);
  const reload = () => startAgain(shell);
  if (failure instanceof DatabasesLostError) databasesLostAt = Date.now();
  shell.rescheduleTimer(reloadTimer, reloadMs, reload);
  Session.LoggingTransportHandler.getCrashReporter()?.captureMessage(
    `!!!!__OnCatastrophicFailure!!!!:${message}`,
  );
  Sound.playFailure();
  // There is nothing to decide: a "No" would make the app start again as well.
  Notifications.showNotification({
    headerTitle: Txt.CatastrophicFailureDialogCaption,
    title: Txt.CatastrophicFailureDialogTitle,
    content: `${Txt.CatastrophicFailureDialogContent}\n${message}`,
  }).messageRead(reload);
}

/** When the device was last full, and whose session that was: the next driver hasn't heard of it. */
let lastFull: { at: number; in?: SessionLife } = { at: 0 };

/** The driver is asked to make room, and then left in peace: whoever has something to store tries again and again. */
export function __OnDeviceFull(shell: Reporter) {
  const { State } = shell.Session;
  const wasFullBefore = lastFull.in === State && Date.now() - lastFull.at < hourMs;
  lastFull = { at: Date.now(), in: State };
  if (!wasFullBefore && !fullNotice?.isOpen) tellDeviceFull(shell);
}

let fullNotice: NotificationDef | undefined;

/** For whoever can't do what the driver has just asked for: he reads why, each time. */
export function tellDeviceFull(
  { Notifications, Txt }: Pick<Reporter, "Notifications" | "Txt">,
  content = Txt.DeviceFullDialogContent,
) {
  if (fullNotice?.isOpen) fullNotice.cancel();
  fullNotice = Notifications.showNotification({
    headerTitle: Txt.DeviceFullDialogCaption,
    title: Txt.DeviceFullDialogTitle,
    content,
  });
}

/** From now on the browser asks a driver who closes or reloads the page whether he wants to lose his work. */
export function askBeforeLeaving({ Session }: UILibrary) {
  window.onbeforeunload = (leaving) => {
    if (needsPage(Session)) leaving.preventDefault();
  };
}

/** Any exception was logged. What fails in here has nobody left to tell but the console. */
export function __OnException(shell: Reporter, errorMsg: string, e: unknown, location: string) {
  try {
    console.error(errorMsg, e, location);
    const report = stringifyToJsonForLogging({ errorMsg, e, location });
    shell.Session.LoggingTransportHandler.getCrashReporter()?.captureException(new Error(report));
    shell.Sound.playFailure();
    // Whatever the driver was waiting for may never end.
    const release = () => shell.WaitScreen.hide();
    shell.runAsync("Hiding the wait screen", "CodeFramework", LogLevel.Normal, release, 1000);
  } catch (error) {
    console.error(error);
  }
}

/** Logs from now on what nobody has caught. */
export function catchErrors(shell: Logger) {
  window.addEventListener("error", ({ message, filename, lineno, error }) =>
    __OnError(shell, error ?? message, `global error hook: ${message} @${filename}:${lineno}`),
  );
  window.addEventListener("unhandledrejection", (event) => {
    // Whoever waited for something that has ended has nothing left to do.
    if (event.reason instanceof EndedError) event.preventDefault();
    else __OnError(shell, event.reason, "global error hook: a promise that nobody waits for");
  });
}

function __OnError(shell: Logger, error: unknown, location: string) {
  if (testRunState.IsRunning || (error instanceof KVOError && error.skipLogging)) return;
  shell.debugLogException("CodeFramework", error, location);
}
