/*
 * Connects the goods page to its helpers: it listens to taps, settings and page changes, and
 * leaves the list, the field, the questions and the scan itself to objects of their own. A barcode
 * from the field goes through processPreparedScanAndPrepareNextScan to the scanner, which works
 * with the list and the handling of unknown goods. Opening the page resets the field and the list
 * in setupPage; after the page change, scanning starts with the focus or the camera. Leaving it
 * stores the last prepared scan, as no further scan will do that.
 */
import { KVOError } from "../../../../lib/base/KVOError";
import { canUseCameraForBarcodes, shouldUseCameraForBarcodes } from "../../../../lib/helpers/platform";
import type { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import { Barcode } from "../../../../lib/library/traces/Barcode";
import { UITaskPageBase } from "../../../base/UITaskPageBase";
import { $ } from "../../../helpers/elements";
import { kvoUILib } from "../../../kvoUILib";
import { StopQuestions } from "../workflow/StopQuestions";
import { GoodsList } from "./GoodsList";
import { GoodsScanner } from "./GoodsScanner";
import type { SelectedGood } from "./goodsView";
import { ScanField } from "./ScanField";
import { TraceChoice } from "./TraceChoice";
import { type Kind, UnknownGoods } from "./UnknownGoods";

/**
 * Milliseconds between the arrival on the page and the start of the camera.
 */
const settleMs = 150;

/** The goods of a stop, and the place where the driver scans them. */
export class ColliPage extends UITaskPageBase<"ColliPage"> {
  /**
   * The order of these fields matters, since each helper is handed the ones made before it. The
   * callback of the field reaches the scanner, which doesn't exist yet at that point, so it may
   * run only after construction.
   */
  readonly #list = new GoodsList(this);
  readonly #field = new ScanField(this, (barcode) =>
    this.inBackground(this.processPreparedScanAndPrepareNextScan(barcode, false), "a scan"),
  );
  readonly #questions = new StopQuestions(this.Session);
  readonly #unknown = new UnknownGoods(this, this.#questions, this.#list, this.#field);
  readonly #scanner = new GoodsScanner(this, this.#list, this.#field, this.#unknown);
  readonly #traceChoice = new TraceChoice(this, this.#questions, this.#scanner);
  /** The driver corrects this good and comes back to it. */
  #corrected: SelectedGood | null = null;

  override async initialize(): Promise<void> {
    this.#field.listen();
    this.#list.listen();
    this.#followTaps();
    this.#followOthers();
    await super.initialize();
  }

  #followTaps() {
    $("#btnScanner").on("vtap", () =>
      this.inBackground(kvoUILib.Task.scanBarcodeWithCamera(), "a camera scan"),
    );
    // One listener on the list serves the rows, so rendering them anew needs no new listeners. A
    // tap outside a row finds no data and is ignored.
    $("#colliList").on("vtap", (tap) => {
      const button = tap.target as HTMLElement;
      const good = button.closest<HTMLElement>(".colliItem")?.dataset;
      if (!good) return;
      const selected = { taskId: Number(good.taskId), goodId: Number(good.goodId) };
      // Whatever else is tapped in a row, the row itself included, opens the choice of results.
      if (button.matches(".btnColliEdit")) this.#correct(selected);
      else this.inBackground(this.#traceChoice.showAlternativeTraceDialog(selected), "another result");
    });
  }

  #followOthers() {
    const { ConsolidatedTasks, Packing, TraceTypes } = this.Session;
    const update = () => this.redraw();
    this.onAny([TraceTypes.OnChanged, Packing.OnChanged], update);
    this.whenSettingsChange(["GoodEditingEnabled", "GoodEditingEnabledMode", "TraceTypeIdReturns"], update);
    this.whenSettingsChange(["RegistrationModuleTrackingEnabled"], update);
    // The stop can start while its goods are already on the screen. Passing false keeps the typed
    // text and the filters, and scanning begins only if the page could be set up.
    ConsolidatedTasks.OnTaskStarted.subscribeToEvent(this, () => {
      if (this.setupPage(false)) this.#startScanning();
    });
    // The good is remembered just between this page and the one for editing. Any other page drops
    // it, so a later visit starts without a selection.
    kvoUILib.OnBeforePageChange.subscribeToEvent(this, (_, newPage) => {
      if (newPage !== "colli" && newPage !== "colloEditing") this.#corrected = null;
    });
    kvoUILib.OnAfterPageChanged.subscribeToEvent(this, (_, newPage) => {
      if (newPage === "colli") this.#startScanning();
    });
  }

  override OnOperatorSettingChanged() {
    this.redraw();
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    // Reset on arrival only: an update in between must not wipe a half-typed barcode or switch the
    // filters on again.
    if (onPageChange) {
      this.#field.clear();
      this.#field.leadKeysHere();
      // Without a corrected good this passes null, and the list begins with nothing selected.
      this.#list.begin(this.#corrected && { ...this.#corrected, mark: "existingTrace" });
    }
    this.#field.showHint();
    this.#showWhatIsPossible();
    this.#list.update();
    return true;
  }

  #showWhatIsPossible() {
    const { CompanySettings, OperatorSettings } = this.Session;
    const canEdit = this.#isTaskStarted && kvoUILib.Task.canEditGoods;
    $("#colli")
      .toggleClass("canSetTraceTypes", this.canSetTraceTypes)
      .toggleClass("canEditGoods", canEdit)
      .toggleClass("isFake", this.Task()?.isFakeTask() === true);
    $("#colli .scanning, #colli .filters").setShown(CompanySettings.Item.RegistrationModuleTrackingEnabled);
    $("#btnScanner").setShown(OperatorSettings.Item.ScannerEnabled && canUseCameraForBarcodes());
  }

  get #isTaskStarted(): boolean {
    return this.Session.ConsolidatedTasks.CurrentTaskIsCurrentStartedTask;
  }

  /** The results with which a good counts as scanned. */
  get availableTraceTypes(): readonly EoTraceType[] {
    // The first task speaks for the whole stop. Without a stop the list is empty, so nothing
    // counts as scanned by its result.
    const task = this.Task()?.FirstTask;
    return task ? this.Session.Traces.traceTypesOfScanned(task) : [];
  }

  /** Whether there is another result that the driver may give his goods. */
  get canSetTraceTypes(): boolean {
    const details = this.Task()?.FirstTask.Details;
    // Before the stop is started no result can be given, whatever the company allows.
    if (!details || !this.#isTaskStarted) return false;
    return this.Session.Traces.giveTraceTypesForTask(details, true, false, false).length > 0;
  }

  /** From whatever scanner. The scan before it becomes a trace. */
  processPreparedScanAndPrepareNextScan(
    barcode: Barcode,
    usedCamera: boolean,
    traceTypeIdOrZeroForDefault = 0,
  ): Promise<void> {
    // What he had begun to type belongs to no barcode any more.
    this.#field.clear();
    return this.#scanner.scan(barcode, usedCamera, traceTypeIdOrZeroForDefault);
  }

  // For callers outside the app; nothing in it needs these.

  /** Fails when the driver cancels. */
  async showUnknownGoodQuestion(barcode: string): Promise<void> {
    // A false answer becomes an error here, because a caller that awaits this gets no other sign
    // of the cancellation.
    const isAdded = await this.#unknown.askAndAdd(new Barcode(barcode), "whatToDo");
    if (!isAdded) throw new KVOError("Cancelled", true);
  }

  /** Fails when the driver cancels. */
  async showAddToOrderQuestion(barcode: string): Promise<void> {
    const isAdded = await this.#unknown.askAndAdd(new Barcode(barcode), "addToOrder");
    if (!isAdded) throw new KVOError("Cancelled", true);
  }

  handleUnknownBarcode(barcode: string, kind: Kind): Promise<void> {
    return this.#unknown.add(barcode, kind);
  }

  /**
   * The last scan is held back so that its result can still be changed. This makes a trace of it
   * without waiting for the next scan.
   */
  override OnPersistData() {
    this.inBackground(this.Session.Traces.processPreparedScanInfo(), "storing the last scan");
  }

  /**
   * The questions belong to this stop, so they are withdrawn along with the page, and the scan
   * that is still prepared is stored.
   */
  override cleanupPage() {
    this.#field.leaveKeys();
    this.#questions.takeBack();
    this.OnPersistData();
    this.#list.clear();
  }

  #startScanning() {
    const { CompanySettings } = this.Session;
    const { RegistrationModuleTrackingEnabled, ScanWithoutCamera } = CompanySettings.Item;
    this.#unknown.forgetChoices();
    this.#list.showSelected();
    const state = kvoUILib.Task.collectTaskStateInfo();
    // Nothing starts if goods aren't tracked, the stop isn't started or the scans are already
    // complete. The driver can still scan by himself.
    if (!RegistrationModuleTrackingEnabled || !state?.isStarted || state.haveScans) return;
    if (!shouldUseCameraForBarcodes(ScanWithoutCamera)) return this.#field.focus();
    // In the meantime the driver may have gone to another page, so Showing is looked at again
    // before the camera opens over it.
    this.rescheduleTimerInSession("startCamera", settleMs, () => {
      if (this.Showing) this.inBackground(kvoUILib.Task.scanBarcodeWithCamera(), "a camera scan");
    });
  }

  #correct(good: SelectedGood) {
    kvoUILib.Keyboard.removeFocusFromInputControl();
    // Set before the editing page opens; on the way back, setupPage hands it to the list, which
    // marks the good again.
    this.#corrected = good;
    kvoUILib.PageColliEditing.ShowOneGood(good.goodId);
  }
}
