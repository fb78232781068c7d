import { buildSettings } from "../../../base/buildSettings";
import {
  androidMajorVersion,
  androidMinorVersion,
  deviceFacts,
  getPlatformKeyWords,
  IOSVersion,
  isIOS,
  isNativeShell,
} from "../../../helpers/platform";
import { webRuntime } from "../../../platform/webRuntime";
import type { HasGlobalSettings } from "../globalSettings/HasGlobalSettings";
import type { Credentials } from "../SessionState";
import type { LevelTable } from "./levelTables";

export type DeviceUser = Omit<Credentials, "Password"> & HasGlobalSettings;

/** How this device and its user introduce themselves to the remote log hub. */
export function platformInfo(session: DeviceUser, levelTables: LevelTable[]) {
  const { kvoVersion, kvoBuild, DebugMode } = buildSettings;
  const facts = deviceFacts();
  return {
    LogSettingsJson: JSON.stringify(levelTables),
    CompanyId: session.CompanyId,
    UserId: session.UserName,
    HardwareId: session.GlobalSettings.HardwareCode,
    KVOVersion: `${kvoVersion} [${kvoBuild}${DebugMode ? "D" : "R"}]`,
    ...system(),
    NativeShellVersion: facts?.shellVersion ?? "Unknown",
    HardwareBrand: facts?.manufacturer ?? "Unknown",
    HardwareModel: facts?.model ?? "Unknown",
    KVOKeywords: `${webRuntime().userAgent} --> ${getPlatformKeyWords()}`,
  };
}

function system() {
  if (!isNativeShell()) return { OS: "Unknown", OSVersion: "?" };
  return isIOS()
    ? { OS: "iOS", OSVersion: `${IOSVersion()}` }
    : { OS: "Android", OSVersion: `${androidMajorVersion()}.${androidMinorVersion()}` };
}
