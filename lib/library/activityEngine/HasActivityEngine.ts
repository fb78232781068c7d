import type { SmartDrivingState } from "../location/SmartDrivingState";
import type * as events from "./EventTypes";

/**
 * An activity is the id of one of the company's, or one of these: -1 while nobody knows what the driver does, -2 when
 * his shift has ended. It is explicit when he chose it himself. Moments are milliseconds since 1970.
 */
export interface IActivityInfo {
  /** Also while the driver is still asked about his shift. */
  readonly Operational: boolean;
  readonly ReceivingEvents: boolean;
  /** 0 when he is alone. */
  readonly OperatorIdSecond: number;
  readonly CurrentActivityId: number;
  readonly CurrentExplicit: boolean;
  readonly CurrentMoment: number;
  readonly PrevActivityId: number;
  readonly PrevExplicit: boolean;
  readonly PrevMoment: number;
  readonly StopMoment: number;
  readonly DriveMoment: number;
  readonly DrivingDumb: boolean;
  readonly DrivingSmartState: SmartDrivingState;
}

/** Registers the driver's working hours: what he does from when. */
export interface HasActivityEngine {
  readonly ActivityEngine: {
    /** The engine runs; the driver may still be asked about his shift. */
    readonly Started: boolean;
    /** What the driver does is registered. */
    readonly isOperational: boolean;
    /** Whether the driver may choose an activity himself now. */
    readonly SelectActivityEnabled: boolean;
    readonly ActivityInfo: IActivityInfo;
    /** When the driver or his vehicle last did something, whether or not his hours are registered; 0 for never. */
    readonly LastSeen: number;

    readonly OnStarted: events.OnStartedEvent;
    readonly OnStopped: events.OnStoppedEvent;
    readonly OnActivityEngineIsReceivingEvents: events.OnActivityEngineIsReceivingEventsEvent;
    readonly OnCurrentActivityChanged: events.OnCurrentActivityChangedEvent;
    readonly OnDrivingDumbDetected: events.OnDrivingDumbDetectedEvent;
    readonly OnStoppedDumbDetected: events.OnStoppedDumbDetectedEvent;

    /** Whether this driver's hours are registered at all. */
    shouldActivitiesBeEnabledForCurrentUser(): boolean;
    /** The driver has done this since that moment; -2 ends his shift. Does nothing while nothing is registered. */
    setManualChosenActivity(activityId: number, fromMoment: number): void;
  };
}
