import { Delegate } from "../../base/events";
import type { EoColorProfile } from "./EoColorProfile";
import type { EoLogo } from "./EoLogo";
import type { EoOperatorSettings } from "./EoOperatorSettings";
import type { EoPackingList } from "./EoPacking";

/** A new profile was received and stored. */
export class OnColorProfilesChangedEvent extends Delegate<[profile: EoColorProfile]> {}

/** A logo that was looked up is there. */
export class OnLogosChangedEvent extends Delegate<[logo: EoLogo]> {}

/** One setting of the driver changed. The record holds all new values of the same answer already, and is stored. */
export class OnOperatorSettingChangedEvent extends Delegate<
  [settings: EoOperatorSettings, name: string, oldValue: unknown, newValue: unknown]
> {}

/** New lists were received and stored. */
export class OnPackingListsChangedEvent extends Delegate<[packings: EoPackingList]> {}
