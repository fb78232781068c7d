/*
 * Plays the vehicle's location from fields that the test sets. The position getters all draw on
 * `LastPosition`, and the methods that change the driving state write to the fields without
 * raising an event. Handlers that read the fields therefore see the right values only if these are
 * set before the test raises the event.
 */
import { Delegate } from "../base/events";
import type { KVOPosition } from "../base/KVOPosition";
import * as events from "../library/location/EventTypes";
import type { HasLocation, LocationState } from "../library/location/HasLocation";
import { toEoQVPosition, toEoRidePosition } from "../library/location/positionRecords";
import type { SmartDrivingState } from "../library/location/SmartDrivingState";

type FakedLocation = HasLocation["Location"];

/** A vehicle that is where the test says. Raise the events for its changes, and set what they announce before. */
export class FakeLocation implements FakedLocation {
  Started = true;
  State: LocationState = "OK";
  LastPosition: KVOPosition | null = null;
  DrivingDumb = false;
  DrivingSmartState: SmartDrivingState = "UNDETERMINED";
  DriveMoment = 0;
  StopMoment = 0;
  locationServicesShouldBeEnabled = true;
  /** What others have said about his driving, newest last. */
  readonly forced: boolean[] = [];

  readonly OnStateChanged = new events.OnStateChangedEvent(this);
  readonly OnStarted = new events.OnStartedEvent(this);
  readonly OnFirstPosition = new events.OnFirstPositionEvent(this);
  readonly OnUnseen = new events.OnUnseenEvent(this);
  readonly OnStopped = new events.OnStoppedEvent(this);
  readonly OnNewRealtimePosition = new events.OnNewRealtimePositionEvent(this);
  readonly OnNewStoredPosition = new events.OnNewStoredPositionEvent(this);
  readonly OnNewRealtimeDrivingDumbStateChange = new events.OnNewRealtimeDrivingDumbStateChangeEvent(this);
  readonly OnNewStoredDrivingDumbStateChange = new events.OnNewStoredDrivingDumbStateChangeEvent(this);
  readonly OnNewRealtimeDrivingSmartStateChange = new events.OnNewRealtimeDrivingSmartStateChangeEvent(this);
  readonly OnNewStoredDrivingSmartStateChange = new events.OnNewStoredDrivingSmartStateChangeEvent(this);
  readonly OnDeviceGPSEnabledChanged = new Delegate<[isEnabled: boolean]>(this);

  positionsNeedToBeSendToQuorva() {
    return true;
  }

  /** Replace it for a phone that takes its time. */
  async getRecentPosition() {
    // The clone keeps a caller's changes out of `LastPosition`. Without a position the optional
    // chaining gives undefined, which becomes the null that callers test for.
    return this.LastPosition?.clone() ?? null;
  }

  async getRecentEoQvPosition() {
    // Goes through the method and not the field, so that a replaced `getRecentPosition` also
    // delays or changes this answer. Null is passed on unconverted.
    const position = await this.getRecentPosition();
    return position && toEoQVPosition(position);
  }

  async getRecentRidePosition() {
    const position = await this.getRecentPosition();
    return position && toEoRidePosition(position);
  }

  /**
   * Keeps both driving states in step: true gives `DrivingDumb` true and "DRIVING", false gives
   * false and "STOPPED". "UNDETERMINED" does not come back by this way, and `DriveMoment` and
   * `StopMoment` keep their values.
   */
  async forceSmartDrivingState(isDriving: boolean) {
    this.forced.push(isDriving);
    this.DrivingDumb = isDriving;
    this.DrivingSmartState = isDriving ? "DRIVING" : "STOPPED";
  }

  async lookForVehicle() {}
  async sendWaiting() {}
  noteServiceStart() {}

  setStopMoment(moment: number) {
    this.StopMoment = moment;
  }
}
