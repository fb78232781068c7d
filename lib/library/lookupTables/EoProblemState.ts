import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** A reason that a driver can give when he finishes a task with a problem. */
@persisted
export class EoProblemState extends EntityBase {
  @field("string") Name = "";

  static new(fields: Partial<EoProblemState>): EoProblemState {
    return make(EoProblemState, fields);
  }
}

@persisted
@itemsOf(EoProblemState)
export class EoProblemStates extends CompanyBasedLookupEntity<EoProblemState> {}

@persisted
export class EoProblemStatesState extends PersistedEntityBase {}

@itemsOf(EoProblemState)
export class EoQVProblemStates extends ItemCollectionEntityBase<EoProblemState> {}

export class EoQVResponseProblemstatusList extends QuorvaMsgEntityBase {
  static readonly brings = ["ProblemstatusList"];
  @field() ProblemstatusList = new EoQVProblemStates();
}
