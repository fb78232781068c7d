import type * as events from "./EventTypes";

/** The vehicle's tours, which the driver starts and ends. One runs at a time. */
export interface HasRides {
  readonly Rides: {
    readonly Started: boolean;
    /** Null while none runs. */
    readonly currentRideId: number | null;
    /** The ride that the driver asked to start and that hasn't started yet. */
    readonly startingRideId: number | null;
    /** The ride on which a user of this device is, or was when he left. */
    rideOf(userId: number): Promise<number | null>;

    /** `currentRideId` says already which one. */
    readonly OnStarted: events.OnStartedEvent;
    /** Also at a logoff by force, though the ride goes on at the driver's next login. */
    readonly OnStopped: events.OnStoppedEvent;
    readonly OnUpdated: events.OnUpdatedEvent;
    readonly OnCancelCurrentRidesQuery: events.OnCancelCurrentRidesQueryEvent;
    readonly OnQueryMilleage: events.OnQueryMilleageEvent;
    /** The driver completed a stop of the ride, and this is the next. */
    readonly OnOpenNextRideTask: events.OnOpenNextRideTaskEvent;

    /** Does nothing while a ride runs. */
    startup(rideId: number): void;
    /**
     * The ride is over as soon as no questionnaire objects. Settles once the driver has told the odometer reading, where
     * the company wants to know it, or is no longer asked.
     */
    stopRide(): Promise<void>;
    setStartingRideId(rideId: number): void;
    isDepotLoadScanningFinished(rideId: number): boolean;
    setDepotLoadScanningFinishedForRideId(rideId: number): Promise<void>;
  };
}
