import { CompanyBasedQVRetryableEntity } from "../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../base/entityRegistry";
import { field, sealed } from "../../helpers/fieldRegistry";

/** Before which event the driver has yet to tell the odometer reading. The last two are never set. */
export enum MileageQuestionState {
  None = 0,
  BeforeStartOfRide = 1,
  BeforeEndOfRide = 2,
  AfterReviewTask = 3,
  AfterLogin = 4,
}

/** How far one user of the device is with his rides. It outlasts logoffs and restarts. */
@sealed
@persisted
export class EoRidesState extends CompanyBasedQVRetryableEntity {
  @field("bool") Started = false;
  /** Null while none runs. */
  @field("int") CurrentRideId: number | null = null;
  /** The driver asked to start it, but its questionnaire or the scanning at the depot still runs. */
  @field("int") StartingRideId: number | null = null;
  @field("int") CurrentMileageQuestion: number = MileageQuestionState.None;
  /** The odometer reading of an event that is not on its way yet, in kilometres. */
  @field("double") MileageKms: number | null = null;
  /** When the driver told it; milliseconds since 1970. */
  @field("int") MileageTimestamp: number | null = null;
  /** The ride of which everything was scanned at the depot. */
  @field("int") DepotLoadScanningFinishedForRideId: number | null = null;
  // No decision rests on these.
  @field("bool") ConsolidatedTasksAfterQuorvaUpdateOccured = false;
  @field("bool") CurrentTaskWasStartedBeforeSessionStart = false;
  @field("bool") HaveAcceptedTaskSinceSessionStart = false;
  @field("bool") HaveInitialized1stStartedTask = false;

  constructor() {
    super([["UserId"]]);
  }
}
