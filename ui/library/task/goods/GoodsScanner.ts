import { orLater } from "../../../../lib/base/UnstoredRecords";
import { whileSessionLasts } from "../../../../lib/base/whileSessionLasts";
import { shouldUseCameraForBarcodes } from "../../../../lib/helpers/platform";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import type { Barcode } from "../../../../lib/library/traces/Barcode";
import { rememberScan } from "../../../../lib/library/traces/scannedGoods";
import { kvoUILib } from "../../../kvoUILib";
import type { ColliPage } from "./ColliPage";
import type { GoodsList } from "./GoodsList";
import type { ScanField } from "./ScanField";
import {
  type ColliScanResult,
  doesGoodAlreadyHaveTrace,
  getPreviousTraceTypeId,
  type Suggestion,
  suggestTrace,
} from "./scanRules";
import type { UnknownGoods } from "./UnknownGoods";

const focusMs = 300;

/**
 * The rhythm of the driver's work: scan, beep, next. His last scan can still be changed; the next one settles it. Scans
 * wait for each other, however fast they come, but not for what he is asked about a foreign good.
 */
export class GoodsScanner {
  constructor(
    private readonly page: Pick<
      ColliPage,
      | "Session"
      | "Showing"
      | "availableTraceTypes"
      | "execSynchronizedAsyncAction"
      | "inBackground"
      | "rescheduleTimerInSession"
    >,
    private readonly list: Pick<GoodsList, "show">,
    private readonly field: Pick<ScanField, "focus" | "mark">,
    private readonly unknown: Pick<UnknownGoods, "ask">,
  ) {}

  /** Settles when the driver can go on. */
  async scan(barcode: Barcode, usedCamera: boolean, traceTypeId: number): Promise<void> {
    const result = await this.#inTurn("scan", () => this.#take(barcode, traceTypeId));
    if (result === "notFound") await this.#inTurn("foreignGood", () => this.#askAbout(barcode));
    if (result) this.#goOn(usedCamera);
  }

  async #take(barcode: Barcode, traceTypeId: number): Promise<ColliScanResult | undefined> {
    const { ConsolidatedTasks, Traces } = this.page.Session;
    if (!ConsolidatedTasks.CurrentTaskIsCurrentStartedTask) return undefined;
    const settled = orLater(Traces.processPreparedScanInfo());
    const { good, subTask } = Traces.findGoodForScannedBarcode(barcode);
    const traced = good && subTask ? this.#trace(good, subTask, traceTypeId) : ("notFound" as const);
    const [result] = await Promise.all([traced, settled]);
    this.field.mark(result, barcode);
    this.#beep(result);
    return result;
  }

  async #askAbout(barcode: Barcode): Promise<void> {
    // Scanned twice, it may have been added by now.
    const { good } = this.page.Session.Traces.findGoodForScannedBarcode(barcode);
    if (good) await this.#inTurn("scan", () => this.#take(barcode, 0));
    // Typed in the field that he has left for another page, it is no reason to ask him there.
    else if (this.page.Showing) await this.unknown.ask(barcode);
    else kvoUILib.Sound.playFailure(true);
  }

  /** The driver gives a good another result. That of the last scan is replaced, without a sound. */
  choose(taskId: number, goodId: number, traceTypeId: number): Promise<void> {
    return this.#inTurn("scan", async () => {
      const { ConsolidatedTasks, Traces } = this.page.Session;
      const subTask = ConsolidatedTasks.CurrentStarted?.subTaskByTaskId(taskId);
      const good = subTask?.Goods.findByGoodId(goodId);
      if (!subTask || !good) return;
      const isLastScan = Traces.getPreparedScanInfo()?.GoodId === goodId;
      if (!isLastScan) await orLater(Traces.processPreparedScanInfo());
      const result = await this.#trace(good, subTask, traceTypeId);
      if (!isLastScan) this.#beep(result);
      kvoUILib.Task.setupTaskHeaderButtonCaptions();
      this.awaitNext();
    });
  }

  async #inTurn<Result>(queue: string, action: () => Promise<Result>): Promise<Result> {
    const release = await this.page.execSynchronizedAsyncAction(queue);
    try {
      return await action();
    } finally {
      release();
      // The driver may have left the page while he was asked something.
      if (!this.page.Showing) this.page.inBackground(this.page.Session.Traces.processPreparedScanInfo());
    }
  }

  /** Gives the good its result, unless a questionnaire keeps the driver from that. */
  async #trace(good: EoTaskGood, subTask: EoTask, chosenId: number): Promise<ColliScanResult> {
    const before = this.#resultsOf(good, subTask);
    const suggestion = suggestTrace({ chosenId, ...before });
    const { result, traceTypeId } = await this.#prepareTraceTypeForGood(good, suggestion, before.previousId);
    const stores: Promise<unknown>[] = [];
    if (traceTypeId !== before.previousId) {
      stores.push(this.#prepareScan(good, subTask, { result, traceTypeId }));
    }
    // The office wants no result, but the driver has to see how far he has come.
    const isOnlyNoted = result === "foundButNoTrace" && !this.page.availableTraceTypes.length;
    if (isOnlyNoted && rememberScan(subTask, good.GoodId)) stores.push(subTask.persist());
    this.list.show(subTask, good.GoodId, result);
    await orLater(Promise.all(stores));
    return result;
  }

  #resultsOf(good: EoTaskGood, subTask: EoTask) {
    const { ConsolidatedTasks, Traces } = this.page.Session;
    const { availableTraceTypes } = this.page;
    const defaultId = Traces.giveDefaultTraceTypeIdForTask(subTask);
    // Without the company's list of results the good can't show the one that it got.
    if (!availableTraceTypes.length && ConsolidatedTasks.Current?.hasScanned(good.GoodId)) {
      return { hasTrace: true, previousId: defaultId, defaultId };
    }
    const previousId = getPreviousTraceTypeId(good, Traces.getPreparedScanInfo());
    return { hasTrace: doesGoodAlreadyHaveTrace(good, availableTraceTypes), previousId, defaultId };
  }

  async #prepareTraceTypeForGood(
    { GoodId }: EoTaskGood,
    suggestion: Suggestion,
    previousId: number,
  ): Promise<Suggestion> {
    const { traceTypeId: TraceTypeId, result } = suggestion;
    if (result === "foundButNoTrace") return suggestion;
    const { Session } = this.page;
    const hook = ["Good", "TraceTypeChanged", TraceTypeId];
    const answered = Session.Questionnaires.triggerHook(hook, { GoodId, TraceTypeId });
    const mayGoOn = await whileSessionLasts(Session, answered);
    return mayGoOn ? suggestion : { traceTypeId: previousId, result: "scanAborted" };
  }

  #prepareScan(
    { Barcode: BarcodeScanned, GoodId }: EoTaskGood,
    { TaskId }: EoTask,
    { result, traceTypeId }: Suggestion,
  ): Promise<void> {
    const { ConsolidatedTasks, Traces } = this.page.Session;
    return Traces.setNewPreparedScanInfo({
      BarcodeScanned,
      SubTaskId: TaskId,
      TaskIdsConsolidated: ConsolidatedTasks.byTaskId(TaskId)?.Tasks.map((task) => task.TaskId) ?? [TaskId],
      GoodId,
      TraceTypeId: traceTypeId,
      IsNewTrace: result === "newTrace",
    });
  }

  #beep(result: ColliScanResult) {
    if (result === "newTrace" || result === "existingTrace") kvoUILib.Sound.playSuccess(true);
    if (result === "foundButNoTrace") kvoUILib.Sound.playTaskNotification(true);
  }

  /** On to the next good, or to what follows the last one. */
  #goOn(usedCamera: boolean) {
    if (!this.page.Showing) return;
    const { ScanWithoutCamera } = this.page.Session.CompanySettings.Item;
    if (kvoUILib.Task.collectTaskStateInfo()?.haveScans) kvoUILib.Task.AfterLastBarcodeScan();
    else if (usedCamera && shouldUseCameraForBarcodes(ScanWithoutCamera)) {
      // Not awaited: it goes on until the driver closes the camera.
      this.page.inBackground(kvoUILib.Task.scanBarcodeWithCamera());
    } else this.awaitNext();
  }

  awaitNext() {
    if (!this.page.Showing) return;
    this.page.rescheduleTimerInSession("focusBarcode", focusMs, () => this.field.focus());
  }
}
