import { Delegate } from "../../../base/events";
import type { EoCompanySettings } from "./EoCompanySettings";

/**
 * A setting of the company changed. The record holds every new value of the same answer already, and it is stored
 * after the last subscriber: what a subscriber writes into it is kept.
 */
export class OnCompanySettingChangedEvent extends Delegate<
  [settings: EoCompanySettings, name: string, oldValue: unknown, newValue: unknown]
> {}
