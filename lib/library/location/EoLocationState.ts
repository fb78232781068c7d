import { persisted } from "../../base/entityRegistry";
import { KVOPosition } from "../../base/KVOPosition";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import type { LocationState } from "./HasLocation";
import type { SmartDrivingState } from "./SmartDrivingState";
import { Speed } from "./Speed";

/** What is known of the vehicle. A session that is taken up after a restart goes on with it. Moments are milliseconds since 1970. */
@sealed
@persisted
export class EoLocationState extends PersistedEntityBase {
  /** The newest position, whatever became of it. */
  @field(KVOPosition) LastPosition: KVOPosition | null = null;
  /** The newest one that isn't of the mobile network. */
  @field(KVOPosition) LastExactPosition: KVOPosition | null = null;
  /** The last one that was queued for the server. */
  @field(KVOPosition) LastSentPosition: KVOPosition | null = null;
  /** The last one of the phone's location service among them. */
  @field(KVOPosition) LastSentRecordedPosition: KVOPosition | null = null;
  /** The last one beside which a rough position is worth nothing. */
  @field(KVOPosition) LastSentAccurateGPSPosition: KVOPosition | null = null;
  /** Where the vehicle began to drive or to stand. */
  @field(KVOPosition) PositionOfLastDrivingStateChange: KVOPosition | null = null;
  /** Of the newest driving change that the phone's location service reported. */
  @field("int") LastProcessedEventTimestamp = 0;
  @field("int") StopMoment = 0;
  @field("int") DriveMoment = 0;
  @field("bool") DrivingDumb = false;
  @field("string") DrivingSmartState: SmartDrivingState = "UNDETERMINED";
  /** The phone's location service hasn't said so itself, and may still find out since when it is so. */
  @field("bool") IsGuessed = false;
  @field("bool") UsingBackgroundService = false;
  @field("string") State: LocationState = "STOPPED";
  @field("bool") Started = false;
  /** Of the last seconds, oldest first. */
  @field(Speed) AverageSpeeds: Speed[] = [];

  /** The newest position that anybody asked for; not stored. */
  RecentPosition: KVOPosition | null = null;
}
