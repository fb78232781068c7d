import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { registered, sealed } from "../../../helpers/fieldRegistry";

@sealed
@persisted
@registered
export class EoGlobalSettingsState extends PersistedEntityBase {}
