/*
 * Keeps one current ride and announces its start and end. `Started` is derived from
 * `currentRideId`, so the two cannot disagree, and the fields change before the events so that
 * handlers read the new state.
 */
import * as events from "../library/rides/EventTypes";
import type { HasRides } from "../library/rides/HasRides";

type FakedRides = HasRides["Rides"];

/** Rides that start and end when the test says so; nobody asks for the odometer. */
export class FakeRides implements FakedRides {
  currentRideId: number | null = null;
  startingRideId: number | null = null;
  readonly OnStarted = new events.OnStartedEvent(this);
  readonly OnStopped = new events.OnStoppedEvent(this);
  readonly OnUpdated = new events.OnUpdatedEvent(this);
  readonly OnCancelCurrentRidesQuery = new events.OnCancelCurrentRidesQueryEvent(this);
  readonly OnQueryMilleage = new events.OnQueryMilleageEvent(this);
  readonly OnOpenNextRideTask = new events.OnOpenNextRideTaskEvent(this);
  #depotLoadScanningFinishedForRideId: number | null = null;

  get Started() {
    return this.currentRideId !== null;
  }

  async rideOf() {
    return this.currentRideId;
  }

  startup(rideId: number) {
    // A second start during a ride is ignored, even for another ride, and raises nothing.
    if (this.Started) return;
    this.currentRideId = rideId;
    this.startingRideId = null;
    this.OnStarted.triggerEvent();
    this.OnUpdated.triggerEvent();
  }

  /**
   * Raises both events even when no ride was under way.
   */
  async stopRide() {
    this.currentRideId = null;
    this.OnStopped.triggerEvent();
    this.OnUpdated.triggerEvent();
  }

  setStartingRideId(rideId: number) {
    this.startingRideId = rideId;
  }

  isDepotLoadScanningFinished(rideId: number) {
    // Remembers one ride only: after 5 and then 6 are set, 5 gives false.
    return this.#depotLoadScanningFinishedForRideId === rideId;
  }

  async setDepotLoadScanningFinishedForRideId(rideId: number) {
    this.#depotLoadScanningFinishedForRideId = rideId;
  }
}
