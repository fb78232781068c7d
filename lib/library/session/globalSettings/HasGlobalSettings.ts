import type { GlobalSettingsController } from "./GlobalSettingsController";

/** What the device remembers, whoever is logged in. */
export interface HasGlobalSettings {
  readonly GlobalSettings: Pick<
    GlobalSettingsController,
    "HardwareCode" | "Item" | "persistSessionData" | "PushRegistrationToken" | "setPushRegistrationToken"
  >;
}
