/** Starts other apps that lead the driver to a place. */
export interface NavigationLauncher {
  /** All that it can start on a phone of this kind, in the order in which the driver finds them. */
  readonly apps: readonly NavigationApp[];
  /** Whether each of them is installed, by its id. */
  findInstalled(): Promise<Readonly<Record<string, boolean>>>;
  /**
   * Settles once the app has started. Rejects with a text, which contains "not installed" when the app is missing,
   * and "Unable to geocode" or "no internet" when the place could not be found.
   */
  navigate(destination: string, options: NavigationOptions): Promise<void>;
}

export interface NavigationApp {
  /**
   * Stored as the driver's choice, so it names the same app for ever. The app knows these: "google_maps", "waze",
   * "apple_maps", "navigon", "transit_app" and "garmin", which find a place by its address; "geo", whatever the phone
   * itself would start; and "user_select", the launcher's own question.
   */
  readonly id: string;
  /** As the driver knows it. */
  readonly name: string;
  /** Whether it can be told where the way begins. */
  readonly takesStart: boolean;
}

export interface NavigationOptions {
  readonly app: string;
  /** "latitude,longitude"; without it the way begins where the driver is. */
  readonly start?: string;
  /** Whether the launcher may look up the coordinates of the destination. */
  readonly mayGeocode: boolean;
}

/** Finds places by their addresses. */
export interface Geocoder {
  /** The place that fits best, in the device's own language; empty when there is none. Rejects with a text. */
  find(
    address: string,
    options: { readonly maxResults: number },
  ): Promise<readonly { readonly latitude: number; readonly longitude: number }[]>;
}
