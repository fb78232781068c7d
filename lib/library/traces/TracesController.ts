import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import type { QuorvaRetryableMsgDefinitionBase } from "../../base/QuorvaRetryableMsgDefinitionBase";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { mayStore } from "../../base/sessionRows";
import { unixTimestampToISODate } from "../../helpers/dates";
import { platformIDCode } from "../../helpers/platform";
import { EoQVPosition } from "../location/EoQVPosition";
import { EoQVResponseCheckBarcodeExist } from "../lookupTables/EoQVResponseCheckBarcodeExist";
import type { EoTraceType } from "../lookupTables/EoTraceType";
import type { EoConsolidatedTask } from "../tasks/EoConsolidatedTask";
import type { EoTask } from "../tasks/EoTask";
import type { EoTaskDetails } from "../tasks/EoTaskDetails";
import { Barcode, isBarcode } from "./Barcode";
import { EoTrace } from "./EoTrace";
import { EoTracesState } from "./EoTracesState";
import { OnTraceAddedEvent } from "./EventTypes";
import { QVMsgSendTrace } from "./QVMsgSendTrace";
import { isDuplicate, withoutOldScans } from "./recentScans";
import { type ScannedBarcode, ScannedBarcodeResult } from "./ScannedBarcodeResult";
import { type FoundGood, findGood, markGood, markGoods, newGood, taskIdsOf } from "./scannedGoods";
import type { TracesSession } from "./TracesSession";
import type { TraceTypeSwitches } from "./traceTypesPerTask";
import * as traceTypes from "./traceTypesPerTask";

const longestPositionAge = 120_000;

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

  setNewPreparedScanInfo(scan: ScannedBarcode) {
    this.PersistedState.PreparedScanInfo = new ScannedBarcodeResult(scan);
    this.inBackground(this.persistState());
  }

  processPreparedScanInfo() {
    const scan = this.getPreparedScanInfo();
    if (!scan || scan.TraceTypeId <= 0) return;
    const { BarcodeScanned, SubTaskId, GoodId, TraceTypeId, TaskIdsConsolidated } = scan;
    this.addScannedBarcode(BarcodeScanned, SubTaskId, GoodId, TraceTypeId, TaskIdsConsolidated);
    this.PersistedState.PreparedScanInfo = null;
    // In this order, so that a restart in between doesn't lose the scan.
    this.inBackground(this.persistSessionData().then(() => this.persistState()));
  }

  #sendPreparedScan(occasion: string) {
    const line = `Calling processPreparedScanInfo() ${occasion} to store and send last scanned barcode.`;
    this.debugLogText("FlowLogic", LogLevel.Normal, line);
    this.processPreparedScanInfo();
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

  addScannedBarcodeWithoutTask(barcode: string, goodId?: number | null, traceTypeId?: number | null) {
    this.addScannedBarcode(barcode, null, goodId, traceTypeId, null, true);
  }

  /** A scan without a result counts once; one with a result is always sent, since the driver chose it. */
  addScannedBarcode(
    barcode: string | null | undefined,
    taskId?: number | null,
    goodId?: number | null,
    traceTypeId?: number | null,
    taskIdsConsolidated?: readonly number[] | null,
    skipCurrentTaskCheck = false,
  ) {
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
    if (counts) this.#send(trace);
    if (goodId) this.#remember(goodId, task, counts ? this.#traceType(traceTypeId) : undefined);
    this.OnTraceAdded.triggerEvent(trace.clone());
  }

  #newTrace(scan: Partial<EoTrace>): EoTrace {
    const { CompanySettings, User } = this.Session;
    return Object.assign(new EoTrace(), scan, {
      CompanyId: CompanySettings.Item.Id,
      UserId: User.Item.Id,
      OperatorId: User.CurrentUserOperatorId,
    });
  }

  #send(trace: EoTrace) {
    const position = this.Session.Location.LastPosition;
    if (position && Date.now() - position.timestamp < longestPositionAge) {
      const { timestamp, latitude, longitude } = position;
      const moment = unixTimestampToISODate(timestamp);
      trace.Position = EoQVPosition.new(moment, latitude, longitude, platformIDCode());
    }
    this.inBackground(this.flagDirtyAndScheduleSending(trace.RM_SendTrace, true));
  }

  /** Shows the result on the good wherever the stop has it, and that the task has scanned it. */
  #remember(goodId: number, task: EoTask | undefined, type: EoTraceType | undefined) {
    const stop = this.Session.ConsolidatedTasks.Current;
    const changed = new Set(stop && type ? markGoods(stop, goodId, type) : []);
    const scannedIds = task?.Storage.ScannedGoodIds;
    if (task && !scannedIds?.includes(goodId)) {
      scannedIds?.push(goodId);
      changed.add(task);
    }
    for (const changedTask of changed) this.inBackground(changedTask.persist());
  }

  // Goods that the office doesn't know

  addReturnColli(barcodeScanned: string, taskId?: number | null) {
    return this.addColli(barcodeScanned, this.Session.CompanySettings.Item.TraceTypeIdReturns, taskId);
  }

  addExtraColli(barcodeScanned: string, taskId?: number | null) {
    const { FirstTask } = this.#currentStop();
    return this.addColli(barcodeScanned, this.giveTraceTypeIdUnknownForTask(FirstTask), taskId);
  }

  /** Without a task, or with one of another stop, the first task gets the good. */
  addColli(barcodeScanned: string, traceTypeId: number, taskId?: number | null) {
    const { CompanySettings, Packing } = this.Session;
    const stop = this.#currentStop();
    const subTask = (taskId && stop.subTaskByTaskId(taskId)) || stop.FirstTask;
    const packing = Packing.lookupPackagingForName(CompanySettings.Item.DefaultPackageId || Number.NaN);
    const good = newGood(barcodeScanned, packing?.Name ?? "", subTask, stop);
    const type = this.#traceType(traceTypeId);
    if (type) {
      markGood(good, type);
      this.addScannedBarcode(barcodeScanned, taskId, good.GoodId, type.TraceTypeId, taskIdsOf(stop));
    }
    subTask.Goods.Items.push(good);
    this.inBackground(subTask.persist());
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

  giveTraceTypeIdUnknownForTask(task: EoTask): number {
    return traceTypes.giveTraceTypeIdUnknownForTask(this.Session, task);
  }

  giveDefaultTraceTypeIdForTask(task: EoTask): number {
    return traceTypes.giveDefaultTraceTypeIdForTask(this.Session, task);
  }

  validateExtendedTraceTypesPerTaskType(taskTypeIdEx: number | null | undefined): boolean {
    return traceTypes.validateExtendedTraceTypesPerTaskType(this.Session, taskTypeIdEx);
  }

  giveExtendedTraceTypesPerTaskType(details: EoTaskDetails, ...switches: TraceTypeSwitches): number[] | null {
    return traceTypes.giveExtendedTraceTypesPerTaskType(this.Session, details, ...switches);
  }

  giveTraceTypeIdsForTask(details: EoTaskDetails, ...switches: TraceTypeSwitches): number[] {
    return traceTypes.giveTraceTypeIdsForTask(this.Session, details, ...switches);
  }

  giveTraceTypesForTask(details: EoTaskDetails, ...switches: TraceTypeSwitches): EoTraceType[] {
    return traceTypes.giveTraceTypesForTask(this.Session, details, ...switches);
  }

  /** The queue has forgotten what it delivered, but the same scan may come again in a moment. */
  readonly #onItemSend = (message: QuorvaRetryableMsgDefinitionBase) => {
    if (!(message instanceof QVMsgSendTrace) || this.Items.includes(message.Item)) return;
    this.replaceCollection([...this.Items, message.Item]);
  };
}
