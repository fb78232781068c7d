/*
 * Stands in for the engine that registers a driver's activities, with no clock or detection of its
 * own. The test writes the public fields and raises the events itself, since no method here
 * triggers one.
 */
import * as events from "../library/activityEngine/EventTypes";
import type { HasActivityEngine, IActivityInfo } from "../library/activityEngine/HasActivityEngine";

type FakedEngine = HasActivityEngine["ActivityEngine"];

/** A driver whose hours are registered. He does what the test or he himself says. */
export class FakeActivityEngine implements FakedEngine {
  Started = true;
  SelectActivityEnabled = true;
  isEnabled = true;
  LastSeen = 0;
  ActivityInfo: IActivityInfo = {
    Operational: true,
    ReceivingEvents: true,
    OperatorIdSecond: 0,
    CurrentActivityId: 0,
    CurrentExplicit: false,
    CurrentMoment: 0,
    PrevActivityId: -2,
    PrevExplicit: false,
    PrevMoment: 0,
    StopMoment: 0,
    DriveMoment: 0,
    DrivingDumb: false,
    DrivingSmartState: "UNDETERMINED",
  };
  /** What the driver has chosen himself, newest last. */
  readonly chosen: { activityId: number; fromMoment: number }[] = [];

  readonly OnStarted = new events.OnStartedEvent(this);
  readonly OnStopped = new events.OnStoppedEvent(this);
  readonly OnActivityEngineIsReceivingEvents = new events.OnActivityEngineIsReceivingEventsEvent(this);
  readonly OnCurrentActivityChanged = new events.OnCurrentActivityChangedEvent(this);
  readonly OnDrivingDumbDetected = new events.OnDrivingDumbDetectedEvent(this);
  readonly OnStoppedDumbDetected = new events.OnStoppedDumbDetectedEvent(this);

  /**
   * Worked out on each read, so a test can switch it off through either field.
   * `ActivityInfo.Operational` has no part in it.
   */
  get isOperational() {
    return this.Started && this.ActivityInfo.ReceivingEvents;
  }

  shouldActivitiesBeEnabledForCurrentUser() {
    return this.isEnabled;
  }

  /**
   * Only notes the choice. `CurrentActivityId` stays as it was, so a test that wants the choice to
   * take effect sets it and raises `OnCurrentActivityChanged`.
   */
  setManualChosenActivity(activityId: number, fromMoment: number) {
    this.chosen.push({ activityId, fromMoment });
  }
}
