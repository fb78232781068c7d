export interface GeolocationFix {
  readonly coords: {
    readonly latitude: number;
    readonly longitude: number;
    /** Degrees. */
    readonly heading?: number | null;
    /** Metres per second; some phones say -1 where they don't know it. */
    readonly speed?: number | null;
    /** By how many metres the place may be off. */
    readonly accuracy?: number | null;
  };
  /** Milliseconds since 1970. */
  readonly timestamp: number;
}

interface FixQuality {
  /** How long a fix may take, in milliseconds. */
  readonly timeout: number;
  /** How old a fix may be, in milliseconds. */
  readonly maximumAge: number;
}

/** Where the device is, as long as the app is open. */
export interface Geolocation {
  /** Calls back with every fix, and with the reason whenever there is none. The result ends it. */
  watch(
    quality: FixQuality,
    onFix: (fix: GeolocationFix) => void,
    onError: (reason: unknown) => void,
  ): () => void;
  /** One fix; rejects where there is none. */
  locate(quality: FixQuality): Promise<GeolocationFix>;
}

export function browserGeolocation(): Geolocation | undefined {
  const { geolocation, webdriver } = (globalThis as Partial<typeof globalThis>).navigator ?? {};
  if (!geolocation) return undefined;
  // Nobody is there to answer the browser's question whether the page may know where it is.
  if (webdriver) return silentGeolocation;
  return {
    watch(quality, onFix, onError) {
      const id = geolocation.watchPosition(onFix, onError, { ...quality, enableHighAccuracy: true });
      return () => geolocation.clearWatch(id);
    },
    locate: (quality) =>
      new Promise((resolve, reject) => {
        geolocation.getCurrentPosition(resolve, reject, { ...quality, enableHighAccuracy: true });
      }),
  };
}

const silentGeolocation: Geolocation = {
  watch: () => () => {},
  locate: () => Promise.reject(new Error("A remote-controlled browser doesn't say where it is")),
};
