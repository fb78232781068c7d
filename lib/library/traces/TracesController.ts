import type { IDelegate } from "../../base/events";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import type { QuorvaRetryableMsgDefinitionBase } from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { mayStore } from "../../base/sessionRows";
import type { HasLocation } from "../location/HasLocation";
import { toRecentEoQVPosition } from "../location/positionRecords";
import { EoQVResponseCheckBarcodeExist } from "../lookupTables/EoQVResponseCheckBarcodeExist";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import type { FeatureFlags } from "../session/featureFlagDefaults";
import type { HasUsers } from "../session/user/HasUsers";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { EoTask } from "../tasks/EoTask";
import type { EoTaskDetails } from "../tasks/EoTaskDetails";
import type { EoTaskGood } from "../tasks/EoTaskGood";
import type { HasStops } from "../tasks/HasStops";
import type { HasTasks } from "../tasks/HasTasks";
import { Barcode, isBarcode } from "./Barcode";
import { EoTrace } from "./EoTrace";
import { EoTracesState } from "./EoTracesState";
import { OnTraceAddedEvent } from "./EventTypes";
import { QVMsgSendTrace } from "./QVMsgSendTrace";
import { isDuplicate, withoutOldScans } from "./recentScans";
import { type ScannedBarcode, ScannedBarcodeResult } from "./ScannedBarcodeResult";
import { type FoundGood, findGood, markGood, markGoods, newGood, taskIdsOf } from "./scannedGoods";
import type { TraceTypeSwitches } from "./traceTypesPerTask";
import * as traceTypes from "./traceTypesPerTask";

type TracesSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasQuorva &
  HasUsers &
  Pick<HasTables, "Packing" | "TraceTypes"> & {
    readonly OnApplicationPause: IDelegate;
    readonly FeatureFlags: FeatureFlags;
    readonly Location: Pick<HasLocation["Location"], "LastPosition">;
    readonly Tasks: Pick<HasTasks["Tasks"], "byTaskId">;
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "Current">;
  };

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

  constructor(session: TracesSession) {
    super(EoTracesState, session, EoTrace);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { OnSessionDataLoaded, OnApplicationPause } = this.Session;
    this.OnItemSend.subscribeToEvent(this, this.#onItemSend);
    OnSessionDataLoaded.subscribeToEvent(this, () => this.#sendPreparedScan("OnSessionDataLoaded"));
    OnApplicationPause.subscribeToEvent(this, () => this.#sendPreparedScan("OnApplicationPause"));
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

  get HaveTraces(): boolean {
    return this.Items.length > 0;
  }

  // The last scan on the goods page, as long as the driver can still change its result

  getPreparedScanInfo(): ScannedBarcodeResult | null {
    return this.PersistedState.PreparedScanInfo;
  }

  /** Settles when the device has it. */
  setNewPreparedScanInfo(scan: ScannedBarcode): Promise<void> {
    this.PersistedState.PreparedScanInfo = new ScannedBarcodeResult(scan);
    return this.persistState();
  }

  /** Settles when the device has stored the scan. */
  async processPreparedScanInfo(): Promise<void> {
    const scan = this.getPreparedScanInfo();
    if (!scan || scan.TraceTypeId <= 0) return;
    const { BarcodeScanned, SubTaskId, GoodId, TraceTypeId, TaskIdsConsolidated } = scan;
    const stored = this.#add({
      barcode: BarcodeScanned,
      taskId: SubTaskId,
      goodId: GoodId,
      traceTypeId: TraceTypeId,
      taskIdsConsolidated: TaskIdsConsolidated,
    });
    this.PersistedState.PreparedScanInfo = null;
    // In this order, so that a restart in between doesn't lose the scan.
    await stored;
    await this.persistState();
  }

  #sendPreparedScan(occasion: string) {
    const line = `Calling processPreparedScanInfo() ${occasion} to store and send last scanned barcode.`;
    this.debugLogText("FlowLogic", LogLevel.Normal, line);
    return this.processPreparedScanInfo();
  }

  // Scans

  findGoodForScannedBarcode(code: Barcode | string): FoundGood | Record<string, never> {
    const barcode = isBarcode(code) ? code : new Barcode(code);
    const { Current } = this.Session.ConsolidatedTasks;
    return barcode.isValid && Current ? findGood(Current, barcode) : {};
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

  /**
   * Everybody sees the scan at once; the answer is that of the store. A scan without a result counts once; one with a
   * result is always sent, since the driver chose it.
   */
  #add(scan: Scan, skipCurrentTaskCheck = false): Promise<unknown> {
    const { barcode, taskId, goodId, traceTypeId, taskIdsConsolidated } = scan;
    const text = barcode?.trim() ?? "";
    if (!this.Session.Started) throw new KVOError("No user-session active");
    this.log(`Adding scanned barcode: ${text}`);
    if (!skipCurrentTaskCheck && !this.Session.ConsolidatedTasks.Current?.IsStarted) {
      throw new KVOError("No current task or task not started");
    }
    const task = taskId && taskId > 0 ? this.Session.Tasks.byTaskId(taskId) : undefined;
    const isScanned = goodId && goodId > 0 && task?.Storage.ScannedGoodIds.includes(goodId);
    const counts = traceTypeId || !(isScanned || isDuplicate(this.Items, text));

    const trace = this.#newTrace({
      TaskId: taskId || undefined,
      GoodId: goodId ?? -1,
      TraceTypeId: traceTypeId || null,
      BarcodeScanned: text,
      TaskIdsConsolidated: [...(taskIdsConsolidated ?? [])],
    });
    this.replaceCollection([...withoutOldScans(this.Items), trace]);
    const changed = goodId
      ? this.#remember(goodId, task, counts ? this.#traceType(traceTypeId) : undefined)
      : [];
    const stores = changed.map((changedTask) => changedTask.persist());
    if (counts) stores.push(this.#send(trace));
    this.OnTraceAdded.triggerEvent(trace.clone());
    return Promise.all(stores);
  }

  #newTrace(scan: Partial<EoTrace>): EoTrace {
    const { CompanySettings, User } = this.Session;
    return Object.assign(new EoTrace(), scan, {
      CompanyId: CompanySettings.Item.Id,
      UserId: User.Item.Id,
      OperatorId: User.CurrentUserOperatorId,
    });
  }

  #send(trace: EoTrace): Promise<void> {
    trace.Position = toRecentEoQVPosition(this.Session.Location.LastPosition);
    return this.flagDirtyAndScheduleSending(trace.RM_SendTrace, true);
  }

  /** Shows the result on the good wherever the stop has it, and that the task has scanned it. Answers what has changed. */
  #remember(goodId: number, task: EoTask | undefined, type: EoTraceType | undefined): EoTask[] {
    const stop = this.Session.ConsolidatedTasks.Current;
    const changed = new Set(stop && type ? markGoods(stop, goodId, type) : []);
    const scannedIds = task?.Storage.ScannedGoodIds;
    if (task && !scannedIds?.includes(goodId)) {
      scannedIds?.push(goodId);
      changed.add(task);
    }
    return [...changed];
  }

  // Goods that the office doesn't know

  addReturnColli(barcodeScanned: string, taskId?: number | null): Promise<AddedGood> {
    return this.addColli(barcodeScanned, this.Session.CompanySettings.Item.TraceTypeIdReturns, taskId);
  }

  async addExtraColli(barcodeScanned: string, taskId?: number | null): Promise<AddedGood> {
    const { FirstTask } = this.#currentStop();
    return this.addColli(barcodeScanned, this.giveTraceTypeIdUnknownForTask(FirstTask), taskId);
  }

  /** Answers when the device has stored it. Without a task, or with one of another stop, the first task gets the good. */
  async addColli(barcodeScanned: string, traceTypeId: number, taskId?: number | null): Promise<AddedGood> {
    const { CompanySettings, Packing } = this.Session;
    const stop = this.#currentStop();
    const subTask = (taskId && stop.subTaskByTaskId(taskId)) || stop.FirstTask;
    const packing = Packing.lookupPackagingForName(CompanySettings.Item.DefaultPackageId || Number.NaN);
    const good = newGood(barcodeScanned, packing?.Name ?? "", subTask, stop);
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

  giveTraceTypesForTask(details: EoTaskDetails, ...switches: TraceTypeSwitches): EoTraceType[] {
    return traceTypes.giveTraceTypesForTask(this.#traceTypeRules, details, ...switches);
  }

  /** The queue has forgotten what it delivered, but the same scan may come again in a moment. */
  readonly #onItemSend = (message: QuorvaRetryableMsgDefinitionBase) => {
    if (!(message instanceof QVMsgSendTrace) || this.Items.includes(message.Item)) return;
    this.replaceCollection([...this.Items, message.Item]);
  };
}
