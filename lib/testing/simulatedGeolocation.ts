import type { Geolocation, GeolocationFix } from "../platform/geolocation";

/**
 * A vehicle for tests. It is where the test says, and whoever watches hears of each move:
 *
 *     const vehicle = new SimulatedVehicle();
 *     const phone = new SimulatedPhone({ geolocation: vehicle });
 *     vehicle.moveTo(52.1, 4.3, 20);
 */
export class SimulatedVehicle implements Geolocation {
  readonly #watches = new Set<Parameters<Geolocation["watch"]>>();
  fix?: GeolocationFix;

  get isWatched(): boolean {
    return this.#watches.size > 0;
  }

  /** Leave out the time for a fix that arrives at once; `speed` in metres per second. */
  moveTo(latitude: number, longitude: number, speed: number | null = null, timestamp = Date.now()) {
    this.fix = { coords: { latitude, longitude, speed, heading: null }, timestamp };
    for (const [, onFix] of this.#watches) onFix(this.fix);
  }

  /** Nobody knows where it is, until it moves again. */
  getLost(reason: unknown = new Error("no satellites")) {
    this.fix = undefined;
    for (const [, , onError] of this.#watches) onError(reason);
  }

  watch(...watch: Parameters<Geolocation["watch"]>) {
    this.#watches.add(watch);
    return () => void this.#watches.delete(watch);
  }

  /** Without a fix it never answers. */
  locate() {
    return new Promise<GeolocationFix>((resolve) => this.fix && resolve(this.fix));
  }
}
