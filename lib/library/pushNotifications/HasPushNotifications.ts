import type { PushNotificationController } from "./PushNotificationController";

/** What the office writes to this phone, also while the app is closed. */
export interface HasPushNotifications {
  readonly PushNotifications: Pick<PushNotificationController, "OnNotificationForOtherIdentity">;
}
