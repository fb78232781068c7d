import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { ensureNumberArray } from "../../../helpers/array";
import { field } from "../../../helpers/fieldRegistry";
import { TaskKind } from "../../lookupTables/EoTaskTypeEx";
import { EoTaskAddress } from "./EoTaskAddress";
import { EoTaskClient } from "./EoTaskClient";
import { EoTaskCompletion } from "./EoTaskCompletion";
import { EoTaskGoods } from "./EoTaskGoods";
import { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";
import { EoTaskPlanned } from "./EoTaskPlanned";
import { EoTaskRequested } from "./EoTaskRequested";
import { EoTaskSettings } from "./EoTaskSettings";

/** A task as the server describes it. */
@persisted
export class EoTaskDetails extends EntityBase {
  #disallowedProblemStateIds: number[] = [];

  @field("int") TaskId = 0;
  @field("int") OrderId = 0;
  @field("int") OrderProductId = 0;
  /** The planned ride to which the task belongs. */
  @field("int") RideId = 0;
  @field("int") Sequence = 0;
  @field(EoTaskClient) Client = new EoTaskClient();
  @field(EoTaskAddress) Address = new EoTaskAddress();
  @field(EoTaskRequested) Requested = new EoTaskRequested();
  @field(EoTaskPlanned) Planned = new EoTaskPlanned();
  /** One of the `TaskKind`s. */
  @field("int") TaskTypeId: number = TaskKind.unknown;
  @field("int?") TaskTypeIdEx: number | null = null;
  /** Only 1 means accepted. */
  @field("int") StatusAccepted = 0;
  @field("int?") OperatorId: number | null = null;
  @field("string") ReferenceOur = "";
  @field("string") ReferenceYour = "";
  @field("string") Instructions = "";
  @field("string") InformationFromTemplate = "";
  @field("string") ProductDescription = "";
  /** What the driver collects from the client. */
  @field("double") CashOnDelivery = 0;
  @field("string") TransFollowFreightDocumentId = "";
  @field("int") LogoId = 0;
  @field("int") LogoSeq = 0;
  /** The numbers of the completion pages in the order in which the driver goes through them. */
  @field("string") Flow = "";
  @field(EoTaskSettings) Settings: EoTaskSettings | null = new EoTaskSettings();
  @field(EoTaskCompletion) Completion = new EoTaskCompletion();
  @field(EoTaskGoods) Goods = new EoTaskGoods();
  @field(EoTaskPackageTransactions) PackageTransactions = new EoTaskPackageTransactions();

  /** The server sends the ids as one text. */
  @field("int[]")
  get DisallowedProblemStateIds(): number[] {
    return this.#disallowedProblemStateIds;
  }

  set DisallowedProblemStateIds(ids: number[] | string) {
    this.#disallowedProblemStateIds = ensureNumberArray(ids);
  }

  /** When the task was last completed, by whomever. An open one that has such a moment was opened again since. */
  get LastEnd(): string {
    return this.Completion.DateTimeEnd;
  }

  set LastEnd(moment: string) {
    this.Completion.DateTimeEnd = moment;
  }

  get IsLoadTask(): boolean {
    return this.TaskTypeId === TaskKind.load;
  }

  get IsUnloadTask(): boolean {
    return this.TaskTypeId === TaskKind.unload;
  }

  get HaveSettingsDefined(): boolean {
    return this.Settings !== null && this.Settings !== undefined;
  }
}
