import { isAndroid, usingCustomWebRuntime } from "../../../lib/helpers/platform";
import { onShellEvent } from "../../../lib/platform/nativeShell";
import { phone } from "../../../lib/platform/phone";
import { onAnyInput } from "../../helpers/gestures";
import { __OnBackButton } from "./backButton";
import { __restartDemoModeTimeoutTimer } from "./tutorialTimeout";
import type { UILibrary } from "./UILibrary";

/** What the phone and the driver's hands tell the app; a browser has no pause and no back button for it. */
export function followPhone(shell: UILibrary) {
  onShellEvent("backbutton", () => __OnBackButton(shell));
  onShellEvent("pause", () => setPaused(shell, true));
  onShellEvent("resume", () => setPaused(shell, false));
  onAnyInput(() => __restartDemoModeTimeoutTimer(shell));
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
