import { isAndroid, isNativeShell, usingCustomWebRuntime } from "../../../lib/helpers/platform";
import { onShellEvent } from "../../../lib/platform/nativeShell";
import { isStillOnlyWindow } from "../../../lib/platform/onlyWindow";
import { phone } from "../../../lib/platform/phone";
import { onAnyInput } from "../../helpers/gestures";
import { __OnBackButton } from "./backButton";
import { startAgain } from "./failures";
import { __restartDemoModeTimeoutTimer } from "./tutorialTimeout";
import type { UILibrary } from "./UILibrary";

const inApp = "in the app";

/** What the phone and the driver's hands tell the app. */
export function followPhone(shell: UILibrary) {
  // Inside another web page "back" is that page's.
  if (!isNativeShell() && window === window.top) followBrowserBack(shell);
  onShellEvent("backbutton", () => __OnBackButton(shell));
  onShellEvent("pause", () => setPaused(shell, true));
  onShellEvent("resume", () => setPaused(shell, false));
  onAnyInput(() => __restartDemoModeTimeoutTimer(shell));
  window.addEventListener("pageshow", ({ persisted }) => {
    if (persisted) void returnToKeptPage(shell);
  });
}

/** The driver finds what he has left, unless another window may have worked with the store meanwhile. */
async function returnToKeptPage(shell: UILibrary) {
  if (!(await isStillOnlyWindow(shell.Session.DataStoreName))) startAgain(shell);
}

/**
 * A browser's "back" leads to the entry of its history before this one, out of the app: there is always one more, to
 * which the driver returns as soon as he has left it. A new one wouldn't hold him: the browser passes over entries that
 * a page makes without a touch.
 */
function followBrowserBack(shell: UILibrary) {
  const stay = () => {
    if (history.state !== inApp) history.pushState(inApp, "");
  };
  stay();
  // A driver who has tried to leave has used the entry up. If he goes on, he needs another one.
  onAnyInput(stay);
  window.addEventListener("popstate", ({ state }) => {
    if (state === inApp) return;
    // Nobody is logged in: he may leave.
    if (shell.CurrentPage === "login" && !shell.Session.Started) return history.back();
    history.forward();
    __OnBackButton(shell);
  });
}

function setPaused(shell: UILibrary, isPaused: boolean) {
  shell.ApplicationPaused = isPaused;
  shell.log(isPaused ? "Application paused" : "Application resumed");
}

/** The style sheet sets the sizes of texts; older Android web views would enlarge them once more. */
export function initScaling(shell: UILibrary) {
  if (!isAndroid() || usingCustomWebRuntime()) return;
  try {
    phone("textZoom")?.followSystem(false);
  } catch (error) {
    shell.debugLogException("CodeFramework", error, "initScaling");
  }
}
