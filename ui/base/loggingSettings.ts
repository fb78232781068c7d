import { buildSettings } from "../../lib/base/buildSettings";
import type { ILibControllerLogSettings } from "../../lib/base/ILogging";
import * as library from "../../lib/base/loggingSettings";
import type { LevelTable } from "../../lib/library/session/logging/levelTables";

const classNames = [
  "ActivityController",
  "ChatPage",
  "ContactsPage",
  "DeviceController",
  "IndexPage",
  "KeyboardController",
  "MenuController",
  "ScrollingController",
  "SoundController",
  "StyleController",
  "StatusBarController",
  "WaitScreenController",
  "LoginPage",
  "NotificationController",
  "PicturesPage",
  "RefuellingStopPage",
  "RideController",
  "StateInfoPage",
  "ColliEditingPage",
  "ColliPage",
  "PackagingPage",
  "ReimbursementPage",
  "SignaturePage",
  "TaskController",
  "TaskDetailsPage",
  "TaskFormPage",
  "TasksPage",
  "UILibrary",
  "NavigationController",
];

// Both tables are live: the remote log hub changes their levels in place.
export const LoggingSettings_DebugBuild = library.levelTable(classNames);
export const LoggingSettings_DebugMode = library.levelTable(classNames);

/** The table that counts now for the interface's classes. */
export function levelTableInForce(session: { readonly InDebugMode: boolean }): ILibControllerLogSettings {
  return !buildSettings.DebugMode && session.InDebugMode
    ? LoggingSettings_DebugMode
    : LoggingSettings_DebugBuild;
}

/** What the remote log hub sees and changes: the tables that count whenever it is connected. */
export function levelTablesForHub(): LevelTable[] {
  const [libraryTable, ownTable] = buildSettings.DebugMode
    ? [library.LoggingSettings_DebugBuild, LoggingSettings_DebugBuild]
    : [library.LoggingSettings_DebugMode, LoggingSettings_DebugMode];
  return [
    { name: "Library", details: libraryTable },
    { name: "UILibrary", details: ownTable },
  ];
}
