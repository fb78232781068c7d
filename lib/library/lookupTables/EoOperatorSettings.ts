import { persisted } from "../../base/entityRegistry";
import { OfficeRecord } from "../../base/OfficeRecord";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";

export enum MobileAccessRights {
  Driver = 1,
  Depot = 2,
  Both = 3,
}

/** What the office lets one driver do with the app. */
@persisted
export class EoOperatorSettings extends OfficeRecord {
  /** The user of this device to whom the record belongs. */
  @field("int") UserId = 0;
  /** His id in the list of operators; 0 for none. */
  @field("int") OperatorId = 0;
  /** He registers his hours. */
  @field("bool") ActivitiesEnabled = false;
  @field("bool") ScannerEnabled = true;
  @field("bool") CameraEnabled = true;
  @field("bool") PackagingEnabled = true;
  /** The vehicle that he usually drives; -1 for none. */
  @field("int") VehicleId = -1;
  @field("int") DepotId = 0;
  @field("int") MobileAccessRights: number = MobileAccessRights.Driver;

  constructor() {
    super([["UserId", "Id"]]);
  }
}

@persisted
export class EoOperatorSettingsState extends PersistedEntityBase {}

export class EoQVResponseSettingsOperator extends QuorvaMsgEntityBase {
  /** Without a word about him he would lose his hours. */
  static accepts(message: object): boolean {
    return "OperatorId" in message || "ActivitiesEnabled" in message;
  }

  /** The user's id on the server, which is not that of the stored record. */
  @field("int") UserId = 0;
  @field("int") OperatorId = 0;
  @field("bool") ActivitiesEnabled = false;
  @field("bool") ScannerEnabled = true;
  @field("bool") CameraEnabled = true;
  @field("bool") PackagingEnabled = true;
  @field("int") VehicleId = -1;
  @field("int") DepotId = 0;
  @field("int") MobileAccessRights: number = MobileAccessRights.Driver;
}
