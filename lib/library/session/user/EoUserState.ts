import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { registered } from "../../../helpers/fieldRegistry";

@persisted
@registered
export class EoUserState extends PersistedEntityBase {}
