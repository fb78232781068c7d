import { LogLevel } from "../../../lib/base/ILogging";
import { phone } from "../../../lib/platform/phone";
import { dialogTexts } from "./dialogScreen";
import type { NotificationController } from "./NotificationController";

/** Lets the phone call the driver when the app, asked to come forward, still stays behind another one. */
export function callDriver(dialogs: NotificationController) {
  const call = () => {
    if (!dialogs.Session.ApplicationPaused) return;
    return phone("localNotifications")?.show({
      // A new call takes the place of the last.
      id: 1,
      title: dialogTexts().KarvoNeedsAttention,
      channel: "foreground",
      foreground: true,
      priority: 2,
      silent: false,
    });
  };
  dialogs.runAsync("Calling the driver", "CodeFramework", LogLevel.Insane, call, 1000);
}
