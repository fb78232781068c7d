import { DeviceFullError } from "../../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../../lib/base/whileSessionLasts";
import { shouldUseCameraForBarcodes } from "../../../../lib/helpers/platform";
import type { EoTask } from "../../../../lib/library/tasks/EoTask";
import type { EoTaskGood } from "../../../../lib/library/tasks/EoTaskGood";
import type { Barcode } from "../../../../lib/library/traces/Barcode";
import { kvoUILib } from "../../../kvoUILib";
import type { ColliPage } from "../ColliPage";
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
 * wait for each other, however fast they come and whatever he is asked meanwhile.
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
      | "rescheduleTimer"
    >,
    private readonly list: Pick<GoodsList, "show">,
    private readonly field: Pick<ScanField, "focus" | "mark">,
    private readonly unknown: Pick<UnknownGoods, "ask">,
  ) {}

  /** Settles when the driver can go on. */
  scan(barcode: Barcode, usedCamera: boolean, traceTypeId: number): Promise<void> {
    return this.#inTurn(async () => {
      const { ConsolidatedTasks, Traces } = this.page.Session;
      if (!ConsolidatedTasks.CurrentTaskIsCurrentStartedTask) return;
      const settled = unlessFull(Traces.processPreparedScanInfo());
      const [good, subTask] = kvoUILib.Task.findGoodForScannedBarcode(barcode);
      const traced = good && subTask ? this.#trace(good, subTask, traceTypeId) : ("notFound" as const);
      const [result] = await Promise.all([traced, settled]);
      this.field.mark(result);
      // Typed in the field that he has left for another page, it is no reason to ask him there.
      if (result === "notFound" && this.page.Showing) await this.unknown.ask(barcode);
      else this.#beep(result);
      this.goOn(usedCamera);
    });
  }

  /** The driver gives a good another result. That of the last scan is replaced, without a sound. */
  choose(taskId: number, goodId: number, traceTypeId: number): Promise<void> {
    return this.#inTurn(async () => {
      const { ConsolidatedTasks, Traces } = this.page.Session;
      const subTask = ConsolidatedTasks.CurrentStarted?.subTaskByTaskId(taskId);
      const good = subTask?.Goods.findByGoodId(goodId);
      if (!subTask || !good) return;
      const isLastScan = Traces.getPreparedScanInfo()?.GoodId === goodId;
      if (!isLastScan) await unlessFull(Traces.processPreparedScanInfo());
      const result = await this.#trace(good, subTask, traceTypeId);
      if (!isLastScan) this.#beep(result);
      this.goOn(false);
    });
  }

  async #inTurn(action: () => Promise<void>): Promise<void> {
    const release = await this.page.execSynchronizedAsyncAction("scan", true);
    try {
      await action();
    } finally {
      release();
      // The driver may have left the page while he was asked something.
      if (!this.page.Showing) this.page.inBackground(this.page.Session.Traces.processPreparedScanInfo());
    }
  }

  /** Gives the good its result, unless a questionnaire keeps the driver from that. */
  async #trace(good: EoTaskGood, subTask: EoTask, chosenId: number): Promise<ColliScanResult> {
    const { Session } = this.page;
    const previousId = getPreviousTraceTypeId(good, Session.Traces.getPreparedScanInfo());
    const suggestion = this.#suggest(good, subTask, { chosenId, previousId });
    const { result, traceTypeId } = await this.#prepareTraceTypeForGood(good, suggestion, previousId);
    const stored = traceTypeId !== previousId && this.#prepareScan(good, subTask, { result, traceTypeId });
    this.list.show(subTask, good.GoodId, result);
    if (stored) await unlessFull(stored);
    return result;
  }

  #suggest(good: EoTaskGood, subTask: EoTask, ids: { chosenId: number; previousId: number }): Suggestion {
    const hasTrace = doesGoodAlreadyHaveTrace(good, this.page.availableTraceTypes);
    const defaultId = this.page.Session.Traces.giveDefaultTraceTypeIdForTask(subTask);
    return suggestTrace({ ...ids, hasTrace, defaultId });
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
      TaskIdsConsolidated: ConsolidatedTasks.CurrentStarted?.Tasks.map((task) => task.TaskId) ?? [TaskId],
      GoodId,
      TraceTypeId: traceTypeId,
      IsNewTrace: result === "newTrace",
    });
  }

  #beep(result: ColliScanResult) {
    if (result === "newTrace" || result === "existingTrace") kvoUILib.Sound.playSuccess(true);
    if (result === "foundButNoTrace") kvoUILib.Sound.playTaskNotification(true);
    if (result === "notFound") kvoUILib.Sound.playFailure(true);
  }

  /** On to the next good, or to what follows the last one. */
  goOn(usedCamera: boolean) {
    if (!this.page.Showing) return;
    const { ScanWithoutCamera } = this.page.Session.CompanySettings.Item;
    if (kvoUILib.Task.collectTaskStateInfo()?.haveScans) kvoUILib.Task.AfterLastBarcodeScan();
    else if (usedCamera && shouldUseCameraForBarcodes(ScanWithoutCamera)) {
      // Not awaited: its scan waits for this one.
      this.page.inBackground(kvoUILib.Task.scanBarcodeWithCamera());
    } else this.page.rescheduleTimer("focusBarcode", true, focusMs, () => this.field.focus());
  }
}

/** A full phone has told the driver, and keeps the scan in memory until there is room: it counts. */
async function unlessFull(storing: Promise<void>): Promise<void> {
  await storing.catch((error) => {
    if (!(error instanceof DeviceFullError)) throw error;
  });
}
