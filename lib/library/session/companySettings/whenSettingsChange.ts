import type { IDelegate, Unsubscribe } from "../../../base/events";
import type { Logger } from "../../../base/ILogging";
import type { EoCompanySettings } from "./EoCompanySettings";

export type SettingName = keyof EoCompanySettings & string;

interface HasSettingEvents {
  readonly CompanySettings: {
    readonly OnCompanySettingChanged: IDelegate<
      [settings: EoCompanySettings, name: string, oldValue: unknown, newValue: unknown]
    >;
  };
}

/** Calls back for each of these settings of the company that changes; the record holds all new values already. */
export function whenSettingsChange(
  { CompanySettings }: HasSettingEvents,
  names: readonly SettingName[],
  logger: Logger | null,
  callback: () => void,
): Unsubscribe {
  const watched = new Set<string>(names);
  return CompanySettings.OnCompanySettingChanged.subscribeToEvent(logger, (_settings, name) => {
    if (watched.has(name)) callback();
  });
}
