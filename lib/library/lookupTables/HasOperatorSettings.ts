import type { OperatorSettingsController } from "./OperatorSettingsController";

/** What the office lets the logged-in driver do. */
export interface HasOperatorSettings {
  readonly OperatorSettings: Pick<OperatorSettingsController, "Item" | "OnOperatorSettingChanged">;
}
