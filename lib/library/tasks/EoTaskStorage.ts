import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { field } from "../../helpers/fieldRegistry";
import { EoTaskCompletion } from "./EoTaskCompletion";
import { EoTaskGoods } from "./EoTaskGoods";
import { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";

/**
 * "Uninitialized": nothing was copied yet, so the task shows the server's goods.
 * "SubTask": the driver works on copies of the goods and the packaging.
 * "FirstTask": as "SubTask", and the completion form of the whole stop lives here.
 */
export type StorageInitState = "Uninitialized" | "SubTask" | "FirstTask";

/** The driver's working copy of a task: a new task list from the office can't undo what is in it. */
@persisted
export class EoTaskStorage extends EntityBase {
  @field("string") StorageInitState: StorageInitState = "Uninitialized";
  @field() readonly Completion = new EoTaskCompletion();
  @field("int[]") ScannedGoodIds: number[] = [];
  @field() readonly PackageTransactions = new EoTaskPackageTransactions();
  @field() readonly Goods = new EoTaskGoods();
  /** "1" once the driver chose to go on although not all goods are scanned. */
  @field("string") IgnoreMissingScans = "";
  /** The freight document was signed in the signing app. */
  @field("bool") ZIZUSigned = false;
}
