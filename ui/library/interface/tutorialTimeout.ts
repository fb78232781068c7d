/*
 * Arms, re-arms and cancels one named timer that, after 120,000 ms without a restart, shows the
 * login page and stops the tutorial session.
 */
import type { UILibrary } from "./UILibrary";

type Tutorial = Pick<UILibrary, "Session" | "CurrentPage" | "rescheduleTimerInSession">;

const timerName = "DemoModeTimeout";
const timeoutMs = 120_000;

/** The tutorial ends by itself when nobody touches it any longer. */
export function __restartDemoModeTimeoutTimer(shell: Tutorial) {
  const { Session } = shell;
  const isRunning = () => Session.Initialized && Session.Started && Session.InTutorialMode;
  if (!isRunning()) return;
  shell.rescheduleTimerInSession(timerName, timeoutMs, () => {
    // Two minutes later the session may have ended or no longer be a tutorial.
    if (!isRunning()) return;
    shell.CurrentPage = "login";
    return Session.stop();
  });
}

export function stopTutorialTimeout(shell: Pick<UILibrary, "cancelTimer">) {
  shell.cancelTimer(timerName);
}
