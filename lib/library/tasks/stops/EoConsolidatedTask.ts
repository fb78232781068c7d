import { EntityBase } from "../../../base/EntityBase";
import { setTimestampIf0OrSmallerToIsoDate } from "../../../helpers/dates";
import { field } from "../../../helpers/fieldRegistry";
import { change } from "../../../helpers/make";
import { isBegun, isFormTask, referenceOf } from "../entries/workingCopy";
import { EoTask } from "../records/EoTask";
import type { FormField } from "../records/EoTaskCompletion";
import type { EoTaskGood } from "../records/EoTaskGood";
import type { EoTaskStorage } from "../records/EoTaskStorage";
import { sumByPacking, sumByPackingAndContents } from "./colliSummary";
import { EoColliSummary } from "./EoColliSummary";

const windowBounds = [
  ["RequestedFromUnixTimestampUTC", "Requested", "DateTimeBegin"],
  ["RequestedUntilUnixTimestampUTC", "Requested", "DateTimeEnd"],
  ["PlannedFromUnixTimestampUTC", "Planned", "DateTimeBegin"],
  ["PlannedUntilUnixTimestampUTC", "Planned", "DateTimeEnd"],
] as const;

/**
 * A stop: tasks that follow each other in the driver's list and that he handles as one. It holds the list's own
 * tasks, so what is done to the stop is done to them. It lives until the list changes and is never stored or sent.
 */
export class EoConsolidatedTask extends EntityBase {
  #colliSummary: EoColliSummary[] | undefined = [];

  /** Of the first task. Find a stop by the id of any of its tasks: another one may come to stand first. */
  @field() TaskId = 0;
  @field() RideId = 0;
  @field() TaskTypeId = 0;
  @field("int?") TaskTypeIdEx: number | null = null;
  @field() HavePackaging = false;
  /** The earliest of all tasks, also for the ends; 0 for none. */
  @field() RequestedFromUnixTimestampUTC = 0;
  @field() RequestedUntilUnixTimestampUTC = 0;
  @field() PlannedFromUnixTimestampUTC = 0;
  @field() PlannedUntilUnixTimestampUTC = 0;
  @field(EoTask) Tasks: EoTask[] = [];

  static new(firstTask: EoTask): EoConsolidatedTask {
    const stop = new EoConsolidatedTask();
    const { TaskId, Details } = firstTask;
    const { RideId, TaskTypeId, TaskTypeIdEx } = Details;
    change(stop, { TaskId, RideId, TaskTypeId, TaskTypeIdEx });
    stop.addTask(firstTask);
    return stop;
  }

  // How far the stop is, its orders know: the first one speaks for all.

  @field()
  get IsAccepted(): boolean {
    return this.#first?.IsAccepted === true;
  }

  set IsAccepted(isAccepted: boolean) {
    for (const task of this.Tasks) task.IsAccepted = isAccepted;
  }

  @field()
  get IsBusy(): boolean {
    return this.#first?.IsBusy === true;
  }

  set IsBusy(isBusy: boolean) {
    for (const task of this.Tasks) task.IsBusy = isBusy;
  }

  @field()
  get IsStarted(): boolean {
    return this.IsAccepted && this.#first?.IsStarted === true;
  }

  set IsStarted(isStarted: boolean) {
    for (const task of this.Tasks) task.IsStarted = isStarted;
  }

  @field()
  get IsCompleted(): boolean {
    return this.#first?.IsCompleted === true;
  }

  set IsCompleted(isCompleted: boolean) {
    for (const task of this.Tasks) task.IsCompleted = isCompleted;
  }

  /** The driver works there, also where the first order is done and the stops are still to be made again. */
  get GoesOn(): boolean {
    return this.Tasks.some((task) => task.IsStarted);
  }

  /** Also after its start was taken back. */
  get HasBeenStarted(): boolean {
    return this.Tasks.some(isBegun);
  }

  /** The goods' parts by packing, summed up when they are first asked for: few stops are opened between two changes. */
  @field(EoColliSummary)
  get ColliSummary(): EoColliSummary[] {
    this.#colliSummary ??= sumByPacking(this.Goods);
    return this.#colliSummary;
  }

  set ColliSummary(rows: EoColliSummary[]) {
    this.#colliSummary = rows;
  }

  addTask(task: EoTask) {
    this.Tasks.push(task);
    this.HavePackaging ||= task.Details.PackageTransactions.Items.length > 0;
    for (const [bound, window, end] of windowBounds) {
      this[bound] = setTimestampIf0OrSmallerToIsoDate(task.Details[window][end], this[bound]);
    }
  }

  get FirstTask(): EoTask {
    return this.#first as EoTask;
  }

  /** A stop has tasks; only while it is being made it has none. */
  get #first(): EoTask | undefined {
    return this.Tasks[0];
  }

  get TaskCount(): number {
    return this.Tasks.length;
  }

  /** In its working copy lies the form of the stop: the first one, unless the office has put another in front. */
  get FormTask(): EoTask {
    return this.Tasks.find(isFormTask) ?? this.FirstTask;
  }

  /** Holds the completion form of the whole stop. */
  get Storage(): EoTaskStorage {
    return this.FormTask.Storage;
  }

  /**
   * The driver writes this on the form. A reference is also that of the other orders that have had the same one until now,
   * mostly none. Answers the tasks that have it now.
   */
  fillIn(name: FormField, text: string): EoTask[] {
    const { FormTask } = this;
    const [theirs, his] = [FormTask.Details.ReferenceOur, referenceOf(FormTask)];
    const sharesIt = (task: EoTask) => task.Details.ReferenceOur === theirs && referenceOf(task) === his;
    const tasks = name === "ReferenceOur" ? this.Tasks.filter(sharesIt) : [FormTask];
    for (const { Storage } of tasks) Storage.Completion[name] = text;
    return tasks;
  }

  get Goods(): EoTaskGood[] {
    return this.Tasks.flatMap((task) => task.Goods.Items);
  }

  get DisallowedProblemStateIds(): number[] {
    return [...new Set(this.Tasks.flatMap((task) => task.Details.DisallowedProblemStateIds ?? []))];
  }

  get OrderProductIds(): number[] {
    return [...new Set(this.Tasks.map((task) => task.Details.OrderProductId))];
  }

  containsTaskById(taskId: number): boolean {
    return this.Tasks.some((task) => task.TaskId === taskId);
  }

  subTaskByTaskId(taskId: number): EoTask | null {
    return this.Tasks.find((task) => task.TaskId === taskId) ?? null;
  }

  containsPackingInColliSummary(packing: string): boolean {
    return this.getColliSummaryByPacking(packing) !== null;
  }

  getColliSummaryByPacking(packing: string): EoColliSummary | null {
    return this.ColliSummary.find((row) => row.Packing === packing) ?? null;
  }

  recalculateColliSummary() {
    this.#colliSummary = undefined;
  }

  /** Goods without a packing are named by that text; whoever shows them gives that of the driver's language. */
  getSmartColliSummary(unknownPacking?: string): EoColliSummary[] {
    return sumByPackingAndContents(this.Goods, unknownPacking);
  }

  totalNumberOfGoods(): number {
    return this.Goods.length;
  }

  /** Whether the driver has scanned the good here, with whatever result. */
  hasScanned(goodId: number): boolean {
    return this.Tasks.some((task) => task.Storage.ScannedGoodIds.includes(goodId));
  }

  /** The goods that have one of these scan results; without any given, those that were scanned. */
  goodsWithTraceType(...traceTypes: readonly { readonly TraceTypeId: number }[]): EoTaskGood[] {
    if (!traceTypes.length) return this.Goods.filter(({ GoodId }) => this.hasScanned(GoodId));
    const ids = traceTypes.map((type) => type.TraceTypeId);
    const isScanned = ({ TraceTypeId, TracePercentage }: EoTaskGood) =>
      TracePercentage === 100 || ids.includes(TraceTypeId as number);
    return this.Goods.filter(isScanned);
  }

  numberOfGoodsWithTraceType(...traceTypes: readonly { readonly TraceTypeId: number }[]): number {
    return this.goodsWithTraceType(...traceTypes).length;
  }

  /** A break or a rest. */
  isSimpleTask(): boolean {
    return this.FirstTask.isSimpleTask();
  }

  /** The app made its tasks itself; the server doesn't know them. */
  isFakeTask(): boolean {
    return this.FirstTask.TaskId < 0;
  }

  /** Stores all tasks as they are now. What finds no room is stored later, so none may wait for another. */
  async persist(delayed = true): Promise<void> {
    this.recalculateColliSummary();
    await Promise.all(this.Tasks.map((task) => task.persist(delayed)));
  }
}
