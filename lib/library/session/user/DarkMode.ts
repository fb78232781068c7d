export enum DarkMode {
  On = "On",
  Off = "Off",
  /** Follows the phone. */
  System = "Determined by system",
}
