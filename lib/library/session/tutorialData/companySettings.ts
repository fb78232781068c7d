import * as options from "../companySettings/options";

/** The company of the tutorial: every feature is on. A setting that isn't here has its default. */
export const companySettings = {
  Id: 3,
  CompanyLoginId: "tutorial",
  VersionKarvo: "2055.4.99.#0 (DEVELOPMENT)",
  ServerTimeDifferenceMs: 7200346,

  ConsolidateTasks: true,
  TaskConsolidationFields: "Address,CompanyName,ContactName",
  HideTasksInMinutes: 48 * 60,
  TasklistFormat: [
    String.raw`%task_city% %task_postalcode%\t%task_street%`,
    String.raw`%task_company%\t%task_clientname%\t%task_orderidentifier%`,
    "%task_plannedtimewindow%",
    "%task_plannedtimewindow_time%",
    "%task_comment%",
  ].join(String.raw`\n`),
  TaskTypeExListSequence: 109818,

  MandatoryFillPod: options.MandatoryFillOption.NameAndSignatureRequired,
  AskForProblemstatus: options.AskForProblemStatusOption.Ask,
  ProblemstatusListSequence: 43234,

  TraceTypesSequence: 1234,
  TraceTypeIdGet: 3,
  AlternativeTraceTypeIdsGet: "6,7",
  TraceTypeIdBring: 9,
  AlternativeTraceTypeIdsBring: "5,8",
  TraceTypeIdUnknownGet: 3,
  TraceTypeIdUnknownBring: 9,
  TraceTypeIdReturns: 10,
  TraceTypeIdsDepotApp: "2,4,6",
  EnableTraceTypeDepotLoad: true,
  TraceTypeIdDepotLoad: 3,
  AlternativeTraceTypeIdsDepotLoad: "6,7",
  ScanContinueWhileIncompleteDepotLoad: options.ScanContinueWhileIncompleteOption.WarnUser,

  GoodEditingEnabled: true,
  GoodEditingEnabledMode: options.GoodEditingEnabledModeOption.AllowLoadAndUnload,
  GoodEditingAllowChangePackaging: true,
  PackingListSequence: 42074,
  AddressPackageBalancesEnabled: true,

  PhotoTargetWidth: 640,
  PhotoTargetHeight: 480,
  PhotoQuality: 30,
  DocumentScanningEnabled: true,

  PositionIntervalMdaInSeconds: 60,
  CanUseBackgroundSession: true,

  ActivitiesSequence: 163455,
  ActivitiesDriveId: 2,
  ActivitiesLoadId: 9,
  ActivitiesUnloadId: 10,
  ActivitiesDriveTimeout: 60,
  ActivitiesMinDrivingSpeed: 25,
  ActivitiesAverageSpeedSeconds: 10,
  ActivitiesMinDrivingDistanceMeters: 60,
  ActivitiesRegisterSecondOperator: false,

  DialNumbersSequence: 206022,
  OperatorsSequence: 159155,
  SettingsOperatorSequence: 206022,
  VehicleListSequence: 161535,
  ColorProfileSequence: 47860,
  LogoId: 0,
  LogoSequence: 1440,
};
