import type { EoConsolidatedTask } from "../../../../lib/library/tasks/EoConsolidatedTask";
import type { EoTask } from "../../../../lib/library/tasks/EoTask";
import type { PageName } from "../../../pages";

/** How far the driver has come with his stop, and what his company wants of him there. True only at this moment. */
export interface ITaskStateInfo {
  readonly consolidatedTask: EoConsolidatedTask;
  /** The first of the stop: it says what the whole stop needs. */
  readonly task: EoTask;
  /** The driver works on this very stop. */
  readonly isStarted: boolean;
  readonly currentPage: PageName;
  readonly customTaskTypes: boolean;
  readonly isLoad: boolean;
  readonly isUnload: boolean;
  readonly mandatoryPhoto: boolean;
  readonly mandatoryFill: boolean;
  readonly mandatoryFillSignature: boolean;
  /** He is asked before he leaves goods unscanned. */
  readonly scanWarning: boolean;
  readonly mandatoryScan: boolean;
  /** The last scan finishes the stop by itself. */
  readonly autoContinueAfterScan: boolean;
  readonly haveName: boolean;
  readonly haveSignature: boolean;
  readonly haveScans: boolean;
  readonly havePicture: boolean;
  /** There are problems to choose from. */
  readonly taskStatesReadyAndEnabled: boolean;
  readonly missingName: boolean;
  readonly missingSignature: boolean;
  readonly missingScans: boolean;
  readonly missingPicture: boolean;
  readonly haveAllData: boolean;
}
