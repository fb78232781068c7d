import { persisted } from "../../base/entityRegistry";
import type { KVOPosition } from "../../base/KVOPosition";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";

/** What was known of the driver at a moment, for those who look into a report of wrong hours. It never leaves the device otherwise. */
@sealed
@persisted
export class EoActivityHistory extends PersistedEntityBase {
  @field("int") ActivityId = 0;
  @field("int") PrevActivityId = 0;
  @field("bool") PrevActivityExplicit?: boolean;
  @field("bool") ActivityExplicit?: boolean;
  @field("bool") DumbDriving?: boolean;
  @field("bool") SmartDriving?: boolean;
  /** Milliseconds since 1970. */
  @field("int") readonly Time = Date.now();
  @field("double") Latitude?: number;
  @field("double") Longitude?: number;
  @field("double") Speed?: number | null;
  @field("double") Heading?: number | null;
  @field("string") Provider?: string;
  @field("int") GpsTime?: number;
  /** A JSON list of the newest events that the server has yet to get, each as JSON; or "unchanged" since the last row. */
  @field("string") UnsentActivities = "-";

  constructor() {
    super([["Time"]]);
  }

  set Position({ latitude, longitude, speed, heading, provider, timestamp }: KVOPosition) {
    this.Latitude = latitude;
    this.Longitude = longitude;
    this.Speed = speed;
    this.Heading = heading;
    this.Provider = provider;
    this.GpsTime = timestamp;
  }
}
