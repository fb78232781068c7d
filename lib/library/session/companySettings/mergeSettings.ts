import type { EoCompanySettings } from "./EoCompanySettings";
import { EoQVResponseSettingsCompany, sentSettings } from "./EoQVResponseSettingsCompany";

interface SettingChange {
  readonly name: string;
  readonly oldValue: unknown;
  readonly newValue: unknown;
}

/** Takes the server's settings over into the record and tells what changed, in the order of the names. */
export function mergeSettings(
  record: EoCompanySettings,
  answer: EoQVResponseSettingsCompany,
): SettingChange[] {
  // Some settings count only beside others: what has changed shows once all are taken over.
  const before = sentSettings.map((name) => record[name]);
  const defaults = new EoQVResponseSettingsCompany();
  for (const name of sentSettings) {
    const usual = sentValue(defaults, name);
    const value = sentValue(answer, name) ?? usual;
    // A server that doesn't name its version has one all the same.
    const isUnknown = name === "VersionKarvo" && (value === usual || value === "");
    if (value !== undefined && !isUnknown) Reflect.set(record, name, value);
  }
  return sentSettings
    .map((name, i) => ({ name, oldValue: before[i], newValue: record[name] }))
    .filter(({ oldValue, newValue }) => newValue !== oldValue);
}

/** Null, and a text that should have been a number, say as little as a setting that was left out. */
function sentValue(answer: EoQVResponseSettingsCompany, name: string): unknown {
  const value: unknown = Reflect.get(answer, name);
  return value === null || Number.isNaN(value) ? undefined : value;
}
