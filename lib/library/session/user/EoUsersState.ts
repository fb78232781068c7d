import { persisted } from "../../../base/entityRegistry";
import { PersistedEntityBase } from "../../../base/PersistedEntityBase";
import { field } from "../../../helpers/fieldRegistry";

@persisted
export class EoUsersState extends PersistedEntityBase {
  /** The last two days on which the device was tidied up, by its clock: a moment of each, the later day last. */
  @field("int[]") UpkeepMoments: number[] = [0, 0];
}
