/*
 * Replaces the phone's location service with plain fields and events. Nothing happens by itself:
 * the test sets a field and then raises the matching event, because changing a field announces
 * nothing. What the app asks for is either noted, as in `forced`, or accepted without effect.
 */
import { Delegate, PromiseDelegate } from "../base/events";
import type { PlatformPosition } from "../base/KVOPosition";
import type { HasBackgroundService } from "../library/backgroundService/HasBackgroundService";
import * as events from "../library/location/EventTypes";

type FakedService = HasBackgroundService["BackgroundService"];

/** A phone's location service that runs and reports what the test raises. */
export class FakeBackgroundService implements FakedService {
  PluginAvailable = true;
  Started = true;
  isBroken = false;
  DeviceGPSEnabled: boolean | null = true;
  Fixes = 7;
  sendsItself = false;
  /** Its time is in seconds. */
  lastKnownLocation: PlatformPosition | null = null;
  /** What the app has said about the driving, newest last. */
  readonly forced: boolean[] = [];

  readonly OnStarted = new Delegate(this);
  readonly OnStopped = new Delegate(this);
  readonly OnUnavailable = new Delegate(this);
  readonly OnDeviceGPSEnabledChanged = new Delegate<[isEnabled: boolean]>(this);
  readonly OnDeviceGPSFixesChanged = new Delegate<[fixes: number]>(this);
  readonly OnNewRealtimePosition = new events.OnNewRealtimePositionEvent(this);
  readonly OnNewStoredPosition = new events.OnNewStoredPositionEvent(this);
  readonly OnNewRealtimeDrivingDumbStateChange = new events.OnNewRealtimeDrivingDumbStateChangeEvent(this);
  readonly OnNewStoredDrivingDumbStateChange = new events.OnNewStoredDrivingDumbStateChangeEvent(this);
  readonly OnNewRealtimeDrivingSmartStateChange = new events.OnNewRealtimeDrivingSmartStateChangeEvent(this);
  readonly OnNewStoredDrivingSmartStateChange = new events.OnNewStoredDrivingSmartStateChangeEvent(this);
  readonly OnRecordedEventBatchCompleted = new PromiseDelegate<[isRealtime: boolean], boolean>(this);

  /**
   * A missing plugin and a broken one both make this false, while `Started` does not count.
   */
  get IsUsable() {
    return this.PluginAvailable && !this.isBroken;
  }

  isSendingRealtimePositionsInBackground() {
    return this.sendsItself;
  }

  /**
   * Hands out the very object that the test set, not a copy, and null until then.
   */
  async getLastKnownLocation() {
    return this.lastKnownLocation;
  }

  /**
   * Raises no state change; a test that expects one has to raise it after this call.
   */
  async forceSmartDrivingState(isDriving: boolean) {
    this.forced.push(isDriving);
  }

  /**
   * Resolves at once and delivers nothing. `OnRecordedEventBatchCompleted` does not follow from
   * it, so the test raises that too.
   */
  async takeRecordedEvents() {}
  async takeRecordedDrives() {}
  async endRecording() {}
  async showApplicationInForeground() {}
  async openLocationSettings() {}
}
