import type { Unsubscribe } from "../../../base/events";
import type { Logger } from "../../../base/ILogging";
import type { HasCompanySettings } from "../../../base/Session";
import type { EoCompanySettings } from "./EoCompanySettings";

export type SettingName = keyof EoCompanySettings & string;

/** Calls back for each of these settings of the company that changes; the record holds all new values already. */
export function whenSettingsChange(
  { CompanySettings }: HasCompanySettings<EoCompanySettings>,
  names: readonly SettingName[],
  logger: Logger | null,
  callback: () => void,
): Unsubscribe {
  const watched = new Set<string>(names);
  return CompanySettings.OnCompanySettingChanged.subscribeToEvent(logger, (_settings, name) => {
    // What it returns may be a promise, whose failure the event logs.
    if (watched.has(name)) return callback();
  });
}
