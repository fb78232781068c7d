/** Names of Android's permissions, and of another app's own. */
export type Permission =
  | "ACCESS_BACKGROUND_LOCATION"
  | "ACCESS_COARSE_LOCATION"
  | "ACCESS_FINE_LOCATION"
  | "CAMERA"
  | "READ_PHONE_STATE"
  | "WRITE_EXTERNAL_STORAGE"
  | "com.garmin.android.fleet.permission.NAVIGATION_PROVIDER";

export interface RuntimePermissions {
  /** Settles when the driver has answered, whatever the answer was; rejects when he could not be asked. */
  request(permissions: readonly Permission[]): Promise<void>;
  isGranted(permission: Permission): Promise<boolean>;
}

/** After "deniedForGood" the system asks no more: only its settings can change it. */
export type LocationPermissionStatus = "granted" | "denied" | "deniedForGood" | "notAsked";

export interface LocationAccess {
  statuses(
    permissions: readonly Permission[],
  ): Promise<Partial<Record<Permission, LocationPermissionStatus>>>;
  /** Asks for access all the time, not only while the app is open. */
  requestAlways(): Promise<void>;
  /** Opens the app's own page of the system settings. */
  openAppSettings(): Promise<void>;
}

/** The system puts apps to sleep to save power, unless the driver exempts them. */
export interface BatteryOptimisation {
  isExempt(): Promise<boolean>;
  requestExemption(): Promise<void>;
}

/** The permission to draw over other apps. */
export interface OverlayPermission {
  isGranted(): Promise<boolean>;
  /** Leads the driver to the system setting. */
  request(): Promise<void>;
}
