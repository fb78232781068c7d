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
  const changes: SettingChange[] = [];
  const defaults = new EoQVResponseSettingsCompany();
  for (const name of sentSettings) {
    const newValue = sentValue(answer, name) ?? sentValue(defaults, name);
    const oldValue = record[name];
    if (newValue === undefined || newValue === oldValue) continue;
    Reflect.set(record, name, newValue);
    changes.push({ name, oldValue, newValue });
  }
  return changes;
}

/** Null, and a text that should have been a number, say as little as a setting that was left out. */
function sentValue(answer: EoQVResponseSettingsCompany, name: string): unknown {
  const value: unknown = Reflect.get(answer, name);
  return value === null || Number.isNaN(value) ? undefined : value;
}
