import { CompanyBasedQVRetryableEntity } from "../../../base/CompanyBasedQVRetryableEntity";
import { persisted } from "../../../base/entityRegistry";
import { isoDateIsValid, isoDateToUnixTimestamp } from "../../../helpers/dates";
import { field } from "../../../helpers/fieldRegistry";
import { change } from "../../../helpers/make";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { EoTaskDetails } from "./EoTaskDetails";
import type { EoTaskGood } from "./EoTaskGood";
import type { EoTaskGoods } from "./EoTaskGoods";
import type { EoTaskPackageTransactions } from "./EoTaskPackageTransactions";
import { EoTaskStorage } from "./EoTaskStorage";
import * as consolidation from "./mayShareStop";
import { type SummedPackageTransaction, SumPackageTransactions } from "./packageSums";
import { QVMsgStorePod } from "./QVMsgStorePod";

/** After so long without a word from the server a start or a completion no longer counts as on its way. */
const pendingFor = 60 * 60_000;

/**
 * One task of the driver: the server's copy (`Details`), the driver's working copy (`Storage`)
 * and how far he has come with it. Stops are made of these very objects.
 */
@persisted
export class EoTask extends CompanyBasedQVRetryableEntity {
  @field() readonly RM_StorePod = new QVMsgStorePod(this);
  @field("bool") IsCompleted = false;
  @field("bool") IsAccepted = false;
  /** The driver took the task on and has not completed it. */
  @field("bool") IsBusy = false;
  @field("bool") IsStarted = false;
  /**
   * The company has a completion that isn't this driver's. Until he finishes the task all the same, or opens it again, it
   * hears nothing of what he does there.
   */
  @field("bool") IsCompletedByOthers = false;
  /** The office withdrew the task, but its last change is still unsent. */
  @field("bool") IsDeleted = false;
  /** The position in the driver's list, from 1. */
  @field("int") OrderSequence = 0;
  @field("int") AcceptCount = 0;
  /** A picture of this visit has gone out, or is about to: the driver needs no other one for a correction. */
  @field("bool") HasPicture = false;
  /** When a start, or that it is taken back, was handed to the server that has not shown it since; 0 for none. */
  @field("int") MomentSendTaskStarted = 0;
  /** The same for a completion. */
  @field("int") MomentSendTaskCompletion = 0;
  @field(EoTaskDetails) Details = new EoTaskDetails();
  @field(EoTaskStorage) readonly Storage = new EoTaskStorage();

  constructor() {
    super([["CompanyId", "OrderSequence", "Id"]]);
  }

  @field("int")
  get TaskId(): number {
    return this.Details.TaskId;
  }

  set TaskId(taskId: number) {
    this.Details.TaskId = taskId;
  }

  get Goods(): EoTaskGoods {
    return this.#shownCopy.Goods;
  }

  get PackageTransactions(): EoTaskPackageTransactions {
    return this.#shownCopy.PackageTransactions;
  }

  get #shownCopy(): EoTaskStorage | EoTaskDetails {
    return this.#driverWorksOnCopy ? this.Storage : this.Details;
  }

  get #driverWorksOnCopy(): boolean {
    return this.IsStarted && !this.IsCompleted && this.Storage.StorageInitState !== "Uninitialized";
  }

  /** What he enters goes to the server only when he completes the task. */
  override get HasUnsentChanges(): boolean {
    return super.HasUnsentChanges || this.Storage.StorageInitState !== "Uninitialized";
  }

  get IsLoadTask(): boolean {
    return this.Details.IsLoadTask;
  }

  get IsUnloadTask(): boolean {
    return this.Details.IsUnloadTask;
  }

  /** Differs between two tasks of a stop as long as one of them lacks a step of the other. */
  get TaskStateString(): string {
    const { DateTimeBegin, DateTimeEnd } = this.Details.Completion;
    return [
      this.IsAccepted && "A",
      this.IsBusy && "B",
      this.IsStarted && "S",
      this.IsCompleted && "C",
      isoDateIsValid(DateTimeBegin) && `B${isoDateToUnixTimestamp(DateTimeBegin)}`,
      isoDateIsValid(DateTimeEnd) && `E${isoDateToUnixTimestamp(DateTimeEnd)}`,
    ]
      .filter(Boolean)
      .join("");
  }

  /** A break or a rest, which never shares a stop. */
  isSimpleTask(): boolean {
    const type = this.Details.TaskTypeIdEx || this.Details.TaskTypeId;
    return type === TaskTypesIdEx.break || type === TaskTypesIdEx.rest;
  }

  isSameTaskType(other: EoTask): boolean {
    return this.Details.TaskTypeId === other.Details.TaskTypeId;
  }

  isSameRide(other: EoTask): boolean {
    return this.Details.RideId === other.Details.RideId;
  }

  hasSameSettings(other: EoTask): boolean {
    return consolidation.hasSameSettings(this, other);
  }

  hasSameRecipient(other: EoTask): boolean {
    return consolidation.hasSameRecipient(this, other);
  }

  canConsolidateWithTask(other: EoTask, fieldList: unknown): boolean {
    return consolidation.canConsolidateWithTask(this, other, fieldList);
  }

  /** Nothing is left to do here, whoever has done it. */
  markCompleted() {
    change<EoTask>(this, { IsAccepted: true, IsBusy: false, IsStarted: false, IsCompleted: true });
  }

  hasSendTaskStartedButNotProcessedYet(): boolean {
    return this.#isPending(this.MomentSendTaskStarted);
  }

  hasSendTaskCompletionButNotProcessedYet(): boolean {
    return this.#isPending(this.MomentSendTaskCompletion);
  }

  /** The server has just received the task: from now on it may take its time to show what is on its way. */
  restartPendingTime() {
    if (this.MomentSendTaskStarted) this.MomentSendTaskStarted = Date.now();
    if (this.MomentSendTaskCompletion) this.MomentSendTaskCompletion = Date.now();
  }

  static SumPackageTransactions(goods: readonly EoTaskGood[]): SummedPackageTransaction[] {
    return SumPackageTransactions(goods);
  }

  getSummedGoodLevelPackageTransactionsByGoodId(goodId: number): SummedPackageTransaction[] {
    const good = this.Goods.findByGoodId(goodId);
    return good ? SumPackageTransactions([good]) : [];
  }

  #isPending(moment: number): boolean {
    // Unsent, it waits for as long as there is no line. It lies ahead when the clock was wrong for a while.
    const isOver = !this.RM_StorePod.IsDirty && Math.abs(Date.now() - moment) > pendingFor;
    return moment !== 0 && !isOver;
  }
}
