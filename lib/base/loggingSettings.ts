import { buildSettings } from "./buildSettings";
import type { ControllerBase } from "./ControllerBase";
import { type ILibControllerLogSettings, type LevelMap, LogLevel } from "./ILogging";

const controllerNames = [
  "ActivityEngineController",
  "BackgroundServiceController",
  "ChatController",
  "CompanySettingsController",
  "DataStoreController",
  "RuzController",
  "GlobalSettingsController",
  "LocationController",
  "ActivitiesController",
  "DialNumbersController",
  "LogosController",
  "ColorProfilesController",
  "OperatorsController",
  "PackingController",
  "ProblemStatesController",
  "TaskTypesController",
  "VehiclesController",
  "OperatorSettingsController",
  "PicturesController",
  "PushNotificationController",
  "RefuellingStopsController",
  "RidesController",
  "RidesListController",
  "QuorvaController",
  "QuorvaTransportHandler",
  "SessionController",
  "ConsolidatedTasksController",
  "TasksController",
  "TracesController",
  "TraceTypesController",
  "UserController",
  "UsersController",
  "QuestionnaireController",
  "QuestionnaireAnswerController",
  "PackageBalancesController",
];

const defaultLevels: LevelMap = {
  UserActions: LogLevel.Normal,
  FlowLogic: LogLevel.Normal,
  DataStorage: LogLevel.Normal,
  DataCommunications: LogLevel.Normal,
  Timers: LogLevel.Exceptions,
  EventHandlers: LogLevel.Exceptions,
  CodeFramework: LogLevel.Normal,
};

const detailed: LevelMap = {
  UserActions: LogLevel.Insane,
  FlowLogic: LogLevel.Insane,
  CodeFramework: LogLevel.Insane,
};

const detailedInDebugMode: ILibControllerLogSettings = {
  ActivityEngineController: detailed,
  BackgroundServiceController: detailed,
  LocationController: detailed,
  ActivitiesController: detailed,
  RidesController: detailed,
  SessionController: { ...detailed, DataStorage: LogLevel.Insane },
};

/** The default levels for each of these controllers, apart from the given differences. */
export function levelTable(
  names: readonly string[],
  differences: ILibControllerLogSettings = {},
): ILibControllerLogSettings {
  return Object.fromEntries(names.map((name) => [name, { ...defaultLevels, ...differences[name] }]));
}

// Both tables are live: the remote log hub changes their levels in place.
export const LoggingSettings_DebugBuild = levelTable(controllerNames);
export const LoggingSettings_DebugMode = levelTable(controllerNames, detailedInDebugMode);

/** The table that counts now; read it at every log call, since debug mode is switched while the app runs. */
export function levelTableInForce(session: { readonly InDebugMode: boolean }): ILibControllerLogSettings {
  return !buildSettings.DebugMode && session.InDebugMode
    ? LoggingSettings_DebugMode
    : LoggingSettings_DebugBuild;
}

const reported = new Set<string>();

/** For a class that was forgotten in a table, which its makers learn once for each table and not at every log call. */
export function reportMissingLevels(
  controller: ControllerBase & { readonly Session: { readonly InDebugMode: boolean } },
  library: "kvolib" | "kvoui",
) {
  if (!buildSettings.DebugMode && !controller.Session.InDebugMode) return;
  const table = `${library}\\LoggingSettings_${buildSettings.DebugMode ? "Debug" : "DebugMode"}`;
  if (reported.has(table)) return;
  // Noted first, since logging the exception comes through here again.
  reported.add(table);
  const message = `Missing logging settings key "${controller.ControllerName}" in ${table}`;
  controller.debugLogException("CodeFramework", message, "get LoggingSettings()");
}
