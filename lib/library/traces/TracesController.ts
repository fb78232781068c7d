import type { IDelegate } from "../../base/events";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import type { QuorvaRetryableMsgDefinitionBase } from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { markDirty } from "../../base/sendQueue/messages";
import { mayStore } from "../../base/sessionRows";
import { orLater } from "../../base/UnstoredRecords";
import { currentISODate } from "../../helpers/dates";
import { change } from "../../helpers/make";
import type { HasLocation } from "../location/HasLocation";
import { toRecentEoQVPosition } from "../location/positionRecords";
import { EoQVResponseCheckBarcodeExist } from "../lookupTables/EoQVResponseCheckBarcodeExist";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { HasUsers } from "../session/user/HasUsers";
import type { HasTasks } from "../tasks/HasTasks";
import type { EoTask } from "../tasks/records/EoTask";
import type { EoTaskDetails } from "../tasks/records/EoTaskDetails";
import type { EoTaskGood } from "../tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { HasStops } from "../tasks/stops/HasStops";
import { Barcode, isBarcode } from "./Barcode";
import { EoTrace } from "./EoTrace";
import { EoTracesState } from "./EoTracesState";
import { OnTraceAddedEvent } from "./EventTypes";
import { QVMsgSendTrace } from "./QVMsgSendTrace";
import { isDuplicate, withoutOldScans } from "./recentScans";
import { type ScannedBarcode, ScannedBarcodeResult } from "./ScannedBarcodeResult";
import {
  type FoundGood,
  findGood,
  markGood,
  markGoods,
  newGood,
  rememberScan,
  scannedGoodOf,
  taskIdsOf,
} from "./scannedGoods";
import type { TraceTypeSwitches } from "./traceTypesPerTask";
import * as traceTypes from "./traceTypesPerTask";

type TracesSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasQuorva &
  HasUsers &
  Pick<HasTables, "Packing" | "TraceTypes"> & {
    readonly OnApplicationPause: IDelegate;
    readonly OnStopRequested: IDelegate;
    readonly FeatureFlags: FeatureFlags;
    readonly Location: Pick<HasLocation["Location"], "LastPosition">;
    readonly Tasks: Pick<HasTasks["Tasks"], "byTaskId" | "Items">;
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "Current">;
  };

/** So that scans in quick succession store the marks on their goods together. */
const storeMarkedMs = 300;

interface AddedGood {
  newGood: EoTaskGood;
  subTask: EoTask;
}

/** What the driver scanned, and which result he gave it. */
interface Scan {
  readonly barcode: string | null | undefined;
  readonly taskId?: number | null;
  readonly goodId?: number | null;
  readonly traceTypeId?: number | null;
  readonly taskIdsConsolidated?: readonly number[] | null;
}

/** Turns the driver's scans of goods into traces, marks the goods with the results and sends the traces. */
export class TracesController extends SessionMultipleCompanyBasedQVRetryable<EoTrace, EoTracesState> {
  declare readonly Session: TracesSession;

  readonly OnTraceAdded = new OnTraceAddedEvent(this, this);
  #prepared: EoTrace | undefined;
  /** Tasks whose goods show a scan that their stored copies lack. */
  readonly #marked = new Set<EoTask>();

  constructor(session: TracesSession) {
    super(EoTracesState, session, EoTrace);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { OnSessionDataLoaded, OnApplicationPause, OnStopRequested } = this.Session;
    this.OnItemSend.subscribeToEvent(this, this.#onItemSend);
    OnSessionDataLoaded.subscribeToEvent(this, () => this.#takeUpLastScans());
    OnApplicationPause.subscribeToEvent(this, () => this.#settlePreparedScan("OnApplicationPause"));
    // Whoever logs off has made up his mind about his last scan, and the logoff waits for what is to be sent.
    OnStopRequested.subscribeToEvent(this, () => this.#settlePreparedScan("OnStopRequested"));
  }

  override loadSessionData(): Promise<void> {
    return super.loadSessionData(undefined, [["Moment", "ASC"]]);
  }

  /** Only what waits to be sent is stored, each scan by itself: the list also remembers others for a moment. */
  override async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    const unstored = this.Items.filter((trace) => trace.RM_SendTrace.IsDirty && !trace.IsPersisted);
    await Promise.all(unstored.map((trace) => this.storeItems([trace])));
  }

  /** The row of the last scan lies among the others, but it isn't to be sent yet. */
  override replaceCollection(traces: EoTrace[]): EoTrace[] {
    const prepared = this.#prepared?.InternalUniqueId;
    return super.replaceCollection(traces.filter((trace) => trace.InternalUniqueId !== prepared));
  }

  /** Not every logoff is requested. */
  override async stop(): Promise<void> {
    await orLater(this.#settlePreparedScan("at the logoff"));
    await super.stop();
  }

  override async clearSession(): Promise<void> {
    // A scan made during the logoff is on the device, and must not become one of the next driver.
    this.#prepared = undefined;
    this.#marked.clear();
    await super.clearSession();
  }

  get HaveTraces(): boolean {
    return this.Items.length > 0;
  }

  // The last scan on the goods page, as long as the driver can still change its result. Its trace is on the device like
  // every other, but enters the queue only when the result is settled.

  getPreparedScanInfo(): ScannedBarcodeResult | null {
    return this.PersistedState.PreparedScanInfo;
  }

  /** Takes the place of the one before. Settles when the device has it. */
  async setNewPreparedScanInfo(scan: ScannedBarcode): Promise<void> {
    const hasResult = scan.TraceTypeId > 0;
    // What will never be sent can't take the place of what has to be.
    const settled = hasResult ? undefined : this.processPreparedScanInfo();
    this.PersistedState.PreparedScanInfo = new ScannedBarcodeResult(scan);
    if (hasResult) this.#prepare(scan);
    await Promise.all([settled, this.persistWithState(...(this.#prepared ? [this.#prepared] : []))]);
  }

  /** In the same row, so that of two results for a good only the last is ever sent. */
  #prepare({ BarcodeScanned, SubTaskId, GoodId, TraceTypeId, TaskIdsConsolidated }: ScannedBarcode) {
    const ids = { TaskId: SubTaskId || undefined, TaskIdsConsolidated: [...(TaskIdsConsolidated ?? [])] };
    const scan = { ...ids, GoodId, TraceTypeId, BarcodeScanned, Moment: currentISODate() };
    this.#prepared = this.#fill(this.#prepared ?? new EoTrace(), scan);
    markDirty(this.#prepared.RM_SendTrace, Date.now());
  }

  /** Puts the scan into the queue. It counts also when the driver has left the stop by now. */
  async processPreparedScanInfo(): Promise<void> {
    const trace = this.#prepared;
    if (!trace) return;
    this.#logScan(trace.BarcodeScanned);
    this.#prepared = undefined;
    this.PersistedState.PreparedScanInfo = null;
    // The queue counts what becomes dirty while it is there.
    trace.RM_SendTrace.IsDirty = false;
    for (const task of this.#remember(trace, true)) this.#marked.add(task);
    // A task with hundreds of goods takes a while to store: it must not keep the next scan waiting.
    this.execOnceWithinInSession("StoreMarked", storeMarkedMs, () => this.inBackground(this.#storeMarked()));
    await this.#take(trace);
  }

  async #storeMarked(): Promise<void> {
    const tasks = [...this.#marked];
    this.#marked.clear();
    await Promise.all(tasks.map((task) => task.persist()));
  }

  async #settlePreparedScan(occasion: string): Promise<void> {
    const line = `Calling processPreparedScanInfo() ${occasion} to store and send last scanned barcode.`;
    this.debugLogText("FlowLogic", LogLevel.Normal, line);
    await Promise.all([this.processPreparedScanInfo(), this.#storeMarked()]);
  }

  /** The app may have ended between a scan and the mark on its good: such goods get their mark now. */
  async #takeUpLastScans(): Promise<void> {
    if (this.#prepared) return this.#settlePreparedScan("OnSessionDataLoaded");
    this.PersistedState.PreparedScanInfo = null;
    const unsent = this.Items.filter((trace) => trace.RM_SendTrace.IsDirty && trace.TraceTypeId);
    for (const trace of new Map(unsent.map((one) => [one.GoodId, one])).values()) {
      const task = this.#taskOf(trace);
      const good = task && scannedGoodOf(task, trace.GoodId);
      if (!good || good.TraceTypeId === trace.TraceTypeId) continue;
      for (const task of this.#remember(trace, true)) this.#marked.add(task);
      this.OnTraceAdded.triggerEvent(trace.clone());
    }
    await this.#storeMarked();
  }

  // Scans

  findGoodForScannedBarcode(code: Barcode | string): FoundGood | Record<string, never> {
    const barcode = isBarcode(code) ? code : new Barcode(code);
    const { Current } = this.Session.ConsolidatedTasks;
    return barcode.isValid && Current
      ? findGood(Current, barcode, this.traceTypesOfScanned(Current.FirstTask))
      : {};
  }

  /** Asks the server. */
  async lookupBarcode(barcode: string, setCancelCallback?: (cancel: () => void) => void) {
    const answer = await this.Session.Quorva.sendRequest(
      "RequestCheckBarcodeExist",
      EoQVResponseCheckBarcodeExist,
      true,
      ["Barcode"],
      [barcode],
      false,
      setCancelCallback,
    );
    return { Found: answer?.Found ?? false, GoodId: answer?.GoodId ?? 0 };
  }

  /** Settles when the device has stored the scan. */
  async addScannedBarcodeWithoutTask(barcode: string, goodId?: number | null, traceTypeId?: number | null) {
    await this.#add({ barcode, goodId, traceTypeId }, true);
  }

  /** Settles when the device has stored the scan: not before may the driver hear that it counts. */
  async addScannedBarcode(
    barcode: string | null | undefined,
    taskId?: number | null,
    goodId?: number | null,
    traceTypeId?: number | null,
    taskIdsConsolidated?: readonly number[] | null,
    skipCurrentTaskCheck = false,
  ): Promise<void> {
    await this.#add({ barcode, taskId, goodId, traceTypeId, taskIdsConsolidated }, skipCurrentTaskCheck);
  }

  /** A scan without a result counts once; one with a result is always sent, since the driver chose it. */
  #add(scan: Scan, skipCurrentTaskCheck = false): Promise<unknown> {
    const { barcode, taskId, goodId, traceTypeId, taskIdsConsolidated } = scan;
    const text = barcode?.trim() ?? "";
    if (!this.Session.Started) throw new KVOError("No user-session active");
    this.#logScan(text);
    if (!skipCurrentTaskCheck && !this.Session.ConsolidatedTasks.Current?.IsStarted) {
      throw new KVOError("No current task or task not started");
    }
    const isScanned =
      goodId && goodId > 0 && this.#taskOf({ TaskId: taskId })?.Storage.ScannedGoodIds.includes(goodId);
    const counts = traceTypeId || !(isScanned || isDuplicate(this.Items, text));
    const trace = this.#fill(new EoTrace(), {
      TaskId: taskId || undefined,
      GoodId: goodId ?? -1,
      TraceTypeId: traceTypeId || null,
      BarcodeScanned: text,
      TaskIdsConsolidated: [...(taskIdsConsolidated ?? [])],
    });
    const marked = goodId ? this.#remember(trace, Boolean(counts)) : [];
    const stores = marked.map((task) => task.persist());
    return Promise.all([...stores, this.#take(trace, Boolean(counts))]);
  }

  #logScan(barcode: string) {
    this.log(`Adding scanned barcode: ${barcode}`);
  }

  /** Everybody hears of the scan at once; the answer is that of the store. */
  async #take(trace: EoTrace, counts = true): Promise<void> {
    this.replaceCollection([...withoutOldScans(this.Items), trace]);
    const stored = counts && this.flagDirtyAndScheduleSending(trace.RM_SendTrace, true);
    this.OnTraceAdded.triggerEvent(trace.clone());
    await stored;
  }

  #fill(trace: EoTrace, scan: Partial<EoTrace>): EoTrace {
    const { CompanySettings, Location, User } = this.Session;
    return change(trace, {
      ...scan,
      CompanyId: CompanySettings.Item.Id,
      UserId: User.Item.Id,
      OperatorId: User.CurrentUserOperatorId,
      Position: toRecentEoQVPosition(Location.LastPosition),
    });
  }

  /** Shows the result on the good wherever the stop has it, and that the task has scanned it. Answers what has changed. */
  #remember(trace: EoTrace, counts: boolean): EoTask[] {
    const { GoodId, TraceTypeId } = trace;
    const type = counts ? this.#traceType(TraceTypeId) : undefined;
    const changed = new Set(type ? markGoods(this.#tasksOf(trace), GoodId, type) : []);
    const task = this.#taskOf(trace);
    if (task && rememberScan(task, GoodId)) changed.add(task);
    return [...changed];
  }

  /** None for one that the app has made itself. */
  #taskOf({ TaskId }: Pick<EoTrace, "TaskId">): EoTask | undefined {
    return TaskId && TaskId > 0 ? this.Session.Tasks.byTaskId(TaskId) : undefined;
  }

  /** Those of the stop where the good was scanned: the driver may have left it since. */
  #tasksOf({ TaskIdsConsolidated }: EoTrace): readonly EoTask[] {
    const { ConsolidatedTasks, Tasks } = this.Session;
    const listed = TaskIdsConsolidated.flatMap((id) => Tasks.byTaskId(id) ?? []);
    return listed.length ? listed : (ConsolidatedTasks.Current?.Tasks ?? []);
  }

  // Goods that the office doesn't know

  addReturnColli(barcodeScanned: string, taskId?: number | null): Promise<AddedGood> {
    return this.addColli(barcodeScanned, this.Session.CompanySettings.Item.TraceTypeIdReturns, taskId);
  }

  async addExtraColli(barcodeScanned: string, taskId?: number | null): Promise<AddedGood> {
    const { FirstTask } = this.#currentStop();
    return this.addColli(barcodeScanned, this.giveTraceTypeIdUnknownForTask(FirstTask), taskId);
  }

  /** Answers when the device has stored the good. Unless another task of the stop is named, the first gets it. */
  async addColli(barcodeScanned: string, traceTypeId: number, taskId?: number | null): Promise<AddedGood> {
    const { CompanySettings, Packing, Tasks } = this.Session;
    const stop = this.#currentStop();
    const subTask = (taskId && stop.subTaskByTaskId(taskId)) || stop.FirstTask;
    const packing = Packing.lookupPackagingForName(CompanySettings.Item.DefaultPackageId || Number.NaN);
    const good = newGood(barcodeScanned, packing?.Name ?? "", subTask, Tasks.Items);
    const type = this.#traceType(traceTypeId);
    if (type) markGood(good, type);
    const scan = {
      barcode: barcodeScanned,
      taskId,
      goodId: good.GoodId,
      taskIdsConsolidated: taskIdsOf(stop),
    };
    const scanned = type && this.#add({ ...scan, traceTypeId: type.TraceTypeId });
    subTask.Goods.Items.push(good);
    rememberScan(subTask, good.GoodId);
    await Promise.all([scanned, subTask.persist()]);
    return { newGood: good, subTask };
  }

  #currentStop(): EoConsolidatedTask {
    const { Current } = this.Session.ConsolidatedTasks;
    if (!Current) throw new KVOError("No current task or task not started");
    return Current;
  }

  #traceType(id: number | null | undefined): EoTraceType | undefined {
    return this.Session.TraceTypes.Items.find((type) => type.TraceTypeId === id);
  }

  // Which results a scan can have

  get #traceTypeRules(): traceTypes.TraceTypeRules {
    const { CompanySettings, FeatureFlags, TraceTypes } = this.Session;
    return {
      settings: CompanySettings.Item,
      extended: FeatureFlags.extendedTraceTypesPerTaskType,
      types: TraceTypes.Items,
    };
  }

  giveTraceTypeIdUnknownForTask(task: EoTask): number {
    return traceTypes.giveTraceTypeIdUnknownForTask(this.#traceTypeRules, task);
  }

  giveDefaultTraceTypeIdForTask(task: EoTask): number {
    return traceTypes.giveDefaultTraceTypeIdForTask(this.#traceTypeRules, task);
  }

  validateExtendedTraceTypesPerTaskType(taskTypeIdEx: number | null | undefined): boolean {
    return traceTypes.validateExtendedTraceTypesPerTaskType(this.#traceTypeRules, taskTypeIdEx);
  }

  giveExtendedTraceTypesPerTaskType(details: EoTaskDetails, ...switches: TraceTypeSwitches): number[] | null {
    return traceTypes.giveExtendedTraceTypesPerTaskType(this.#traceTypeRules, details, ...switches);
  }

  giveTraceTypeIdsForTask(details: EoTaskDetails, ...switches: TraceTypeSwitches): number[] {
    return traceTypes.giveTraceTypeIdsForTask(this.#traceTypeRules, details, ...switches);
  }

  traceTypesOfScanned(task: EoTask): EoTraceType[] {
    return traceTypes.traceTypesOfScanned(this.#traceTypeRules, task);
  }

  giveTraceTypesForTask(details: EoTaskDetails, ...switches: TraceTypeSwitches): EoTraceType[] {
    return traceTypes.giveTraceTypesForTask(this.#traceTypeRules, details, ...switches);
  }

  /** The queue has forgotten what it delivered, but the same scan may come again in a moment. */
  readonly #onItemSend = (message: QuorvaRetryableMsgDefinitionBase) => {
    if (!(message instanceof QVMsgSendTrace) || this.Items.includes(message.Item)) return;
    this.replaceCollection([...this.Items, message.Item]);
  };
}
