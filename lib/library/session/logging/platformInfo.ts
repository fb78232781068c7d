import { buildSettings } from "../../../base/buildSettings";
import { deviceFacts, getPlatformKeyWords, phoneSystem } from "../../../helpers/platform";
import { webRuntime } from "../../../platform/webRuntime";
import type { HasGlobalSettings } from "../globalSettings/HasGlobalSettings";
import type { Credentials } from "../SessionState";
import type { LevelTable } from "./levelTables";

export type DeviceUser = Omit<Credentials, "Password"> & HasGlobalSettings;

/** How this device and its user introduce themselves to the remote log hub. */
export function platformInfo(session: DeviceUser, levelTables: LevelTable[]) {
  const { kvoVersion, kvoBuild, DebugMode } = buildSettings;
  const facts = deviceFacts();
  const system = phoneSystem();
  return {
    LogSettingsJson: JSON.stringify(levelTables),
    CompanyId: session.CompanyId,
    UserId: session.UserName,
    HardwareId: session.GlobalSettings.HardwareCode,
    KVOVersion: `${kvoVersion} [${kvoBuild}${DebugMode ? "D" : "R"}]`,
    OS: system?.name ?? "Unknown",
    OSVersion: system?.version ?? "?",
    NativeShellVersion: facts?.shellVersion ?? "Unknown",
    HardwareBrand: facts?.manufacturer ?? "Unknown",
    HardwareModel: facts?.model ?? "Unknown",
    KVOKeywords: `${webRuntime().userAgent} --> ${getPlatformKeyWords()}`,
  };
}
