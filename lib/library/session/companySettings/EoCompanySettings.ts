import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { field, sensitiveField } from "../../../helpers/fieldRegistry";
import { quorvaSupportsTraceTypeIdUnknown } from "../../../helpers/serverCapabilities";
import * as options from "./options";

/**
 * Reads as `off` while the company doesn't trace its goods by scanning. What was set is there again when it does,
 * unless the record was stored in between.
 */
function offWithoutTracking(off: number | boolean) {
  const values = new WeakMap<object, unknown>();
  return (prototype: EoCompanySettings, name: string) => {
    Object.defineProperty(prototype, name, {
      get(this: EoCompanySettings) {
        return this.RegistrationModuleTrackingEnabled ? values.get(this) : off;
      },
      set(value: unknown) {
        values.set(this, value);
      },
    });
  };
}

/**
 * The settings of the driver's company, as the server sends them. Each company that was ever logged in has one
 * stored record, which all its users share; its `Id` is the `CompanyId` of everything stored for the company.
 *
 * A field named `...Sequence` is the version of a table on the server: a new value makes the table's owner fetch it.
 */
@persisted
export class EoCompanySettings extends PersistedEntityBase {
  /** The lower-case company id with which its drivers log in. */
  @field("string") CompanyLoginId = "";
  /** Decides what the server can do; read it through the `quorvaSupports...` gates. */
  @field("string") VersionKarvo = "0.0.0.0";
  @field("string") ExtraOptions = "k";
  @field("bool") DebugMode = false;
  @field("int") ServerTimeDifferenceMs = 0;

  // Login
  @field("int") RememberPassword: number = options.RememberPasswordOption.Remember;
  @field("bool") UseTLSAuthentication = false;

  // Tasks and stops
  /** Consecutive tasks that agree in the `TaskConsolidationFields` are one stop. */
  @field("bool") ConsolidateTasks = false;
  /** Names with commas between them; without any the whole address of the recipient must agree. */
  @field("string") TaskConsolidationFields = "";
  /** Only the first uncompleted stop may be started. */
  @field("bool") MandatoryTaskOrder = false;
  /** So long after its requested time a stop counts as old. */
  @field("int") HideTasksInMinutes = 0;
  @field("bool") HideTasksCompletedAlways = false;
  /** Lines and columns are separated by "\n" and "\t" written out as two characters. */
  @field("string") TasklistFormat = "%task_city% (%task_clientname%, %task_identifier%)\n%task_timewindow%";
  @field("int") TaskCurrentChangedSound: number = options.TaskCurrentChangedSoundOption.Once;
  @field("int") TaskTypeExListSequence = 0;
  @field("int") NavigationLinkToUse: number = options.NavigationLinkToUseOption.UseStartAndEndLocation;

  // Completion of a task
  @field("int") MandatoryFillPop: number = options.MandatoryFillOption.NoRequirements;
  @field("int") MandatoryFillPod: number = options.MandatoryFillOption.NoRequirements;
  @field("int") PhotoMandatoryForTaskCompletion: number = options.MandatoryForTaskOption.NotMandatory;
  @field("int") AskForProblemstatus: number = options.AskForProblemStatusOption.DontAsk;
  @field("int") ProblemstatusListSequence = 0;
  @field("int") PositionOfCompletion: number = options.PositionAtCompletionOption.AddPositionToPod;
  @field("bool") DontEditReferenceOur = false;

  // Scanning of goods; lists of ids have commas between them
  /** The company traces its goods by scanning. */
  @field("bool") RegistrationModuleTrackingEnabled = true;
  @field("int") TraceTypesSequence = 0;
  @field("int") TraceTypeIdGet = 0;
  @field("string") AlternativeTraceTypeIdsGet = "";
  @field("int") TraceTypeIdBring = 0;
  @field("string") AlternativeTraceTypeIdsBring = "";
  /** For a barcode that no good has; read it through `TraceTypeIdUnknownGetVersionChecked`. */
  @field("int") TraceTypeIdUnknownGet = 0;
  @field("int") TraceTypeIdUnknownBring = 0;
  /** -1: goods can't be taken back. */
  @field("int") TraceTypeIdReturns = -1;
  @field("string") TraceTypeIdsDepotApp = "";
  @field("int") ScanAutoCompleteTaskLoad: number = options.ScanAutoCompleteTaskOption.DoNothing;
  @field("int") ScanAutoCompleteTaskUnload: number = options.ScanAutoCompleteTaskOption.DoNothing;
  @offWithoutTracking(0) @field("int") ScanContinueWhileIncompleteLoad = 0;
  @offWithoutTracking(0) @field("int") ScanContinueWhileIncompleteUnload = 0;
  @field("bool") ScanWithoutCamera = false;
  @field("bool") ScanWithoutNewLineCharacter = false;

  // Scanning of what a ride takes along from the depot, before its first stop
  @offWithoutTracking(false) @field("bool") EnableTraceTypeDepotLoad = false;
  @field("int") TraceTypeIdDepotLoad = 0;
  @field("string") AlternativeTraceTypeIdsDepotLoad = "";
  @offWithoutTracking(0) @field("int") ScanContinueWhileIncompleteDepotLoad = 0;

  // Editing of goods and packaging
  /** Decides only while `GoodEditingEnabledMode` has no value. */
  @field("bool") GoodEditingEnabled = false;
  @field("int") GoodEditingEnabledMode: number | undefined;
  @field("bool") GoodEditingAllowChangePackaging = false;
  /** Packing of a good that a scan adds to a task; 0: none. */
  @field("int") DefaultPackageId = 0;
  /** -2: fetch the list after every login, and offer no further packings. */
  @field("int") PackingListSequence = 0;
  /** The driver may add packings; the device's own setting. */
  @field("bool") RegistrationEmballage = true;
  @field("int") PackageTransactionsEditMode: number =
    options.PackageTransactionsEditModeOption.AllowLoadAndUnload;
  @field("bool") PackageBalancesEnabled = true;
  @field("bool") AddressPackageBalancesEnabled = false;

  // Photos and documents; 0 leaves the choice to the app
  @field("int") PhotoTargetWidth = 0;
  @field("int") PhotoTargetHeight = 0;
  @field("int") PhotoQuality = 0;
  @field("bool") DocumentScanningEnabled = false;

  // Positions
  /** 0 or less: no positions are sent. */
  @field("int") PositionIntervalMdaInSeconds = 61;
  @field("bool") OnlyLocationUpdatesWhenMoved = false;
  /** The phone's background service may send positions by itself. */
  @field("bool") CanUseBackgroundSession = false;

  // Registration of activities and rides; the times are seconds
  @field("int") ActivitiesSequence = 0;
  @field("int") ActivitiesDriveId = 0;
  @field("int") ActivitiesLoadId = 0;
  @field("int") ActivitiesUnloadId = 0;
  /** So long must a driver be too slow before he counts as stopped. */
  @field("int") ActivitiesDriveTimeout = 120;
  /** So long must he be fast enough before he counts as driving. */
  @field("int") ActivitiesStopTimeout = 60;
  /** Kilometres per hour; this and the next two count in debug mode only. */
  @field("int") ActivitiesMinDrivingSpeed = 3;
  @field("int") ActivitiesAverageSpeedSeconds = 5;
  @field("int") ActivitiesMinDrivingDistanceMeters = 30;
  @field("bool") ActivitiesRegisterSecondOperator = true;
  @field("int") ActivitiesLogonNewShiftMode: number = options.ActivitiesLogonNewShiftModeOption.AskDriver;
  @field("int") RidesAskForMileageMode: number = options.RidesAskForMileageModeOption.Never;

  // The company's other tables
  @field("int") DialNumbersSequence = 0;
  @field("int") OperatorsSequence = 0;
  @field("int") SettingsOperatorSequence = 0;
  @field("int") VehicleListSequence = 0;
  @field("int") ColorProfileSequence = 0;
  @field("int") QuestionnaireId = 0;
  /** 0 or less: the company has no logo. */
  @field("int") LogoId = -1;
  @field("int") LogoSequence = 0;

  // Chat and other apps
  @field("bool") ChatEnabled = true;
  /** The driver's login at the app that signs electronic consignment notes. */
  @field("string") TransFollowUsername = "";
  @sensitiveField("string") TransFollowPassword = "";
  @field("bool") TransFollowUseTestEnv = false;

  constructor() {
    super([["CompanyLoginId", "Id"]]);
  }

  get TraceTypeIdUnknownGetVersionChecked(): number {
    return quorvaSupportsTraceTypeIdUnknown(this.VersionKarvo)
      ? this.TraceTypeIdUnknownGet
      : this.TraceTypeIdGet;
  }

  get TraceTypeIdUnknownBringVersionChecked(): number {
    return quorvaSupportsTraceTypeIdUnknown(this.VersionKarvo)
      ? this.TraceTypeIdUnknownBring
      : this.TraceTypeIdBring;
  }
}
