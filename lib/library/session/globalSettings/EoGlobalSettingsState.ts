/*
 * Gives the device's settings a persisted state type without fields of its own.
 */
import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { sealed } from "../../../helpers/fieldRegistry";

@sealed
@persisted
export class EoGlobalSettingsState extends PersistedEntityBase {}
