import { persisted } from "../../base/entityRegistry";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import { EoRecordedDriver } from "./EoRecordedDriver";

/** What the app remembers of the phone's location service, whoever is logged in. */
@sealed
@persisted
export class EoBackgroundServiceState extends PersistedEntityBase {
  /** The positions before each lasting change of the driving, as JSON texts, oldest first. */
  @field("string[]") PositionsHistory: string[] = [];
  /** The service may still have positions up to this moment, but the app has them too; milliseconds since 1970. */
  @field("int") PositionsTakenUntil = 0;
  /** Oldest first, as far back as the service may have events that the app lacks. */
  @field(EoRecordedDriver) Drivers: EoRecordedDriver[] = [];

  /** Keeps the newest. */
  AddPositionHistory(json: string, atMost = Number.POSITIVE_INFINITY) {
    this.PositionsHistory = [...this.PositionsHistory, json].slice(-atMost);
  }
}
