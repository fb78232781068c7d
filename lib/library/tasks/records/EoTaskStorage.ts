import { EntityBase } from "../../../base/EntityBase";
import { persisted } from "../../../base/entityRegistry";
import { field } from "../../../helpers/fieldRegistry";
import { EoTaskCompletion } from "./EoTaskCompletion";
import { EoTaskGoods } from "./EoTaskGoods";
import { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";

/**
 * "Uninitialized": nothing was copied yet, so the task shows the server's goods.
 * "SubTask": the driver works on copies of the goods, the packaging and the reference.
 * "FirstTask": as "SubTask", and a completion form lies here that the driver began for a whole stop.
 */
export type StorageInitState = "Uninitialized" | "SubTask" | "FirstTask";

/** The driver's working copy of a task: a new task list from the office can't undo what is in it. */
@persisted
export class EoTaskStorage extends EntityBase {
  @field("string") StorageInitState: StorageInitState = "Uninitialized";
  /** He corrects a completed task. Until he has finished or dropped that, also what he hasn't changed here is his. */
  @field("bool") IsReopened = false;
  /** The task in whose working copy the form lies that counts for this one; 0 while it belongs to no begun stop. */
  @field("int") FormTaskId = 0;
  @field() readonly Completion = new EoTaskCompletion();
  @field("int[]") ScannedGoodIds: number[] = [];
  @field() readonly PackageTransactions = new EoTaskPackageTransactions();
  @field() readonly Goods = new EoTaskGoods();
  /** "1" once the driver chose to go on although not all goods are scanned. */
  @field("string") IgnoreMissingScans = "";
  /** The ids of those that were signed in the signing app. */
  @field("string[]") SignedFreightDocuments: string[] = [];
  /** One was signed there. An earlier version stored only that, and no ids. */
  @field("bool") ZIZUSigned = false;

  /** When the driver began the task himself. One that the office has put beside his is started too, but has none. */
  get OwnBegin(): string {
    return this.Completion.DateTimeBegin;
  }

  set OwnBegin(moment: string) {
    this.Completion.DateTimeBegin = moment;
  }
}
