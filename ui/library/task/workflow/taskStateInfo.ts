import { quorvaSupportsCustomTaskTypes } from "../../../../lib/helpers/serverCapabilities";
import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";
import type { EoOperatorSettings } from "../../../../lib/library/lookupTables/EoOperatorSettings";
import type { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import type { EoCompanySettings } from "../../../../lib/library/session/companySettings/EoCompanySettings";
import {
  MandatoryFillOption,
  ScanAutoCompleteTaskOption,
  ScanContinueWhileIncompleteOption,
} from "../../../../lib/library/session/companySettings/options";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { MandatoryPhotoForTaskOption } from "../../../../lib/library/tasks/records/EoTaskSettings";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { ScannedBarcodeResult } from "../../../../lib/library/traces/ScannedBarcodeResult";
import type { PageName } from "../../../pages";
import { areNotesSigned } from "../signature/freightNotes";

/** What the company wants of the driver at a stop. */
interface Demands {
  readonly mandatoryPhoto: boolean;
  readonly mandatoryFill: boolean;
  readonly mandatoryFillSignature: boolean;
  /** He is asked before he leaves goods unscanned. */
  readonly scanWarning: boolean;
  readonly mandatoryScan: boolean;
}

/** What he has entered. */
interface Entries {
  readonly haveName: boolean;
  readonly haveSignature: boolean;
  readonly haveScans: boolean;
  readonly havePicture: boolean;
}

/** How far the driver has come with his stop, and what is still wanted of him. True only at this moment. */
export interface ITaskStateInfo extends Demands, Entries {
  readonly consolidatedTask: EoConsolidatedTask;
  /** The first of the stop: it says what the whole stop needs. */
  readonly task: EoTask;
  /** The driver works on this very stop. */
  readonly isStarted: boolean;
  readonly currentPage: PageName;
  /** The company may have task types of its own. */
  readonly customTaskTypes: boolean;
  readonly isLoad: boolean;
  readonly isUnload: boolean;
  /** The last scan finishes the stop by itself. */
  readonly autoContinueAfterScan: boolean;
  /** There are problems to choose from. */
  readonly taskStatesReadyAndEnabled: boolean;
  readonly missingName: boolean;
  readonly missingSignature: boolean;
  readonly missingScans: boolean;
  readonly missingPicture: boolean;
  readonly haveAllData: boolean;
}

/** What that is worked out from. */
export interface StopFacts {
  readonly stop: EoConsolidatedTask;
  readonly isStartedStop: boolean;
  readonly currentPage: PageName;
  readonly company: Pick<
    EoCompanySettings,
    | "RegistrationModuleTrackingEnabled"
    | "ScanAutoCompleteTaskLoad"
    | "ScanAutoCompleteTaskUnload"
    | "VersionKarvo"
  >;
  readonly operator: Pick<EoOperatorSettings, "ScannerEnabled">;
  /** The driver may, and his device can. */
  readonly canTakePictures: boolean;
  readonly havePicture: boolean;
  readonly haveProblemStates: boolean;
  /** The last scan, as long as its result can still be changed. */
  readonly preparedScan: ScannedBarcodeResult | null;
  /** The results with which a good counts as scanned. */
  readonly traceTypes: readonly EoTraceType[];
}

export function taskStateInfo(facts: StopFacts): ITaskStateInfo {
  const { stop, company, currentPage } = facts;
  const task = stop.FirstTask;
  const demands = demandsOf(facts);
  const entries = entriesOf(facts);
  const missing = {
    missingName: demands.mandatoryFill && !entries.haveName,
    missingSignature: demands.mandatoryFillSignature && !entries.haveSignature,
    missingScans: company.RegistrationModuleTrackingEnabled && demands.mandatoryScan && !entries.haveScans,
    missingPicture: demands.mandatoryPhoto && !entries.havePicture,
  };
  return {
    consolidatedTask: stop,
    task,
    isStarted: facts.isStartedStop && task.IsStarted && !task.IsCompleted,
    currentPage,
    customTaskTypes: quorvaSupportsCustomTaskTypes(company.VersionKarvo),
    isLoad: task.IsLoadTask,
    isUnload: task.IsUnloadTask,
    ...demands,
    autoContinueAfterScan: finishesAfterScan(task, company),
    ...entries,
    taskStatesReadyAndEnabled: facts.haveProblemStates,
    ...missing,
    haveAllData: !Object.values(missing).includes(true),
  };
}

function demandsOf({ stop, operator, canTakePictures }: StopFacts): Demands {
  const { Settings } = stop.FirstTask.Details;
  // A break has no page on which the driver could do any of it.
  const wants = (isWanted: boolean) => isWanted && !stop.isSimpleTask();
  const fill = Settings?.MandatoryFillPopOrPod ?? MandatoryFillOption.NoRequirements;
  const scan = operator.ScannerEnabled ? Settings?.ScanContinueWhileIncomplete : undefined;
  const photo = canTakePictures ? Settings?.PhotoMandatoryForTaskCompletion : undefined;
  return {
    mandatoryPhoto: wants(photo === MandatoryPhotoForTaskOption.Mandatory),
    mandatoryFill: wants(fill !== MandatoryFillOption.NoRequirements),
    mandatoryFillSignature: wants(fill === MandatoryFillOption.NameAndSignatureRequired),
    scanWarning: wants(
      scan === ScanContinueWhileIncompleteOption.WarnUser && stop.Storage.IgnoreMissingScans !== "1",
    ),
    mandatoryScan: wants(scan === ScanContinueWhileIncompleteOption.Disallow),
  };
}

function entriesOf(facts: StopFacts): Entries {
  const { stop, havePicture } = facts;
  const { Completion } = stop.Storage;
  return {
    haveName: !isNullEmptyOrWhiteSpace(Completion.Name),
    haveSignature: areNotesSigned(stop) || !isNullEmptyOrWhiteSpace(Completion.Signature),
    haveScans: stop.totalNumberOfGoods() <= countScanned(facts),
    havePicture,
  };
}

/** The last scan counts at once, although it becomes a trace only later. It may be one of another stop. */
export function countScanned({
  stop,
  preparedScan,
  traceTypes,
}: Pick<StopFacts, "stop" | "preparedScan" | "traceTypes">): number {
  const counted = new Set(stop.goodsWithTraceType(...traceTypes));
  if (preparedScan?.IsNewTrace && stop.containsTaskById(preparedScan.SubTaskId)) {
    for (const good of stop.Goods) if (good.GoodId === preparedScan.GoodId) counted.add(good);
  }
  return counted.size;
}

function finishesAfterScan(task: EoTask, company: StopFacts["company"]): boolean {
  const { ScanAutoCompleteTaskLoad, ScanAutoCompleteTaskUnload } = company;
  return (
    (task.IsLoadTask && ScanAutoCompleteTaskLoad > ScanAutoCompleteTaskOption.DoNothing) ||
    (task.IsUnloadTask && ScanAutoCompleteTaskUnload > ScanAutoCompleteTaskOption.DoNothing)
  );
}
