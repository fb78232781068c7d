/*
 * Narrows the session to the members that the questionnaire code works with, so that a caller or
 * test has to provide no more than these.
 */
import type { HasLongTasks } from "../../base/Session";
import type { HasTables } from "../lookupTables/HasTables";
import type { VersionedRecordSession } from "../lookupTables/VersionedRecordController";
import type { HasRides } from "../rides/HasRides";
import type { HasStops } from "../tasks/stops/HasStops";
import type { QuestionnaireAnswerController } from "./QuestionnaireAnswerController";

/** What questionnaires need of the session. */
export type QuestionnaireSession = VersionedRecordSession &
  Pick<HasLongTasks, "startLongRunningTask" | "stopLongRunningTask"> &
  Pick<HasTables, "RidesList" | "TraceTypes"> & {
    readonly Rides: Pick<HasRides["Rides"], "currentRideId">;
    /**
     * `CurrentStarted`, like `currentRideId` above, fills in when the driver's action names no
     * task or ride itself.
     */
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "byTaskId" | "CurrentStarted">;
    readonly QuestionnaireAnswer: Pick<QuestionnaireAnswerController, "sendResponse" | "settle">;
  };
