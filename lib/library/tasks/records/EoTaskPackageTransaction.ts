import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";

/** Packaging units of one kind that change hands. */
@persisted
export class EoTaskPackageTransaction extends EntityBase {
  /** Units that the driver picks up. */
  @field("int") TransferIn = 0;
  /** Units that the driver delivers. */
  @field("int") TransferOut = 0;
  @field("int") PackingId = 0;
  /** The good whose packaging it is; 0 where it belongs to the task as a whole. */
  @field("int") GoodId = 0;

  static new(fields: Partial<EoTaskPackageTransaction>): EoTaskPackageTransaction {
    return make(EoTaskPackageTransaction, fields);
  }
}
