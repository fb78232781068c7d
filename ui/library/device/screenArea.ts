/** How much of the screen the app has. */
import { isAndroid } from "../../../lib/helpers/platform";
import { phone } from "../../../lib/platform/phone";
import type { DeviceController } from "./DeviceController";

/** Hides the system's bars or brings them back; answers false where the phone can't. */
export async function trySetImmersiveMode(
  device: Pick<DeviceController, "log">,
  enabled: boolean,
): Promise<boolean> {
  if (!isAndroid()) return true;
  const fullScreen = phone("fullScreen");
  const isSupported = await fullScreen?.isSupported().catch(() => {
    device.log("set isImmersiveModeSupported failed");
    return false;
  });
  if (!fullScreen || !isSupported) return false;
  await (enabled ? fullScreen.enter() : fullScreen.showSystemBars()).catch(() =>
    device.log("set immersiveMode failed"),
  );
  return true;
}

const sides = ["top", "right", "bottom", "left"] as const;

/** Tells the style sheet what the display's cutouts take. */
export function detectInsetsAndroid() {
  for (const side of sides) {
    phone("cutouts")
      ?.inset(side)
      .then((pixels) => document.documentElement.style.setProperty(`--notch-inset-${side}`, `${pixels}px`))
      .catch((error) => console.error(`Failed to get insets ${side}:`, error));
  }
}
